/*
 * Lets the user walk through the folders of a WebDAV account and send a file from there to the
 * open room. The browser object holds folder, search text and loading state; the template adds the
 * typed text and the choice between list and grid. Choosing a directory changes the folder, while
 * choosing a file downloads it through the server, closes the dialog and passes the bytes to
 * offerFiles, which asks the user before it posts anything.
 */
import { For, Match, Switch } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { t } from '../../foundation/language/texts'
import { ReactiveVar, session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { template } from '../../platform/templates'
import { debounce } from '../../platform/timing'
import { FilterField } from '../../shell/lists/FilterField'
import { Icon } from '../../shell/look/Icon'
import { modal } from '../../shell/overlays/modal'
import { toast } from '../../shell/overlays/toasts'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { offerFiles } from '../upload/offerFiles'
import { labelOf, type WebdavAccount } from './accounts'
import { createBrowser } from './createBrowser'
import { NodeGrid, NodeTable } from './NodeViews'
import type { WebdavNode } from './names'
import { pathSteps } from './nodes'
import './webdav.css'

/**
 * How long typing must rest before the search starts, in ms. Typing "a" and then "ab" within that
 * time searches for "ab" alone.
 */
const searchPause = 200

/** Browses an account's folders, and sends the chosen file to the open room. */
const WebdavFilePicker = template('webdavFilePicker', {
  setup: ({ accountId, close }: { accountId: string; close(): void }) => {
    // What the field shows. It is kept apart from browser.searchText, which lags behind while the
    // user types.
    const typed = new ReactiveVar('')
    // Sets both texts at once. It uses browser, which is declared further down, so it must not run
    // before createBrowser has returned.
    const search = (text: string) => {
      typed.set(text)
      browser.searchText.set(text)
    }
    const searchSoon = debounce(search, searchPause)
    const browser = createBrowser(accountId, () => {
      search('')
      // In place of what was typed just before.
      searchSoon('')
    })
    // A failed call is logged and resolves to undefined, which pick treats like an answer without
    // success.
    const download = latest((node: WebdavNode) =>
      realtime.call('getFileFromWebdav', accountId, node).catch(console.error),
    )

    const pick = async (node: WebdavNode) => {
      // Read before the download, since the user may open another room meanwhile: the file belongs
      // to the room in which it was chosen.
      const rid = session.get('openedRoom')!
      const answer = await download.run(node)
      // Closes on success and failure alike, before the toast or the upload question appears.
      close()
      if (!answer?.success || !answer.data) return toast.error(t('Failed_to_get_webdav_file'))
      // The type is carried over because offerFiles checks it against the accepted types.
      const file = new Blob([answer.data], { type: answer.type })
      // The empty msg matters: as it is not undefined, offerFiles leaves the composer alone, so
      // replies quoted there are neither sent with this file nor dropped. Without a tmid the file
      // goes to the room itself, not to a thread.
      offerFiles([{ file, name: node.basename, withoutPreview: true }], { rid, msg: '' })
    }

    return {
      browser,
      typed,
      isListMode: new ReactiveVar(true),
      // Covers the download of a chosen file too, so the nodes give way to the loading sign and a
      // second one can't be clicked meanwhile.
      isLoading: () => browser.loading() || download.running(),
      // The field follows each keystroke at once, while the search waits for the pause.
      type(text: string) {
        typed.set(text)
        searchSoon(text)
      },
      // A directory is opened by its full path; any other node is fetched and offered.
      choose: (node: WebdavNode) => (node.type === 'directory' ? browser.folder.set(node.filename) : pick(node)),
    }
  },
  // In the Switch the first match wins, so an error is shown even while something loads. The
  // loading sign is the fallback when there is neither an error nor a finished list.
  view: ({ browser, typed, isListMode, isLoading, type, choose }) => (
    <div class="webdav">
      <div class="webdav__head">
        <div class="webdav__path">
          <ToolButton icon="home" label="Home" class="pn-tool--small" onClick={() => browser.folder.set('/')} />
          <For each={pathSteps(browser.folder.get())}>
            {({ name, path }) => (
              <>
                <Icon name="right-dir" />
                <button type="button" class="webdav__step pn-line" onClick={() => browser.folder.set(path)}>
                  {name}
                </button>
              </>
            )}
          </For>
        </div>
        <FilterField small placeholder="Search..." value={typed.get()} onChange={type} />
        <ToolButton
          icon={isListMode.get() ? 'grid' : 'list'}
          label={isListMode.get() ? 'Grid View' : 'List View'}
          class="pn-tool--small"
          onClick={() => isListMode.set(!isListMode.get())}
        />
      </div>
      <Switch fallback={<Loading />}>
        <Match when={browser.error()}>{(error) => <LoadFailed error={error()} onRetry={browser.retry} />}</Match>
        <Match when={!isLoading()}>
          <Dynamic component={isListMode.get() ? NodeTable : NodeGrid} browser={browser} onChoose={choose} />
        </Match>
      </Switch>
    </div>
  ),
})

/**
 * Only the account's _id goes to the template; the label is used up in the title.
 */
export const openFilePicker = (account: WebdavAccount) => {
  const dialog = modal.open({
    title: t('Upload_From', { name: labelOf(account) }),
    content: WebdavFilePicker.templateName,
    data: { accountId: account._id, close: () => dialog.close() },
    modifier: 'modal',
    showConfirmButton: false,
    confirmOnEnter: false,
  })
}
