/*
 * Draws the settings that are typed: plain and multiline text, passwords, whole numbers and
 * addresses. They build on textControl, which reports the text as it stands; the number and
 * address inputs replace its value and handler to convert between what is shown and what is
 * stored.
 */
import { Field, InputBox, PasswordInput, TextAreaInput, TextInput, UrlInput } from '@parlonet/quenra'
import { createSignal, Show } from 'solid-js'
import { absoluteURL } from '../../../platform/host'
import { mistakeIn } from '../mistakeIn'
import { type InputProps, LabelRow, textControl, textOf } from './common'

export const GenericSettingInput = (props: InputProps) => (
  <>
    <LabelRow {...props} />
    <Field.Row>
      <TextInput {...textControl(props)} />
    </Field.Row>
  </>
)

/**
 * Without `multiline` it is the same single line as the generic input.
 */
export const StringSettingInput = (props: InputProps) => (
  <Show when={props.setting.multiline} fallback={<GenericSettingInput {...props} />}>
    <LabelRow {...props} />
    <Field.Row>
      <TextAreaInput {...textControl(props)} rows={4} />
    </Field.Row>
  </Show>
)

export const PasswordSettingInput = (props: InputProps) => (
  <>
    <LabelRow {...props} />
    <Field.Row>
      <PasswordInput {...textControl(props)} />
    </Field.Row>
  </>
)

/**
 * Parsing keeps the whole number at the start, so "12.7" is stored as 12. An emptied field gives
 * NaN, which is shown as an empty field and not as the text "NaN".
 */
export const IntSettingInput = (props: InputProps) => (
  <>
    <LabelRow {...props} />
    <Field.Row>
      <InputBox
        {...textControl(props)}
        type="number"
        value={Number.isNaN(props.setting.value) ? '' : textOf(props)}
        error={mistakeIn(props.setting)}
        onChange={(event) => props.onChangeValue(Number.parseInt(event.currentTarget.value, 10))}
      />
    </Field.Row>
  </>
)

/** Shows a path of this site as a whole address, and stores the path alone. */
export const RelativeUrlSettingInput = (props: InputProps) => {
  // Read once, when the field is built, so later edits keep the form the setting had: "/home"
  // keeps its slash and "home" stays without one.
  const slash = textOf(props).startsWith('/') ? '/' : ''
  // The site's address followed by "home" becomes "/home" or "home", depending on `slash`. Any
  // other text is kept whole.
  const toPath = (address: string) =>
    address.startsWith(absoluteURL()) ? slash + address.slice(absoluteURL().length) : address
  // Drops one leading slash, so "/home" and "home" show the same address. A value that has a
  // scheme is shown unchanged.
  const toAddress = (path: string) => (/^\w+:\/\//.test(path) ? path : absoluteURL() + path.replace(/^\//, ''))
  // What is being typed stays as it is, also while it isn't an address of this site.
  const [typed, setTyped] = createSignal<string>()
  // The typed text counts only while it still stands for the stored value. After a reset the two
  // differ, and the field shows the stored value again.
  const shown = () => {
    const text = typed()
    return text !== undefined && toPath(text) === textOf(props) ? text : toAddress(textOf(props))
  }
  return (
    <>
      <LabelRow {...props} />
      <Field.Row>
        <UrlInput
          {...textControl(props)}
          value={shown()}
          onChange={({ currentTarget: { value } }) => {
            props.onChangeValue(toPath(value))
            // Without this, typing "ab" would store "ab" and at once turn the field into the
            // site's address with "ab" behind it.
            setTyped(value)
          }}
        />
      </Field.Row>
    </>
  )
}
