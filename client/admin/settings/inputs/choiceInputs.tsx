/*
 * Draws the settings that are answered by choosing: a toggle, one or several options, and a
 * language. Single and multiple choice share one layout and differ in the control and in how an
 * unset value is passed. Locked settings disable the control, and each choice is reported through
 * onChangeValue.
 */
import {
  Field,
  MultiSelect,
  MultiSelectFiltered,
  type OptionEntry,
  Select,
  SelectInput,
  ToggleSwitch,
} from '@parlonet/quenra'
import { For, type ValidComponent } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { languageChoices } from '../../../foundation/language/languages'
import { t } from '../../../foundation/language/texts'
import { optionLabel } from '../labels'
import { type InputProps, isLocked, LabelRow, ResetSettingButton, SettingLabel, textControl, textOf } from './common'

/**
 * Only true itself turns the switch on; a missing value or the string "true" shows as off.
 */
export const BooleanSettingInput = (props: InputProps) => (
  <Field.Row>
    <ToggleSwitch
      id={props.setting._id}
      data-qa-setting-id={props.setting._id}
      checked={props.setting.value === true}
      disabled={isLocked(props)}
      onChange={(event) => props.onChangeValue(event.currentTarget.checked)}
    />
    <SettingLabel {...props} />
    <ResetSettingButton {...props} />
  </Field.Row>
)

/**
 * Pairs each key, left in its own type, with its label, so that the stored value can match the
 * key. A setting without values gives an empty list.
 */
const optionsOf = ({ setting }: InputProps) =>
  (setting.values ?? []).map((option): OptionEntry<unknown> => [option.key, optionLabel(option)])

/**
 * The id is on the row, and a label can't name a row, so the control needs its own aria-label.
 * These controls hand over the chosen value itself, not an event.
 */
const Choice = (props: InputProps & { control: ValidComponent; value: unknown }) => (
  <>
    <LabelRow {...props} />
    <Field.Row id={props.setting._id} data-qa-setting-id={props.setting._id}>
      <Dynamic
        component={props.control}
        aria-label={props.label}
        value={props.value}
        options={optionsOf(props)}
        placeholder={props.setting.placeholder}
        disabled={isLocked(props)}
        onChange={props.onChangeValue}
      />
    </Field.Row>
  </>
)

/**
 * A missing value becomes null, while 0, false and an empty string are kept as possible keys.
 */
export const SelectSettingInput = (props: InputProps) => (
  <Choice {...props} control={Select} value={props.setting.value ?? null} />
)

/**
 * `autocomplete` chooses the control with a filter here, unlike in text fields, where false turns
 * off the browser's suggestions. A value that is no list counts as nothing chosen.
 */
export const MultiSelectSettingInput = (props: InputProps) => (
  <Choice
    {...props}
    control={props.setting.autocomplete ? MultiSelectFiltered : MultiSelect}
    value={Array.isArray(props.setting.value) ? props.setting.value : []}
  />
)

/**
 * The value is put in lower case to match the options, so "pt-BR" selects "pt-br". A missing value
 * becomes an empty text and selects the default. Both overrides must come after the spread, or
 * textControl's own value and disabled state would win.
 */
export const LanguageSettingInput = (props: InputProps) => (
  <>
    <LabelRow {...props} />
    <Field.Row>
      <SelectInput {...textControl(props)} value={textOf(props).toLowerCase()} disabled={isLocked(props)}>
        <SelectInput.Option value="">{t('Default')}</SelectInput.Option>
        <For each={languageChoices()}>
          {({ value, label }) => (
            <SelectInput.Option value={value} dir="auto">
              {label}
            </SelectInput.Option>
          )}
        </For>
      </SelectInput>
    </Field.Row>
  </>
)
