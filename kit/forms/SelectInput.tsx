/*
 * Turns `InputBox` into a select with an arrow and a placeholder, and follows the choice to know
 * whether the placeholder is the one on view.
 */
import { createSignal, Show, splitProps } from 'solid-js'
import { joinClasses } from '../box/classes'
import { callHandler } from '../box/props'
import { Icon } from '../display/Icon'
import { InputBox, type InputBoxProps } from './InputBox'

/** The browser's own drop-down. */
export const SelectInput = (props: Omit<InputBoxProps<HTMLSelectElement>, 'type'>) => {
  const [own, rest] = splitProps(props, ['placeholder', 'addon', 'children'])
  // Stands in for `value` when the caller passes none, beginning with the default.
  const [picked, setPicked] = createSignal(props.defaultValue)
  const hasPlaceholder = () => !!own.placeholder && !props.multiple

  return (
    <InputBox<HTMLSelectElement>
      placeholderVisible={hasPlaceholder() && !(props.value ?? picked())}
      {...rest}
      className={joinClasses('pnx-select-input', props.className)}
      addon={props.multiple ? own.addon : <Icon name="arrow-down" size="20" />}
      type="select"
      onChange={(event) => {
        // This handler replaces the one in `rest`, so it has to call the caller's as well.
        setPicked(event.currentTarget.value)
        callHandler(props.onChange, event)
      }}
    >
      <Show when={hasPlaceholder()}>
        <InputBox.Placeholder value="">{own.placeholder}</InputBox.Placeholder>
      </Show>
      {own.children}
    </InputBox>
  )
}

SelectInput.Option = InputBox.Option
