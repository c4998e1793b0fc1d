/*
 * Offers the password part of the user form: a field, a button that draws a random password, and
 * switches for sending one by email and for demanding a change. The values live in the form that
 * is passed in; only the pointer and the pause of the drawing are kept here.
 */
import { onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { randomId } from '../../platform/random'
import { ReactiveVar } from '../../platform/reactivity'
import type { FormState } from '../../shell/forms/createForm'
import { PasswordField } from '../../shell/forms/PasswordField'
import { SwitchField } from '../../shell/forms/SwitchField'
import type { UserValues } from './saveUser'

export const PasswordOptions = (props: { form: FormState<UserValues> }) => {
  const isRandom = () => props.form.values().setRandomPassword
  const pointedAt = new ReactiveVar(false)
  const drawing = new ReactiveVar(false)
  let timer: ReturnType<typeof setTimeout>
  // A timer still running would write into the form after these fields are gone.
  onCleanup(() => clearTimeout(timer))

  // The field is masked: without the pause, one random password would look like the last.
  const drawPassword = () => {
    props.form.set('password', '')
    drawing.set(true)
    timer = setTimeout(() => {
      drawing.set(false)
      // The switch may have been turned on during the pause; then the password must stay empty.
      // While `drawing` is set the button is disabled, so no second timer starts.
      if (!isRandom()) props.form.set('password', randomId())
    }, 1000)
  }
  // Turning the switch on also demands a new password and empties the field. Turning it off leaves
  // both as they are.
  const setRandom = (on: boolean) => {
    props.form.set('setRandomPassword', on)
    if (!on) return
    props.form.set('requirePasswordChange', true)
    props.form.set('password', '')
  }

  // `onChange` stands after the spread binding and replaces the one in it, which is why
  // `setRandom` sets the switch's own value too.
  return (
    <>
      <div class="pn-field-row">
        <PasswordField
          label={t('Password')}
          icon="key"
          autocomplete="new-password"
          disabled={isRandom()}
          revealed={pointedAt.get()}
          onMouseEnter={() => pointedAt.set(true)}
          onMouseLeave={() => pointedAt.set(false)}
          {...props.form.field('password')}
        />
        <button
          type="button"
          class="pn-button"
          aria-busy={drawing.get()}
          disabled={isRandom() || drawing.get()}
          onClick={drawPassword}
        >
          {t('Random')}
        </button>
      </div>
      <SwitchField
        label={t('Set_random_password_and_send_by_email')}
        {...props.form.field('setRandomPassword')}
        onChange={setRandom}
      />
      <SwitchField
        label={t('Require_password_change')}
        disabled={isRandom()}
        {...props.form.field('requirePasswordChange')}
      />
    </>
  )
}
