/*
 * Shows one folder of an account at a time and derives the visible list in stages. Setting
 * `folder` empties the list and fetches the new one into `unfilteredNodes`; search and sorting
 * turn that into `nodes`, and pictures follow once the listing is in. Callers write to `folder`,
 * `searchText` and `sort`, and read the rest through functions.
 */
import { onCleanup } from 'solid-js'
import { autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { createSort } from '../../shell/lists/createSort'
import type { WebdavNode } from './names'
import { type SortKey, searchNodes, sortNodes } from './nodes'

/** The folder of an account that a screen shows: its nodes after search and sorting, and their previews. */
export const createBrowser = (accountId: string, onListed: () => void) => {
  const folder = new ReactiveVar('/')
  const searchText = new ReactiveVar('')
  const sort = createSort<SortKey>('name')
  const unfilteredNodes = new ReactiveVar<WebdavNode[]>([])
  const nodes = new ReactiveVar<WebdavNode[]>([])
  /** Addresses of pictures, by path. */
  const previews = new ReactiveVar(new Map<string, string>())

  const error = new ReactiveVar<unknown>(undefined)
  const listing = latest(async (path: string) => {
    const answer = await realtime.call('getWebdavFileList', accountId, path)
    // An empty folder passes, because `[]` is truthy; a refusal or missing data becomes an error.
    if (!answer?.success || !answer.data) throw new Error('could-not-access-webdav')
    return answer.data
  })

  // Many kinds of files have no preview, so a failure is not worth telling.
  const previewing = latest((files: WebdavNode[]) =>
    Promise.all(
      files.map(({ filename }) =>
        realtime.call('getWebdavFilePreview', accountId, filename).then(
          (answer) => (answer?.data ? [{ filename, picture: new Blob([answer.data], { type: 'image/png' }) }] : []),
          () => [],
        ),
      ),
    ),
  )

  // Object URLs keep their blobs in memory until they are revoked, so the pictures are given up
  // when `folder` changes.
  const releasePreviews = () => {
    previewing.drop()
    for (const address of previews.get().values()) URL.revokeObjectURL(address)
    previews.set(new Map())
  }

  const list = async (path: string) => {
    error.set(undefined)
    // The handler stores the reason and returns undefined, so a failed listing ends at the next
    // line and `onListed` is not called.
    const listed = await listing.run(path).catch((reason) => void error.set(reason))
    if (!listed) return
    unfilteredNodes.set(listed)
    onListed()
    const pictures = await previewing.run(listed.filter(({ type }) => type === 'file'))
    previews.set(new Map(pictures.flat().map(({ filename, picture }) => [filename, URL.createObjectURL(picture)])))
  }

  autorun(() => {
    const path = folder.get()
    unfilteredNodes.set([])
    // Untracked, so that `folder` alone starts a new listing, whatever `list` reads on its way.
    nonreactive(() => list(path))
    onCleanup(releasePreviews)
  })

  // A new order starts from the one shown, so that equal keys stay as they were.
  autorun(() => {
    // New nodes or a new search text start again from the order of the listing; a change of sort
    // reruns the inner step alone. Sorted by name and then by size, two files of equal size stay
    // in name order.
    let shown = searchNodes(unfilteredNodes.get(), searchText.get())
    autorun(() => {
      shown = sortNodes(shown, sort.by(), sort.direction())
      nodes.set(shown)
    })
  })

  return {
    folder,
    searchText,
    sort,
    nodes: () => nodes.get(),
    previewOf: ({ filename }: WebdavNode) => previews.get().get(filename),
    loading: listing.running,
    error: () => error.get(),
    retry: () => list(folder.get()),
  }
}

export type Browser = ReturnType<typeof createBrowser>
