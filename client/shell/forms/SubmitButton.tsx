import { t } from '../../foundation/language/texts'
import { isRepeated } from '../../platform/doubleClicks'
import type { AnyForm } from './createForm'

interface Props {
  form: AnyForm
  /** "Save" unless given. */
  text?: string
  /** Shown while it is saving: "Please wait..." unless given. */
  busyText?: string
  class?: string
  disabled?: boolean
}

/** Disabled until the form has loaded, and while it is saving. It may stand outside the form, as in a page's header. */
export const SubmitButton = (props: Props) => {
  const off = () => props.disabled || !props.form.loaded() || props.form.saving()
  return (
    <button
      form={props.form.id}
      type="submit"
      class={`pn-button pn-button--primary ${props.class ?? ''}`}
      // Unlike `disabled`, this keeps the focus on the button. Enter in a field arrives as a click too.
      aria-disabled={off()}
      // If the server answers fast, the second click of a double one would send the form again.
      onClick={(event) => (off() || isRepeated(event)) && event.preventDefault()}
    >
      {props.form.saving() ? (props.busyText ?? `${t('Please_wait')}...`) : (props.text ?? t('Save'))}
    </button>
  )
}

/** For a form that edits something stored: also disabled while nothing is changed. */
export const SaveButton = (props: Props) => (
  <SubmitButton {...props} disabled={props.disabled || !props.form.changed()} />
)
