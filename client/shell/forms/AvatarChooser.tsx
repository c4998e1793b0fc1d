/*
 * Lets the user pick a picture by initials, by file or by web address, and shows the current
 * choice. Files from the button and from a drop both go through `readAvatar`; the other two ways
 * build the choice here. Each ends in `onChange`, and the preview changes only when the parent
 * passes the choice back as `value`.
 */
import type { JSX } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { isOwnDrag } from '../../platform/ownDrag'
import { ReactiveVar } from '../../platform/reactivity'
import { Avatar } from '../look/Avatar'
import { Icon } from '../look/Icon'
import { type AvatarChoice, readAvatar } from './avatarChoice'
import { fieldClasses } from './Field'
import { FileButton } from './FileField'
import { TextField } from './TextField'
import './avatarChooser.css'

interface Props {
  username: string
  value?: AvatarChoice
  onChange: (choice: AvatarChoice) => void
  disabled?: boolean
  changed?: boolean
  /** For a picture that is not a user's. */
  label?: string
  uploadLabel?: string
  /** The file types to offer. */
  accept?: string
  /** Further tiles. */
  children?: JSX.Element
}

export const AvatarChooser = (props: Props) => {
  // The address being typed. It is no choice until the button or Enter confirms it.
  const url = new ReactiveVar('')
  const initials = () => `@${props.username || '?'}`
  const isInitials = () => props.value?.service === 'initials'

  const upload = (file: File | undefined) => readAvatar(file, props.onChange)
  const drop = (event: DragEvent) => {
    // Comes before any check, so that the browser does not open the dropped file itself, even when
    // the chooser is disabled.
    event.preventDefault()
    const files = [...(event.dataTransfer?.files ?? [])]
    // A disabled fieldset blocks its controls but not drops, hence the check here. Without an
    // image among the files, `upload` gets undefined.
    if (!props.disabled && !isOwnDrag()) upload(files.find(({ type }) => type.startsWith('image/')))
  }
  // The button is disabled for a blank address, but Enter gets here without it, so blank text is
  // checked again.
  const chooseUrl = () => {
    const blob = url.get().trim()
    if (blob) props.onChange({ service: 'url', contentType: '', blob })
  }
  const chooseOnEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    // The form would be sent without the address.
    event.preventDefault()
    chooseUrl()
  }

  return (
    <fieldset
      class="pn-avatar-chooser"
      classList={fieldClasses({ changed: props.changed })}
      disabled={props.disabled}
      onDragOver={(event) => event.preventDefault()}
      onDrop={drop}
    >
      <legend class="pn-input__label">{props.label ?? t('Profile_picture')}</legend>
      <Avatar
        username={isInitials() || !props.username ? initials() : props.username}
        url={isInitials() ? undefined : props.value?.blob}
      />
      <div class="pn-button-group">
        <button
          type="button"
          class="pn-tool"
          title={t('initials_avatar')}
          aria-label={t('initials_avatar')}
          onClick={() => props.onChange({ service: 'initials', blob: initials() })}
        >
          <Avatar username={initials()} />
        </button>
        <FileButton
          class="pn-tool"
          title={props.uploadLabel ?? t('Upload_user_avatar')}
          aria-label={props.uploadLabel ?? t('Upload_user_avatar')}
          accept={props.accept ?? 'image/png,image/x-png,image/gif,image/jpeg'}
          onChoose={upload}
        >
          <Icon name="upload" />
        </FileButton>
        <button
          type="button"
          class="pn-tool"
          title={t('Use_url_for_avatar')}
          aria-label={t('Use_url_for_avatar')}
          disabled={!url.get().trim()}
          onClick={chooseUrl}
        >
          <Icon name="permalink" />
        </button>
        {props.children}
      </div>
      <TextField
        type="url"
        small
        placeholder={t('Use_url_for_avatar')}
        aria-label={t('Use_url_for_avatar')}
        value={url.get()}
        onChange={(text) => url.set(text)}
        onKeyDown={chooseOnEnter}
      />
    </fieldset>
  )
}
