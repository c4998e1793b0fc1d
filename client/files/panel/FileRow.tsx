/*
 * Draws one uploaded file as a row: a link with a preview or an icon, and a button that opens a
 * menu to download or delete it. Deletion passes through a confirmation and a server call before
 * onDeleted tells the list to drop the row. The classes on the link also matter to the lightbox,
 * which gathers its gallery by them.
 */
import { Show } from 'solid-js'
import { title } from '../../foundation/data/checks'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { getURL } from '../../foundation/network/addresses'
import { canDeleteMessage } from '../../foundation/users/canDeleteMessage'
import { isDrawing } from '../../platform/drawings'
import { download } from '../../platform/files'
import { safeAddress } from '../../platform/markup'
import { call } from '../../shell/call'
import { Icon } from '../../shell/look/Icon'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { type MenuItem, popover } from '../../shell/overlays/popover'
import { fileLook } from '../fileLook'
import type { RoomFile } from './roomFiles'

/**
 * encodeURIComponent throws on half of a surrogate pair, so toWellFormed replaces such halves
 * first. The name "plan 1.pdf" ends the address as "plan%201.pdf".
 */
const linkTo = ({ _id, name }: RoomFile) =>
  getURL(`/file-upload/${encodeURIComponent(_id)}/${encodeURIComponent(name.toWellFormed())}`)

/**
 * Falsy for a file without a url. The download then falls back to linkTo, and the row to an icon.
 */
const storedAt = ({ url }: RoomFile) => url && safeAddress(getURL(url))

const remove = (file: RoomFile, onDeleted: () => void) =>
  confirmDeletion({
    name: file.name,
    warning: t('You_will_not_be_able_to_recover_file'),
    // onDeleted waits for the call to resolve, so a rejected deletion keeps its row.
    remove: () => call('deleteFileMessage', file._id).then(onDeleted),
    done: t('Your_entry_has_been_deleted'),
    timer: 1000,
  })

const openMenu = (file: RoomFile, button: HTMLElement, onDeleted: () => void) => {
  const items: MenuItem[] = [
    { icon: 'download', name: t('Download'), action: () => download(storedAt(file) || linkTo(file), file.name) },
  ]
  // The right to delete is judged as for a message, with the upload time and the uploader in place
  // of its date and author.
  if (canDeleteMessage({ rid: file.rid, ts: file.uploadedAt, uid: file.userId })) {
    items.push({ icon: 'trash', name: t('Delete'), modifier: 'alert', action: () => remove(file, onDeleted) })
  }
  // Each item gets a group of its own, so Download and Delete stand apart.
  popover.open({
    columns: [{ groups: items.map((item) => ({ items: [item] })) }],
    currentTarget: button,
    activeElement: button.parentElement!,
    direction: 'inverted',
    offsetVertical: button.offsetHeight + 10,
  })
}

/**
 * The label is made from all that follows the first dot: "a.tar.gz" gives "tar.gz", and a name
 * without a dot gives undefined.
 */
const FileIcon = (props: { file: RoomFile }) => {
  const look = () => fileLook(props.file.type)
  return (
    <span class={`room-file__picture room-file__picture--${look().kind}`} aria-hidden="true">
      <Icon name={look().icon} />
      <span class="pn-line">{title(/\.(.*)/.exec(props.file.name)?.[1])}</span>
    </span>
  )
}

export const FileRow = (props: { file: RoomFile; onDeleted: (id: string) => void }) => {
  const isImage = () => props.file.type?.startsWith('image/')
  // A drawing gets an icon instead of a preview, and its extra class keeps it out of a gallery
  // opened from another picture.
  const waits = () => isDrawing(props.file.name, props.file.type)
  return (
    <div class="pn-row room-file">
      <a
        class="room-file__link"
        classList={{ 'room-files-image': isImage(), 'room-files-image--waits': waits() }}
        href={linkTo(props.file)}
        title={props.file.name}
        data-description={props.file.description}
        download=""
        target="_blank"
        rel="noopener noreferrer"
      >
        <Show when={isImage() && !waits() && storedAt(props.file)} fallback={<FileIcon file={props.file} />}>
          {(source) => <img class="room-file__picture" src={source()} alt="" loading="lazy" />}
        </Show>
        <span class="pn-row__body">
          <span class="pn-line">{title(props.file.name)}</span>
          <span class="pn-row__note pn-line">
            <bdi>@{props.file.user?.username}</bdi> · {DateFormat.formatDateAndTime(props.file.uploadedAt)}
          </span>
        </span>
      </a>
      <button
        type="button"
        class="pn-tool pn-tool--small"
        aria-label={`${t('More')}: ${props.file.name}`}
        aria-haspopup="menu"
        onClick={({ currentTarget }) => {
          // Read at the click: by the time the user confirms, the row's props may hold another
          // file, and the id to remove must be that of the deleted one.
          const { file, onDeleted } = props
          openMenu(file, currentTarget, () => onDeleted(file._id))
        }}
      >
        <Icon name="menu" />
      </button>
    </div>
  )
}

declare module '../../platform/methods' {
  interface Methods {
    deleteFileMessage(fileId: string): void
  }
}
