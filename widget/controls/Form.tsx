/*
 * Builds a form from a frame with its buttons and labelled fields to put inside. The text of a
 * field lives in a signal that the caller makes with createField and hands in; the field writes
 * each input back to it, so the caller can read the text at once. Form itself gathers no values:
 * it takes the caller's word on whether they are valid, and onSubmit gets none.
 */
import './form.css'
import { createSignal, For, type JSX, Show } from 'solid-js'
import { t } from '../languages/translate'
import type { Department } from '../server/records'
import { state } from '../state/store'
import { Button } from './Button'
import { Icon } from './Icon'

/** The text of one control of a form. */
export const createField = () => {
  const [value, set] = createSignal('')
  return { value, set }
}

const email = '\\S+@\\S+\\.\\S+.*'

export const isEmail = (text: string) => new RegExp(`^${email}$`).test(text)

/** No mistake is shown, but those who hear the form are told. */
const mark = ({ target }: { target: Element }) => {
  if (target.matches('[required]')) target.ariaInvalid = String(target.matches(':invalid'))
}

/**
 * Sorts a copy, since sort would reorder the caller's own array. The comparison goes by character
 * codes, so capitals come before small letters: Zoo stands before apple.
 */
export const sortedByName = (departments: Department[]) =>
  [...departments].sort((one, other) => (one.name < other.name ? -1 : 1))

interface FormProps {
  valid: boolean
  submitText: string
  onInput?: () => void
  onSubmit: () => void
  /** Adds a button that leaves the form. */
  onCancel?: () => void
  children: JSX.Element
}

/** All its controls are off while a request runs. */
export const Form = (props: FormProps) => (
  <form
    noValidate
    onInput={(event) => {
      // Until the control has been left once this is null, so nobody is told of a mistake while
      // first typing. Afterwards even the text "false" counts as true here, and each input renews
      // the mark.
      if (event.target.ariaInvalid) mark(event)
      props.onInput?.()
    }}
    onFocusOut={mark}
    onSubmit={(event) => {
      // Otherwise the browser would send the form itself and load a new page in place of the
      // widget.
      event.preventDefault()
      props.onSubmit()
    }}
  >
    <fieldset class="form" disabled={state.loading}>
      {props.children}
      <div class="button-group">
        <Button submit disabled={!props.valid} loading={state.loading}>
          {props.submitText}
        </Button>
        <Show when={props.onCancel}>
          <Button look="nude" onClick={props.onCancel}>
            {t('Cancel')}
          </Button>
        </Show>
      </div>
    </fieldset>
  </form>
)

const FormField = (props: { label: string; required?: boolean; children: JSX.Element }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the control is the child
  <label class="form-field">
    <span class="form-field__label">
      {props.label}
      <Show when={props.required}>
        <span aria-hidden="true"> *</span>
      </Show>
    </span>
    {props.children}
  </label>
)

interface FieldProps {
  field: ReturnType<typeof createField>
}

const TextField = (props: FieldProps & { name: 'name' | 'email'; label: string; placeholder: string }) => (
  <FormField label={props.label} required>
    <input
      type="text"
      name={props.name}
      autocomplete={props.name}
      inputMode={props.name === 'email' ? 'email' : 'text'}
      required
      pattern={props.name === 'email' ? email : undefined}
      placeholder={props.placeholder}
      value={props.field.value()}
      onInput={(event) => props.field.set(event.currentTarget.value)}
    />
  </FormField>
)

export const NameField = (props: FieldProps) => (
  <TextField field={props.field} name="name" label={t('Name')} placeholder={t('Insert your name here...')} />
)

export const EmailField = (props: FieldProps) => (
  <TextField field={props.field} name="email" label={t('Email')} placeholder={t('Insert your email here...')} />
)

export const MessageField = (props: FieldProps) => (
  <FormField label={t('Message')} required>
    <textarea
      name="message"
      rows={4}
      required
      placeholder={t('Write your message...')}
      value={props.field.value()}
      onInput={(event) => props.field.set(event.currentTarget.value)}
    />
  </FormField>
)

/**
 * An empty field selects the hidden first option, which serves as the placeholder and can't be
 * chosen again. The field holds the department's _id, not its name.
 */
export const DepartmentField = (
  props: FieldProps & { departments: Department[]; label?: string; placeholder?: string },
) => (
  <FormField label={props.label ?? t('I need help with...')}>
    <select
      name="department"
      classList={{ unchosen: !props.field.value() }}
      onInput={(event) => props.field.set(event.currentTarget.value)}
    >
      <option value="" disabled hidden selected={!props.field.value()}>
        {props.placeholder ?? t('Choose an option...')}
      </option>
      <For each={props.departments}>
        {({ _id, name }) => (
          <option value={_id} selected={_id === props.field.value()}>
            {name}
          </option>
        )}
      </For>
    </select>
    <Icon name="arrowDown" />
  </FormField>
)
