import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import type { AnyForm } from './createForm'
import { SubmitButton } from './SubmitButton'
import './saveBar.css'

/** The button that opens the form may stand where its submit button appears, so a double click would send it. */
const ignoreSecondClick = (event: MouseEvent) => event.detail > 1 && event.preventDefault()

/** Like `SaveBar`, for forms that may be sent without a change. */
export const FormButtons = (props: { form: AnyForm; text?: string; disabled?: boolean; onCancel?: () => void }) => (
  <div class="pn-save-bar pn-button-group" onClick={ignoreSecondClick}>
    <Show when={props.onCancel}>
      <button type="button" class="pn-button" onClick={() => props.onCancel?.()}>
        {t('Cancel')}
      </button>
    </Show>
    <SubmitButton form={props.form} text={props.text} disabled={props.disabled} />
  </div>
)
