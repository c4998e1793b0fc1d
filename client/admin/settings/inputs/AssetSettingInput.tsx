import { Button, Field, Icon as KitIcon } from '@parlonet/quenra'
import { createMemo, Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { requestURL } from '../../../platform/host'
import { safeAddress } from '../../../platform/markup'
import { randomId } from '../../../platform/random'
import { realtime } from '../../../platform/realtime'
import { handleError } from '../../../shell/errors'
import { Icon } from '../../../shell/look/Icon'
import { toast } from '../../../shell/overlays/toasts'
import { byteString } from '../../byteString'
import { CallButton } from '../CallButton'
import { type InputProps, SettingLabel } from './common'

const upload = async (file: File, asset: string) => {
  toast.info(t('Uploading_file'))
  await realtime.call('setAsset', await byteString(file), file.type, asset)
  toast.success(t('File_uploaded'))
}

export const AssetSettingInput = (props: InputProps) => {
  let input!: HTMLInputElement
  const asset = () => props.setting.asset ?? ''
  const accepted = () => props.setting.fileConstraints?.extensions?.map((extension) => `.${extension}`).join(', ')
  // A new file comes under the old address.
  const preview = createMemo(() => {
    const url = safeAddress((props.setting.value as { url?: string } | undefined)?.url)
    return url && `${requestURL(url)}?_dc=${randomId()}`
  })

  const uploadChosen = () => {
    for (const file of input.files ?? []) upload(file, asset()).catch(handleError)
    // Or the same file could not be chosen again after a failure.
    input.value = ''
  }

  return (
    <>
      <SettingLabel {...props} />
      <Field.Row className="settings-file-preview">
        <div class="settings-file-preview__picture">
          <Show when={preview()} fallback={<Icon name="upload" />}>
            <img src={preview()} alt={props.label} />
          </Show>
        </div>
        <Show when={preview()} fallback={<Button onClick={() => input.click()}>{t('Select_file')}</Button>}>
          <CallButton request={() => realtime.call('unsetAsset', asset())}>
            <KitIcon name="trash" size="16" /> {t('Delete')}
          </CallButton>
        </Show>
        <input
          ref={input}
          id={props.setting._id}
          type="file"
          hidden
          accept={accepted() || undefined}
          onChange={uploadChosen}
        />
      </Field.Row>
    </>
  )
}
