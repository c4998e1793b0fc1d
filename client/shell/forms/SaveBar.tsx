import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import type { AnyForm } from './createForm'
import { FormButtons } from './FormButtons'

interface Props {
  form: AnyForm
  /** Leaves the form. */
  onCancel: () => void
  /** Adds a button that drops the edits. */
  withReset?: boolean
  /** Nothing is stored yet, so Save needs no change. */
  isNew?: boolean
}

/** The buttons of a form that edits something stored: Save is disabled until something has changed. */
export const SaveBar = (props: Props) => (
  <FormButtons
    form={props.form}
    disabled={!props.isNew && !props.form.changed()}
    onCancel={() => {
      props.form.reset()
      props.onCancel()
    }}
  >
    <Show when={props.withReset}>
      <button
        type="button"
        class="pn-button"
        aria-disabled={!props.form.changed() || props.form.saving()}
        onClick={() => props.form.saving() || props.form.reset()}
      >
        {t('Reset')}
      </button>
    </Show>
  </FormButtons>
)
