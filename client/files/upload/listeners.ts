import { isOwnDrag } from '../../platform/ownDrag'
import { retry } from '../../platform/retry'
import type { ActionContext } from '../../rooms/composer/composerActions'

let loading: Promise<typeof import('./sources')> | undefined

/**
 * A browser hands over files, and opens its chooser, only during the event. All else is loaded later: after a cut, if need
 * be, so that no file is lost.
 */
const sources = () => (loading ??= retry(() => import('./sources')))

const isDroppable = (type: string) => !type.includes('text/') || /text\/(uri-list|plain)/.test(type)

const onDrag = (event: DragEvent) => {
  const zone = (event.target as Element).closest?.<HTMLElement>('.dropzone')
  const data = event.dataTransfer
  if (!zone || isOwnDrag() || !data?.types.some(isDroppable)) return
  event.preventDefault()
  if (event.type === 'drop') {
    // A browser hands over a folder as a file that nobody can read.
    const items = [...data.items].filter((item) => !item.webkitGetAsEntry()?.isDirectory)
    const files = items.flatMap((item) => item.getAsFile() ?? [])
    const hasFolder = items.length < data.items.length
    const texts = Object.fromEntries(data.types.map((type) => [type, data.getData(type)]))
    sources().then(({ drop }) => drop(zone, files, texts, hasFolder))
  } else {
    data.dropEffect = /move/i.test(data.effectAllowed) && !/copy/.test(data.effectAllowed) ? 'move' : 'copy'
    sources().then(({ highlight }) => highlight(zone))
  }
}

const onPaste = (event: ClipboardEvent) => {
  const input = event.target as Element
  const data = event.clipboardData
  if (!input.matches?.('.js-input-message') || !data || data.types.includes('text/plain')) return
  const pictures = [...data.files].filter(({ type }) => type.includes('image/'))
  if (pictures.length === 0) return
  event.preventDefault()
  sources().then(({ paste }) => paste(input, pictures))
}

export const listenForFiles = () => {
  for (const type of ['dragenter', 'dragover', 'drop'] as const) document.addEventListener(type, onDrag)
  document.addEventListener('paste', onPaste)
}

export const chooseFiles = ({ rid, tmid }: ActionContext) => {
  const input = document.body.appendChild(document.createElement('input'))
  Object.assign(input, { type: 'file', id: 'fileupload-input', multiple: true, hidden: true })
  input.oncancel = () => input.remove()
  input.onchange = async () => {
    input.remove()
    ;(await sources()).offerTyped([...input.files!], { rid, tmid })
  }
  input.click()
  // There, the first click is sometimes lost.
  if (/iPad|iPhone|iPod/.test(navigator.userAgent)) input.click()
}
