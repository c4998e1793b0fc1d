import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ButtonBar } from './ButtonBar'
import type { AnyForm } from './createForm'
import { SubmitButton } from './SubmitButton'

/** The button that opens the form may stand where its submit button appears, so a double click would send it. */
const ignoreSecondClick = (event: MouseEvent) => event.detail > 1 && event.preventDefault()

interface Props {
  form: AnyForm
  text?: string
  disabled?: boolean
  onCancel?: () => void
  /** Further buttons, before the submit button. */
  children?: JSX.Element
}

/** Like `SaveBar`, for forms that may be sent without a change. */
export const FormButtons = (props: Props) => (
  <ButtonBar onClick={ignoreSecondClick}>
    <Show when={props.onCancel}>
      <button type="button" class="pn-button" onClick={() => props.onCancel?.()}>
        {t('Cancel')}
      </button>
    </Show>
    {props.children}
    <SubmitButton form={props.form} text={props.text} disabled={props.disabled} />
  </ButtonBar>
)
