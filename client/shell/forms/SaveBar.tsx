import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ButtonBar } from './ButtonBar'
import type { AnyForm } from './createForm'
import { SubmitButton } from './SubmitButton'

interface Props {
  form: AnyForm
  /** Leaves the form. Without it, Cancel drops the edits. */
  onCancel?: () => void
  /** Adds a button that drops the edits, beside a Cancel that leaves. */
  withReset?: boolean
  saveText?: string
  /** An extra condition that disables Save. */
  disabled?: boolean
  /** Nothing is stored yet, so Save needs no change. */
  isNew?: boolean
  /** Further buttons, before the others. */
  children?: JSX.Element
}

/** The last child of a form. It stays in view while the fields scroll. */
export const SaveBar = (props: Props) => {
  const DropEdits = (button: { text: string }) => (
    <button
      type="button"
      class="pn-button"
      aria-disabled={!props.form.changed() || props.form.saving()}
      onClick={() => props.form.saving() || props.form.reset()}
    >
      {button.text}
    </button>
  )
  return (
    <ButtonBar>
      {props.children}
      <Show when={props.onCancel} fallback={<DropEdits text={t('Cancel')} />}>
        <button type="button" class="pn-button" onClick={() => props.onCancel?.()}>
          {t('Cancel')}
        </button>
      </Show>
      <Show when={props.withReset}>
        <DropEdits text={t('Reset')} />
      </Show>
      <SubmitButton
        form={props.form}
        text={props.saveText}
        disabled={props.disabled || !(props.isNew || props.form.changed())}
      />
    </ButtonBar>
  )
}
