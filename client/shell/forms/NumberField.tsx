import { splitProps } from 'solid-js'
import { autorun } from '../../platform/reactivity'
import { Field, type FieldProps, fieldProps } from './Field'
import type { InputAttributes } from './TextField'

const numberIn = ({ valueAsNumber }: HTMLInputElement) => (Number.isNaN(valueAsNumber) ? undefined : valueAsNumber)

/** A number, or undefined while the field holds none. `min` and `max` bind only the arrows: check them in `validate`. */
export const NumberField = (props: FieldProps<number | undefined> & InputAttributes) => {
  const [, attributes] = splitProps(props, fieldProps)
  // Writing back what was just typed would erase partial input, such as "-" or "1.0".
  const follow = (input: HTMLInputElement) =>
    autorun(() => {
      if (props.value !== numberIn(input)) input.value = String(props.value ?? '')
    })
  return (
    <Field of={props}>
      {(control) => (
        <input
          ref={follow}
          type="number"
          class="pn-input__element"
          onInput={(event) => props.onChange?.(numberIn(event.currentTarget))}
          {...control}
          {...attributes}
        />
      )}
    </Field>
  )
}
