import { roomTypes } from '../../foundation/chat/roomTypes'
import { ownUser } from '../../foundation/data/collections'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { drawIn } from '../../platform/templates'
import { composerFor } from '../../rooms/composer/composers'
import type { UploadTarget } from '../../rooms/composer/fileUpload'
import { insertText } from '../../rooms/composer/textField'
import { mime } from '../../shell/fileTypes'
import { Icon } from '../../shell/look/Icon'
import { toast } from '../../shell/overlays/toasts'
import { offerFiles } from './offerFiles'
import './upload.css'

const targetOf = (messageBox: HTMLElement | null): UploadTarget | undefined => {
  const { rid, tmid } = messageBox?.dataset ?? {}
  return rid ? { rid, tmid } : undefined
}

const now = () => DateFormat.format(new Date(), settings.get('Message_TimeAndDateFormat') || 'LLL')

/** Browsers disagree about the types of files, so the name decides. */
export const offerTyped = (files: File[], target: UploadTarget) =>
  offerFiles(
    files.map((file) => ({ file: new File([file], file.name, { type: mime.lookup(file.name) }) })),
    target,
  )

export const paste = (input: Element, pictures: File[]) => {
  const target = targetOf(input.closest('.pn-message-box'))
  const items = pictures.map((file) => ({ file, name: `Clipboard - ${now()}` }))
  if (target) offerFiles(items, target)
}

/** The key of the text that tells why nothing may be dropped. */
const obstacle = (target: UploadTarget | undefined) => {
  if (!target || roomTypes.readOnly(target.rid, ownUser())) return 'error-not-allowed'
  return settings.get('FileUpload_Enabled') ? undefined : 'FileUpload_Disabled'
}

let shown: { zone: HTMLElement; erase(): void } | undefined
let timer: ReturnType<typeof setTimeout>

const hideOverlay = () => {
  shown?.zone.classList.remove('over')
  shown?.erase()
  shown = undefined
}

const hideAfter = (ms: number) => {
  clearTimeout(timer)
  timer = setTimeout(hideOverlay, ms)
}

const showOverlay = (zone: HTMLElement) => {
  const reason = obstacle(targetOf(zone.querySelector('.pn-message-box')))
  const overlay = zone.appendChild(document.createElement('div'))
  overlay.className = `dropzone-overlay dropzone-overlay--${reason ? 'disabled' : 'enabled'}`
  const dispose = drawIn(overlay, () => (
    <>
      <Icon name={reason ? 'ban' : 'upload'} />
      {t(reason ?? 'Drop_to_upload_file')}
    </>
  ))
  // Fires for every child that the pointer leaves: the next "dragover" keeps the overlay.
  const leave = () => hideAfter(100)
  zone.classList.add('over')
  zone.addEventListener('dragleave', leave)
  const erase = () => {
    zone.removeEventListener('dragleave', leave)
    dispose()
    overlay.remove()
  }
  shown = { zone, erase }
}

/** Covers a zone for as long as something is dragged over it. */
export const highlight = (zone: HTMLElement) => {
  // Browsers repeat "dragover" while the pointer rests, but don't always tell when a drag has ended.
  hideAfter(1000)
  if (shown?.zone === zone) return
  hideOverlay()
  showOverlay(zone)
}

const fetchPicture = async (address: string) => {
  const answer = await fetch(address).catch(() => undefined)
  if (!answer?.ok) return []
  const picture = await answer.blob()
  return [new File([picture], `File - ${now()}.${mime.extension(picture.type) ?? 'bin'}`)]
}

/** Files are offered, and so is a picture from another page. Links and texts go into the composer. */
export const drop = async (
  zone: HTMLElement,
  files: File[],
  texts: Record<string, string | undefined>,
  hasFolder: boolean,
) => {
  hideOverlay()
  const target = targetOf(zone.querySelector('.pn-message-box'))
  if (!target || obstacle(target)) return
  if (hasFolder) toast.error(t('Upload_no_folders'))
  if (files.length > 0) return offerTyped(files, target)
  const markup = ('text/uri-list' in texts && texts['text/html']) || ''
  const dragged = new DOMParser().parseFromString(markup, 'text/html')
  const picture = dragged.querySelector('img')?.getAttribute('src')
  const link = picture ? undefined : dragged.querySelector('a')?.getAttribute('href')
  const text = link ?? texts['text/plain']?.trim()
  const { input } = composerFor(target.rid, target.tmid)
  if (text && input) insertText(input, text)
  else if (picture) return offerTyped(await fetchPicture(picture), target)
}
