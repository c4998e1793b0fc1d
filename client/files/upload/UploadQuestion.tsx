import { Match, onCleanup, Switch } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { formatBytes } from './formatBytes'
import './upload.css'

const previewLimit = 10_000_000

export interface UploadQuestionData {
  file: Blob
  name: string
  /** Receives what the user enters. */
  answer: { name: string; description: string }
}

/** What the dialog shows before a file is sent: a preview, its name and a description. */
export const UploadQuestion = template('uploadQuestion', {
  setup: ({ file }: UploadQuestionData) => {
    const source = URL.createObjectURL(file)
    onCleanup(() => URL.revokeObjectURL(source))
    return { source, kind: new ReactiveVar(file.size <= previewLimit ? file.type.split('/')[0] : '') }
  },
  view: ({ source, kind }, { file, name, answer }) => (
    <>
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
      <div class="upload-preview-title">
        <TextField
          name="file-name"
          value={name}
          placeholder={t('Upload_file_name')}
          aria-label={t('Upload_file_name')}
          autofocus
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
