/*
 * Draws one setting: the input for its type, then a mistake, a hint and an alert where there are
 * any. The record is read from the settings state by id, and a new value, a new editor or a reset
 * goes back to that state through callbacks. The inputs know only the props they are given here,
 * not the state.
 */
import { Callout, Field } from '@parlonet/quenra'
import { type Component, createMemo, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { hasText, t } from '../../foundation/language/texts'
import { renderMarkup } from '../../messages/text/renderChain'
import { Markup } from '../../platform/markup'
import { ActionSettingInput } from './inputs/ActionSettingInput'
import { AssetSettingInput } from './inputs/AssetSettingInput'
import { CodeSettingInput } from './inputs/CodeSettingInput'
import { ColorSettingInput } from './inputs/ColorSettingInput'
import {
  BooleanSettingInput,
  LanguageSettingInput,
  MultiSelectSettingInput,
  SelectSettingInput,
} from './inputs/choiceInputs'
import type { InputProps } from './inputs/common'
import { RoomPickSettingInput } from './inputs/RoomPickSettingInput'
import {
  GenericSettingInput,
  IntSettingInput,
  PasswordSettingInput,
  RelativeUrlSettingInput,
  StringSettingInput,
} from './inputs/textInputs'
import { recordLabel } from './labels'
import { mistakeIn } from './mistakeIn'
import type { SettingType } from './records'
import { type EditedSetting, settingsState } from './settingsState'

/**
 * `satisfies` makes the compiler demand an input for every SettingType and refuse a name that
 * isn't one. The Map then accepts any string, and an unknown type gives undefined, which Setting
 * replaces with the plain text input.
 */
const inputs = new Map<string, Component<InputProps>>(
  Object.entries({
    action: ActionSettingInput,
    asset: AssetSettingInput,
    boolean: BooleanSettingInput,
    code: CodeSettingInput,
    color: ColorSettingInput,
    font: GenericSettingInput,
    int: IntSettingInput,
    language: LanguageSettingInput,
    multiSelect: MultiSelectSettingInput,
    password: PasswordSettingInput,
    relativeUrl: RelativeUrlSettingInput,
    roomPick: RoomPickSettingInput,
    select: SelectSettingInput,
    string: StringSettingInput,
  } satisfies Record<SettingType, Component<InputProps>>),
)

/** Hints are markup and markdown at once, but a tag in code is there to be read. */
const escapeCode = (hint: string) => hint.replace(/`[^`]+`/g, (code) => code.replaceAll('<', '&lt;'))

export const Setting = (props: { settingId: string; sectionChanged: boolean }) => {
  const state = settingsState()
  // A removed setting keeps its last record until its field has gone.
  const setting = createMemo<EditedSetting>((last) => state.setting(props.settingId) ?? last!)
  // While the type stays the same, so does the component. Typing then only changes its props, and
  // the control keeps its focus.
  const input = createMemo(() => inputs.get(setting().type) ?? GenericSettingInput)
  // Asked of the state with the whole record, and asked again when the record or what the state
  // reads for it changes.
  const disabled = createMemo(() => state.isDisabled(setting()))
  const label = createMemo(() => recordLabel(setting()))
  // A key without a text gives no hint, rather than showing the bare key. Before rendering,
  // escapeCode turns `<b>` between backticks into `&lt;b>`, so it can be read, while a tag outside
  // backticks still works as markup.
  const hint = createMemo(() => {
    const key = setting().i18nDescription
    return key && hasText(key) ? t(key) : ''
  })
  // All four flags must be off: a reset may be forbidden, the setting may be read-only or
  // disabled, or it may already have its default. The input decides where the button goes, and the
  // action and asset inputs draw none.
  const hasResetButton = () => {
    // Read inside the function, so that each call sees the current record; taken apart outside,
    // the flags would stay at their first values.
    const { disableReset, readonly, isDefault } = setting()
    return !disableReset && !readonly && !isDefault && !disabled()
  }

  // The mistake is worked out from the edited record, so it comes and goes with the value. The
  // alert is a text key, and its text is drawn as markup.
  return (
    <Field className={disabled() ? 'setting setting--disabled' : 'setting'}>
      <Dynamic
        component={input()}
        setting={setting()}
        label={label()}
        disabled={disabled()}
        sectionChanged={props.sectionChanged}
        hasResetButton={hasResetButton()}
        onChangeValue={(value) => state.update(props.settingId, { value })}
        onChangeEditor={(editor) => state.update(props.settingId, { editor })}
        onResetButtonClick={() => state.reset(props.settingId)}
      />
      <Show when={mistakeIn(setting())}>{(mistake) => <Field.Error role="alert">{mistake()}</Field.Error>}</Show>
      <Show when={hint()}>
        <Field.Hint>
          <Markup as="span" class="markdown" dir="auto" html={renderMarkup(escapeCode(hint()), ['code', 'markdown'])} />
        </Field.Hint>
      </Show>
      <Show when={setting().alert}>
        {(alert) => (
          <Callout type="warning">
            <Markup as="span" html={t(alert())} />
          </Callout>
        )}
      </Show>
    </Field>
  )
}
