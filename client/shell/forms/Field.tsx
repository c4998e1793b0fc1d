import { createUniqueId, type JSX, Show } from 'solid-js'
import { Markup } from '../../platform/markup'

/** Plain text, or markup if wrapped in `{ html }`. */
export type ErrorText = string | { html: string }

/** What ties a control to a value. `form.field(name)` returns one; without a form, pass `value` and `onChange`. */
export interface Binding<Value> {
  name: string
  value: Value
  /** `isText` for one that somebody has written, and can read where it stands: a form keeps it if it is left. */
  onChange: (value: Value, isText?: boolean) => void
  error?: ErrorText
  changed?: boolean
}

/** What every control takes. */
export interface FieldProps<Value> extends Partial<Omit<Binding<Value>, 'value'>> {
  value?: Value
  id?: string
  /** A control without one needs an `aria-label`. */
  label?: string
  description?: JSX.Element
  disabled?: boolean
  small?: boolean
}

/** The same names, to separate them from the attributes that a control passes on to its element. */
export const fieldProps = ['value', 'onChange', 'error', 'changed', 'id', 'label', 'description', 'small'] as const

type Described = Omit<FieldProps<unknown>, 'onChange'>

/** The attributes that tie a control's element to its label and notes. */
export const controlAttributes = (props: Described) => {
  const id = props.id ?? createUniqueId()
  return {
    id,
    'aria-describedby': `${id}-notes`,
    get 'aria-invalid'() {
      return Boolean(props.error)
    },
  }
}

export const fieldClasses = (props: Described) => ({
  'pn-input--small': props.small,
  'pn-input--changed': props.changed,
})

/** The error and the description under a control. */
export const Notes = (props: { id: string; of: Described }) => (
  <div id={`${props.id}-notes`} class="pn-input__notes">
    <Show when={props.of.error} keyed>
      {(error) =>
        typeof error === 'string' ? (
          <div class="pn-input__error" role="alert">
            {error}
          </div>
        ) : (
          <Markup class="pn-input__error" role="alert" html={error.html} />
        )
      }
    </Show>
    <Show when={props.of.description} keyed>
      {(description) => <div class="pn-input__description">{description}</div>}
    </Show>
  </div>
)

/** The frame of a control: its label above, its notes below. The child puts the given attributes on its element. */
export const Field = (props: {
  of: Described
  children: (attributes: ReturnType<typeof controlAttributes>) => JSX.Element
}) => {
  const attributes = controlAttributes(props.of)
  return (
    <div class="pn-input" classList={fieldClasses(props.of)}>
      <Show when={props.of.label}>
        <label class="pn-input__label" for={attributes.id}>
          {props.of.label}
        </label>
      </Show>
      <div class="pn-input__wrapper">{props.children(attributes)}</div>
      <Notes id={attributes.id} of={props.of} />
    </div>
  )
}
