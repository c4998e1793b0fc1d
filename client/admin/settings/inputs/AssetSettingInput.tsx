/*
 * Shows the picture of an uploaded asset with a delete button, or a file chooser when there is
 * none. Both actions call the server directly and not onChangeValue, so they don't wait for the
 * page to be saved. The view follows the setting's value: when its address comes or goes, the
 * preview is worked out again and the buttons change with it.
 */
import { Field, Icon as KitIcon } from '@parlonet/quenra'
import { createMemo, Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { requestURL } from '../../../platform/host'
import { safeAddress } from '../../../platform/markup'
import { randomId } from '../../../platform/random'
import { realtime } from '../../../platform/realtime'
import { handleError } from '../../../shell/errors'
import { FileButton } from '../../../shell/forms/FileField'
import { Icon } from '../../../shell/look/Icon'
import { confirm } from '../../../shell/overlays/confirm'
import { toast } from '../../../shell/overlays/toasts'
import { byteString } from '../../byteString'
import { CallButton } from '../CallButton'
import { type InputProps, SettingLabel } from './common'

/**
 * The file is read into a string before it is sent with its type and asset name. If reading or
 * sending fails, the second toast is skipped and the caller's catch tells the error.
 */
const upload = async (file: File, asset: string) => {
  toast.info(t('Uploading_file'))
  await realtime.apply('setAsset', [await byteString(file), file.type, asset], { repeatable: true })
  toast.success(t('File_uploaded'))
}

/**
 * The name is only for the dialog; the server gets the asset. Declining ends without a call, and
 * CallButton handles a failure.
 */
const remove = async (name: string, asset: string) => {
  if (await confirm({ text: name, confirmButtonText: t('Yes_delete_it') }))
    await realtime.apply('unsetAsset', [asset], { repeatable: true })
}

export const AssetSettingInput = (props: InputProps) => {
  const asset = () => props.setting.asset ?? ''
  // The extensions "png" and "jpg" give ".png, .jpg". An empty list gives an empty string, which
  // the chooser below turns into no limit at all.
  const accepted = () => props.setting.fileConstraints?.extensions?.map((extension) => `.${extension}`).join(', ')
  // A new file comes under the old address.
  const preview = createMemo(() => {
    // The value may be missing or have no url; the preview is then empty and the file chooser is
    // drawn.
    const url = safeAddress((props.setting.value as { url?: string } | undefined)?.url)
    // The random part makes the browser fetch the picture instead of using its cached copy. The
    // memo holds it steady, so every read of the preview gives the same address until the setting
    // changes.
    return url && `${requestURL(url)}?_dc=${randomId()}`
  })

  return (
    <>
      <SettingLabel {...props} />
      <Field.Row className="settings-file-preview">
        <div class="settings-file-preview__picture">
          <Show when={preview()} fallback={<Icon name="upload" />}>
            <img src={preview()} alt={props.label} />
          </Show>
        </div>
        <Show
          when={preview()}
          fallback={
            <FileButton
              id={props.setting._id}
              class="pn-button"
              accept={accepted() || undefined}
              onChoose={(file) => upload(file, asset()).catch(handleError)}
            >
              {t('Select_file')}
            </FileButton>
          }
        >
          <CallButton request={() => remove(props.label, asset())}>
            <KitIcon name="trash" size="16" /> {t('Delete')}
          </CallButton>
        </Show>
      </Field.Row>
    </>
  )
}
