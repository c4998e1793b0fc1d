/*
 * Wraps `TextField` and puts a button inside its frame that switches the input between masked and
 * plain text. Either the button or `revealed` is enough to show the text.
 */
import { splitProps } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { Icon } from '../look/Icon'
import './passwordField.css'
import { TextField, type TextFieldProps } from './TextField'

/** A password, with a button that shows it. */
export const PasswordField = (all: TextFieldProps & { revealed?: boolean }) => {
  const [own, props] = splitProps(all, ['revealed'])
  // Belongs to this one field and starts out masked. Flipping it changes only the input's type, so
  // the typed text stays.
  const shown = new ReactiveVar(false)
  return (
    <TextField
      {...props}
      verbatim
      type={shown.get() || own.revealed ? 'text' : 'password'}
      after={
        <button
          type="button"
          class="show-password pn-tool pn-tool--small"
          aria-label={t('Show_password')}
          aria-pressed={shown.get()}
          disabled={props.disabled}
          onClick={() => shown.set(!shown.get())}
        >
          <Icon name={shown.get() ? 'eye-off' : 'eye'} />
        </button>
      }
    />
  )
}
