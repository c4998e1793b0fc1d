/*
 * Edits a room's picture as one value. Initials, upload and address all end in `choose`, which
 * hands a complete new value to `onChange`. Only the typed address is kept here; the preview
 * follows `props.value`.
 */
import { t } from '../../foundation/language/texts'
import { getUserAvatarURL } from '../../foundation/users/avatars'
import { ReactiveVar } from '../../platform/reactivity'
import { type Binding, fieldClasses } from '../../shell/forms/Field'
import { FileButton } from '../../shell/forms/FileField'
import { TextField } from '../../shell/forms/TextField'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import type { RoomAvatar } from './roomValues'

/**
 * These buttons show only a picture, so one text serves as tooltip and accessible name.
 */
const named = (key: string) => ({ class: 'pn-tool', title: t(key), 'aria-label': t(key) })

/** The room's picture: its initial, an uploaded file, or an address. */
export const AvatarField = (props: Binding<RoomAvatar> & { roomName: string; disabled: boolean }) => {
  // A draft: typing leaves the avatar alone until Enter or the button takes it.
  const address = new ReactiveVar('')
  const initials = () => `@${props.roomName}`

  // What `blob` holds depends on `service`: "@" and the room name, a data URL, or an address.
  const choose = (service: RoomAvatar['service'], blob: string, contentType = '') =>
    props.onChange({ service, blob, contentType, chosenAt: Date.now() })

  const upload = (file: File) => {
    // `accept` only filters the file dialog, so the type is tested here: "image/png" passes, while
    // an empty type changes nothing.
    if (!/image\/./.test(file.type)) return
    const reader = new FileReader()
    // Runs once the file is read, so the value changes some time after the choice.
    reader.onload = () => choose('upload', String(reader.result), file.type)
    reader.readAsDataURL(file)
  }

  const takeAddress = () => {
    // Enter gets here even while the button is disabled, hence the test for blank text.
    if (address.get().trim()) choose('url', address.get().trim())
  }

  return (
    <fieldset class="pn-input" classList={fieldClasses(props)} disabled={props.disabled}>
      <legend class="pn-input__label">{t('Avatar')}</legend>
      <div class="room-avatar">
        <Avatar
          className="room-info__avatar"
          url={props.value.service === 'initials' ? getUserAvatarURL(initials()) : props.value.blob}
        />
        <div class="pn-button-group">
          <button type="button" {...named('initials_avatar')} onClick={() => choose('initials', initials())}>
            <Avatar className="room-avatar__initials" url={getUserAvatarURL(initials())} />
          </button>
          <FileButton accept="image/x-png,image/png,image/gif,image/jpeg" {...named('Upload_avatar')} onChoose={upload}>
            <Icon name="upload" />
          </FileButton>
          <button type="button" {...named('Use_url_for_avatar')} disabled={!address.get().trim()} onClick={takeAddress}>
            <Icon name="permalink" />
          </button>
        </div>
        <TextField
          small
          verbatim
          type="url"
          aria-label={t('Use_url_for_avatar')}
          placeholder={t('Use_url_for_avatar')}
          value={address.get()}
          onChange={(text) => address.set(text)}
          onKeyDown={(event) => event.key === 'Enter' && takeAddress()}
        />
      </div>
    </fieldset>
  )
}
