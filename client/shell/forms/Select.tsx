/*
 * Wraps the browser's own select element, which knows only strings, and turns its choice back into
 * the typed value of the option. While the value matches no option, a hidden entry holding the
 * placeholder is selected.
 */
import { Index, type JSX, Show, splitProps } from 'solid-js'
import { Field, type FieldProps, fieldProps } from './Field'

export interface Option<Value> {
  /**
   * Must differ from the others as text too: with both 1 and "1" in a list, choosing either would
   * report the first.
   */
  value: Value
  label: string
  disabled?: boolean
}

type Attributes = Omit<JSX.SelectHTMLAttributes<HTMLSelectElement>, 'value' | 'onChange' | 'class'>

interface Props<Value> extends FieldProps<Value>, Attributes {
  options: readonly Option<NoInfer<Value>>[]
  /** Shown while the value is none of the options. */
  placeholder?: string
}

/** One choice of a list. Values keep their type: a number comes back as a number. */
export const Select = <Value extends string | number | boolean | undefined>(props: Props<Value>) => {
  // `name` and `disabled` aren't among `fieldProps`, so they stay in `attributes` and reach the
  // element.
  const [, attributes] = splitProps(props, [...fieldProps, 'options', 'placeholder'])
  // With the options 1 and 2, picking the second gives the text "2", which matches `String(2)`, so
  // the number 2 is reported.
  const choose = (text: string) => props.onChange?.(props.options.find(({ value }) => String(value) === text)!.value)
  return (
    <Field of={props}>
      {(control) => (
        <select
          class="pn-input__element"
          onChange={(event) => choose(event.currentTarget.value)}
          {...control}
          {...attributes}
        >
          <Show when={!props.options.some(({ value }) => value === props.value)}>
            <option value="" hidden selected>
              {props.placeholder}
            </option>
          </Show>
          <Index each={props.options}>
            {(option) => (
              <option
                value={String(option().value)}
                selected={option().value === props.value}
                disabled={option().disabled}
              >
                {option().label}
              </option>
            )}
          </Index>
        </select>
      )}
    </Field>
  )
}
