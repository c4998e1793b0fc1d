/*
 * Holds what the setting inputs share: their props, the reading of a value as text, the properties
 * of a text control, and the label and reset button. Setting supplies the props, and the inputs
 * answer through the callbacks without touching the record.
 */
import { Button, Field, Icon } from '@parlonet/quenra'
import { Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import type { PrivateSetting } from '../records'

/** What every input gets. */
export interface InputProps {
  /** With the value that is being edited. */
  setting: PrivateSetting
  label: string
  disabled: boolean
  /**
   * Whether the section has unsaved changes; the action input waits for them to be saved.
   */
  sectionChanged: boolean
  hasResetButton: boolean
  /**
   * Takes the value in the type it is kept in, such as a boolean, a number or a list.
   */
  onChangeValue: (value: unknown) => void
  /**
   * Changes how the value is edited, as for colours, and not the value.
   */
  onChangeEditor: (editor: string) => void
  onResetButtonClick: () => void
}

/** For controls that know no read-only state. */
export const isLocked = (props: InputProps) => props.disabled || props.setting.readonly === true

/**
 * Null and undefined give an empty text, but 0 gives "0" and false gives "false".
 */
export const textOf = (props: InputProps) => String(props.setting.value ?? '')

/** The properties of a control that edits the value as text. */
export const textControl = (props: InputProps) => ({
  id: props.setting._id,
  'data-qa-setting-id': props.setting._id,
  value: textOf(props),
  placeholder: props.setting.placeholder,
  disabled: props.disabled,
  readOnly: props.setting.readonly,
  autoComplete: props.setting.autocomplete === false ? 'off' : undefined,
  // Reports a string. An input that keeps another type must set its own handler after spreading
  // these properties, as IntSettingInput does.
  onChange: (event: { currentTarget: { value: string } }) => props.onChangeValue(event.currentTarget.value),
})

/**
 * The control must carry the setting's id for a click on the label to reach it. The title shows
 * that id on hover.
 */
export const SettingLabel = (props: InputProps) => (
  <Field.Label htmlFor={props.setting._id} title={props.setting._id}>
    {props.label}
  </Field.Label>
)

export const ResetSettingButton = (props: InputProps) => (
  <Show when={props.hasResetButton}>
    <Button
      danger
      ghost
      small
      className="setting__reset"
      aria-label={t('Reset')}
      title={t('Reset')}
      data-qa-reset-setting-id={props.setting._id}
      onClick={() => props.onResetButtonClick()}
    >
      <Icon name="undo" size="16" />
    </Button>
  </Show>
)

export const LabelRow = (props: InputProps) => (
  <div class="setting__label-row">
    <SettingLabel {...props} />
    <ResetSettingButton {...props} />
  </div>
)
