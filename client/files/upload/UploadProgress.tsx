/*
 * Lists the uploads that the session holds under `uploading`. A row shows its percentage and a bar
 * until an error replaces both with a message and a button to try again. The buttons only pass the
 * entry's id to `postFile`, and the rows follow what the session then holds.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { session } from '../../platform/reactivity'
import { fillSlot } from '../../platform/templates'
import type { UploadEntry } from '../../rooms/names'
import { RoomManager } from '../../rooms/RoomManager'
import { Icon } from '../../shell/look/Icon'
import { closeUpload, retryUpload } from './postFile'
import './upload.css'

/**
 * The entry is read through `props` in each place and not taken apart first, since Solid would
 * then no longer update the row. The room is named only if it is not the one on the screen, and
 * the button to cancel or close goes once the file is uploaded.
 */
const Entry = (props: { entry: UploadEntry }) => (
  <li class="upload-progress" classList={{ 'upload-progress--failed': Boolean(props.entry.error) }}>
    <Icon name={props.entry.error ? 'warning' : 'upload'} />
    <span class="upload-progress-text">
      <Show when={!props.entry.error}>
        <span class="upload-progress-percentage" translate="no">
          [{props.entry.percentage}%]{' '}
        </span>
      </Show>
      <bdi>{props.entry.name}</bdi>
      <Show when={RoomManager.shownRoom() !== props.entry.rid && roomTypes.nameOf(props.entry.rid)}>
        {(room) => <span>{t('Upload_goes_to', { room: room() })}</span>}
      </Show>
      <Show when={props.entry.error}>
        <span class="upload-progress-error" role="alert">
          {props.entry.error}
        </span>
      </Show>
    </span>
    <Show when={props.entry.error}>
      <button type="button" class="upload-progress-button" onClick={() => retryUpload(props.entry.id)}>
        {t('Upload_try_again')}
      </button>
    </Show>
    <Show when={!props.entry.isUploaded}>
      <button type="button" class="upload-progress-button" onClick={() => closeUpload(props.entry.id)}>
        {t(props.entry.error ? 'Close' : 'Cancel')}
      </button>
    </Show>
    <Show when={!props.entry.error}>
      <progress max={100} value={props.entry.percentage} aria-label={props.entry.name} />
    </Show>
  </li>
)

// Rows are matched by `id`, so one keeps its elements, and the focus on its button, when an update
// puts a new object in the entry's place.
fillSlot('uploadProgress', {
  view: (_, data) => (
    <ul class="upload-list" classList={{ 'upload-list--thread': data.inThread }}>
      <Key each={session.get('uploading')} by="id">
        {(entry) => <Entry entry={entry()} />}
      </Key>
    </ul>
  ),
})
