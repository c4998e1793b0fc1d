import { Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import type { AnyForm } from '../shell/forms/createForm'
import { SubmitButton } from '../shell/forms/SubmitButton'
import '../shell/forms/saveBar.css'

/** Ends a form that creates something, and so can be sent without a change. */
export const FormButtons = (props: { form: AnyForm; text: string; disabled?: boolean; onCancel?: () => void }) => (
  <div class="pn-save-bar pn-button-group">
    <Show when={props.onCancel}>
      <button type="button" class="pn-button" onClick={() => props.onCancel?.()}>
        {t('Cancel')}
      </button>
    </Show>
    <SubmitButton form={props.form} text={props.text} disabled={props.disabled} />
  </div>
)
