/*
 * Draws the form control that fits the type of an app's setting, with its label, description and
 * alert. The value comes in through the binding as unknown and is turned into text for most
 * controls; what the user enters goes back through onChange. Texts are looked up with the
 * translate function that the caller hands in.
 */
import { Match, mergeProps, Show, Switch } from 'solid-js'
import { languages } from '../../foundation/language/languages'
import { renderText } from '../../messages/text/renderChain'
import { escapeHTML, Markup } from '../../platform/markup'
import { CodeBox } from '../../shell/forms/CodeBox'
import type { Binding } from '../../shell/forms/Field'
import { NumberField } from '../../shell/forms/NumberField'
import { PasswordField } from '../../shell/forms/PasswordField'
import { Select } from '../../shell/forms/Select'
import { SwitchField } from '../../shell/forms/SwitchField'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import type { AppSetting } from '../records'
import { textOf } from './textOf'
import type { Translate } from './translator'

interface Props extends Binding<unknown> {
  setting: AppSetting
  translate: Translate
}

/**
 * The text is escaped before it is rendered, so HTML written by an app shows up as plain
 * characters while its markdown and code still take effect.
 */
const Markdown = (props: { text: string }) => (
  <Markup as="span" class="markdown" html={renderText(escapeHTML(props.text), ['code', 'markdown'])} />
)

/** The control for one of an app's settings. A type that we don't know shows only its label and notes. */
export const SettingField = (props: Props) => {
  // Read once, when the field is created: a different translate function passed later would not be
  // picked up.
  const { translate } = props
  const is = (...types: string[]) => types.includes(props.setting.type)
  const text = () => textOf(props.value)
  const label = () => translate(props.setting.i18nLabel)
  const placeholder = () => translate(props.setting.i18nPlaceholder)
  // Given as a function, so that mergeProps reads the name, label and handler anew and spreading
  // the result keeps them reactive.
  const control = mergeProps(() => ({ name: props.name, label: label(), onChange: props.onChange }))

  // Keys become strings because option values are compared as text: a key of 2 matches a stored 2
  // as '2'. The language list is sorted by language code, not by name, below an entry with an
  // empty value for the default.
  const choices = () =>
    is('select')
      ? (props.setting.values ?? []).map(({ key, i18nLabel }) => ({ value: String(key), label: translate(i18nLabel) }))
      : [
          { value: '', label: translate('Default') },
          ...Object.entries(languages)
            .map(([value, { name }]) => ({ value, label: name }))
            .sort((a, b) => a.value.localeCompare(b.value)),
        ]

  // The first match wins, so the multiline case has to stay ahead of the single-line ones for the
  // same types; a multiline setting of another type, such as select, keeps its usual control. For
  // int, empty text gives undefined and so an empty field, whereas '0' is a non-empty string and
  // gives 0. A boolean counts as on just for true itself, not for 'true' or 1.
  return (
    <div class="app-setting" classList={{ 'pn-input--changed': props.changed }}>
      <Switch fallback={<span class="pn-input__label">{label()}</span>}>
        <Match when={props.setting.multiline && is('string', 'int', 'password', 'font', 'color')}>
          <TextArea {...control} rows={4} value={text()} />
        </Match>
        <Match when={is('string', 'font', 'relativeUrl', 'color')}>
          <TextField {...control} {...(is('color') && { type: 'color' })} placeholder={placeholder()} value={text()} />
        </Match>
        <Match when={is('password')}>
          <PasswordField {...control} autocomplete="new-password" placeholder={placeholder()} value={text()} />
        </Match>
        <Match when={is('int')}>
          <NumberField {...control} placeholder={placeholder()} value={text() ? Number(text()) : undefined} />
        </Match>
        <Match when={is('boolean')}>
          <SwitchField {...control} value={props.value === true} />
        </Match>
        <Match when={is('select', 'language')}>
          <Select<string> {...control} options={choices()} value={text()} />
        </Match>
        <Match when={is('code')}>
          <span class="pn-input__label">{label()}</span>
          <Show when={props.setting.label}>
            <span class="pn-input__description">{props.setting.label}</span>
          </Show>
          <CodeBox label={label()} value={text()} onChange={(code) => props.onChange(code, true)} />
        </Match>
      </Switch>
      <Show when={props.setting.i18nDescription}>
        <div class="pn-input__description">
          <Markdown text={translate(props.setting.i18nDescription)} />
        </div>
      </Show>
      <Show when={props.setting.i18nAlert}>
        <div class="app-setting__alert">
          <Icon name="warning" />
          <Markdown text={translate(props.setting.i18nAlert)} />
        </div>
      </Show>
    </div>
  )
}
