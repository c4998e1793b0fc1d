import { type JSX, splitProps } from 'solid-js'
import './toggle.css'

interface Props extends Omit<JSX.InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange'> {
  value?: boolean
  onChange?: (on: boolean) => void
}

/** A bare switch, for a menu or a table row that gives it its name. Forms use `SwitchField`. */
export const Toggle = (props: Props) => {
  const [own, attributes] = splitProps(props, ['value', 'onChange'])
  return (
    <input
      type="checkbox"
      role="switch"
      class="pn-switch"
      checked={own.value}
      aria-checked={Boolean(own.value)}
      onChange={(event) => own.onChange?.(event.currentTarget.checked)}
      {...attributes}
    />
  )
}
