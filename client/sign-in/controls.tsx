import { type JSX, splitProps } from 'solid-js'
import { t } from '../foundation/language/texts'
import { Markup } from '../platform/markup'
import { ReactiveVar } from '../platform/reactivity'
import { Icon } from '../shell/look/Icon'

/** The key of a text, which may hold markup, and its values. */
export type Mistake = [key: string, ...values: unknown[]]

/** Something to fill in, with its label above it and what is wrong with it below. */
export const Labelled = (props: { name: string; label: string; mistake?: Mistake; children: JSX.Element }) => (
  <div class="pn-input">
    <label class="pn-input__label" for={props.name}>
      {props.label}
    </label>
    <div class="pn-input__wrapper">{props.children}</div>
    <Markup id={`${props.name}-error`} class="input-error" html={props.mistake ? t(...props.mistake) : ''} />
  </div>
)

type Props = JSX.InputHTMLAttributes<HTMLInputElement> & { name: string; label: string; mistake?: Mistake }

/** A line to write in. */
export const Field = (props: Props) => {
  const [own, attributes] = splitProps(props, ['label', 'mistake', 'children'])
  return (
    <Labelled name={props.name} label={own.label} mistake={own.mistake}>
      <input
        id={props.name}
        class="pn-input__element"
        classList={{ error: own.mistake !== undefined }}
        aria-invalid={own.mistake !== undefined}
        aria-describedby={`${props.name}-error`}
        autocapitalize="none"
        autocorrect="off"
        spellcheck={false}
        {...attributes}
      />
      {own.children}
    </Labelled>
  )
}

/** What is typed can be shown, to find the mistake in it. */
export const PasswordField = (props: Props) => {
  const shown = new ReactiveVar(false)
  return (
    <Field {...props} type={shown.get() ? 'text' : 'password'}>
      <button
        type="button"
        class="show-password pn-tool pn-tool--small"
        aria-label={t('Show_password')}
        aria-pressed={shown.get()}
        onClick={() => shown.set(!shown.get())}
      >
        <Icon name={shown.get() ? 'eye-off' : 'eye'} />
      </button>
    </Field>
  )
}

/** It says so while what it has sent is under way, and sends nothing else. */
export const SubmitButton = (props: { class: string; text: string; busy: boolean; disabled?: boolean }) => (
  <button
    type="submit"
    class={`${props.class} pn-button pn-button--primary`}
    disabled={props.disabled}
    aria-disabled={props.busy}
  >
    {props.busy ? `${t('Please_wait')}...` : props.text}
  </button>
)
