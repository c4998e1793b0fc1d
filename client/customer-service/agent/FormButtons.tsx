import { t } from '../../foundation/language/texts'
import type { AnyForm } from '../../shell/forms/createForm'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import '../../shell/forms/saveBar.css'

/** The button that opens the form stands where its submit button appears, so a double click would send it. */
const ignoreSecondClick = (event: MouseEvent) => event.detail > 1 && event.preventDefault()

/** Like `SaveBar`, for forms that may be sent without a change. */
export const FormButtons = (props: { form: AnyForm; text?: string; onCancel: () => void }) => (
  <div class="pn-save-bar pn-button-group" onClick={ignoreSecondClick}>
    <button type="button" class="pn-button" onClick={() => props.onCancel()}>
      {t('Cancel')}
    </button>
    <SubmitButton form={props.form} text={props.text} />
  </div>
)
