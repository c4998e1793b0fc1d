import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ButtonBar } from './ButtonBar'
import type { AnyForm } from './createForm'
import { SubmitButton } from './SubmitButton'

interface Props {
  form: AnyForm
  text?: string
  disabled?: boolean
  onCancel?: () => void
  /** Further buttons, before the submit button. */
  children?: JSX.Element
}

/** The buttons of a form that may be sent without a change. */
export const FormButtons = (props: Props) => (
  <ButtonBar>
    <Show when={props.onCancel}>
      <button type="button" class="pn-button" onClick={() => props.onCancel?.()}>
        {t('Cancel')}
      </button>
    </Show>
    {props.children}
    <SubmitButton form={props.form} text={props.text} disabled={props.disabled} />
  </ButtonBar>
)
