/*
 * Draws a text area in the common frame and reports each input as written text, so that a form can
 * keep it.
 */
import { type JSX, splitProps } from 'solid-js'
import { Field, type FieldProps, fieldProps } from './Field'

type Attributes = Omit<JSX.TextareaHTMLAttributes<HTMLTextAreaElement>, 'value' | 'onChange' | 'onInput'>

export const TextArea = (props: FieldProps<string> & Attributes) => {
  // `class` is taken out because, spread last, it would replace the element's own class.
  const [, attributes] = splitProps(props, [...fieldProps, 'class'])
  return (
    <Field of={props}>
      {(control) => (
        <textarea
          class={`pn-input__element ${props.class ?? ''}`}
          value={props.value ?? ''}
          onInput={(event) => props.onChange?.(event.currentTarget.value, true)}
          {...control}
          {...attributes}
        />
      )}
    </Field>
  )
}
