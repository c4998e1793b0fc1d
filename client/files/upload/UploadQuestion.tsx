import { Match, onCleanup, Show, Switch } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { RoomManager } from '../../rooms/RoomManager'
import { whenMembershipEnds } from '../../rooms/whenMembershipEnds'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { type Modal, modal } from '../../shell/overlays/modal'
import { formatBytes } from '../formatBytes'
import { warningOfOpenness } from '../openness'
import './upload.css'

const previewLimit = 10_000_000

interface UploadQuestionData {
  rid: string
  file: Blob
  name: string
  withoutPreview?: boolean
  /** It follows another one, which was answered while this was still unseen. */
  isNext?: boolean
  /** Receives what the user enters. */
  answer: { name: string; description: string }
  close(): void
}

/** What the dialog shows before a file is sent: a preview, its name and a description. */
const UploadQuestion = template('uploadQuestion', {
  setup: ({ rid, file, close }: UploadQuestionData) => {
    whenMembershipEnds(rid, close)
    const source = URL.createObjectURL(file)
    onCleanup(() => URL.revokeObjectURL(source))
    return {
      source,
      kind: new ReactiveVar(file.size <= previewLimit ? file.type.split('/')[0] : ''),
      /** Where the file goes, if that is not the room on the screen. */
      otherRoom: () => (RoomManager.shownRoom() === rid ? undefined : roomTypes.nameOf(rid)),
      warning: () => warningOfOpenness(rid),
    }
  },
  view: ({ source, kind, otherRoom, warning }, { file, name, withoutPreview, isNext, answer }) => (
    <>
      <Show when={!withoutPreview}>
        <div class="upload-preview">
          <Switch
            fallback={
              <>
                <Icon name="file-generic" />
                <span>
                  <bdi>{name}</bdi> - <bdi>{formatBytes(file.size)}</bdi>
                </span>
              </>
            }
          >
            <Match when={kind.get() === 'image'}>
              <img class="upload-preview-file" src={source} alt={name} onError={() => kind.set('')} />
            </Match>
            <Match when={kind.get() === 'audio' || kind.get() === 'video'}>
              <Dynamic component={kind.get()} controls src={source} onError={() => kind.set('')} />
            </Match>
          </Switch>
        </div>
      </Show>
      <Show when={otherRoom()}>{(room) => <p role="status">{t('Upload_goes_to', { room: room() })}</p>}</Show>
      <Show when={warning()}>{(text) => <p role="status">{text()}</p>}</Show>
      <div class="upload-preview-title">
        <TextField
          name="file-name"
          value={name}
          placeholder={t('Upload_file_name')}
          aria-label={t('Upload_file_name')}
          // What is typed behind the Enter that has sent the first file is not the name of the second.
          autofocus={!isNext}
          verbatim
          onChange={(text) => (answer.name = text)}
        />
        <TextField
          name="file-description"
          placeholder={t('Upload_file_description')}
          aria-label={t('Upload_file_description')}
          autocomplete="off"
          onChange={(text) => (answer.description = text)}
        />
      </div>
    </>
  ),
})

/** Returns the name and description that the user confirms. */
export const askAboutFile = (
  rid: string,
  file: Blob,
  name: string,
  how: Pick<UploadQuestionData, 'withoutPreview' | 'isNext'> = {},
) =>
  new Promise<UploadQuestionData['answer'] | undefined>((resolve) => {
    const answer = { name, description: '' }
    const dialog: Modal = modal.push(
      {
        title: t('Upload_file_question'),
        content: UploadQuestion.templateName,
        data: { rid, file, name, ...how, answer, close: () => dialog.close() } satisfies UploadQuestionData,
        showCancelButton: true,
        closeOnConfirm: false,
        // Nor does the browser's Back close it: a recording has no other copy.
        allowOutsideClick: false,
        onClosed: () => resolve(undefined),
      },
      () => {
        // First, since closing it is an answer too.
        resolve({ ...answer, name: answer.name.trim() || name })
        dialog.close()
      },
    )
  })
