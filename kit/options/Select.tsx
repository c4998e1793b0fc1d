/*
 * Draws a single-choice drop-down: the chosen label or the placeholder, a focusable anchor, an
 * arrow and the list. `useDropDown` owns the open state, the filtering and the keys, and asks back
 * through two callbacks whether a value is chosen and what to do with a choice. The chosen value
 * comes from the caller if given, otherwise from a signal here, so a choice travels through
 * `choose` to that signal and to `onChange`.
 */
import { createMemo, createSignal, Show } from 'solid-js'
import { Box } from '../box/Box'
import { useUniqueId } from '../hooks'
import { Flex } from '../layout/Flex'
import { Margins } from '../layout/Margins'
import { type DropDownProps, useDropDown } from './dropDown'

export interface SelectProps<Value> extends DropDownProps<Value> {
  /** Without one the select keeps the user's choice itself. */
  value?: Value | null
  onChange?: (value: Value) => void
}

export const Select = <Value,>(props: SelectProps<Value>) => {
  const [kept, setKept] = createSignal(props.value)
  // Just `undefined` leaves the choice to the select: `null` counts as given, and shows the
  // placeholder unless an entry has that value.
  const current = () => (props.value === undefined ? kept() : props.value)

  const choose = (value: Value) => {
    // The caller may have put another value back since the last choice.
    const changed = value !== kept() || value !== current()
    // The function form keeps Solid from calling a `value` that is itself a function. `changed`
    // has to be worked out before this, or it would find the new value already kept.
    setKept(() => value)
    props.onChange?.(value)
    // Choosing the row that is chosen already still reaches `onChange`, but leaves the list open.
    if (!changed) return
    hide()
    focus()
  }
  const { Root, Anchor, Arrow, List, isOpen, hide, focus, labelOf } = useDropDown(
    props,
    (value) => value === current(),
    choose,
  )

  const label = createMemo(() =>
    labelOf(props.options?.find((entry) => (props.getValue ? props.getValue(entry) : entry[0]) === current())),
  )
  // An open filter needs the room for its text.
  const showsDisplay = () => !!(label() || props.placeholder) && (props.filter === undefined || !isOpen())
  const displayId = useUniqueId()

  return (
    <Root>
      <Flex.Item>
        <Flex.Container>
          <Margins inline="neg-x4">
            <Box componentClassName="pnx-select__wrapper" mod-hidden={showsDisplay()}>
              <Show when={showsDisplay()}>
                <Flex.Item grow={1}>
                  <Margins inline="x4">
                    <Box
                      is="span"
                      componentClassName="pnx-select__placeholder"
                      id={displayId}
                      textStyle="p2"
                      textColor="hint"
                    >
                      <Show when={label()} fallback={props.placeholder}>
                        <Box is="span" textStyle="p1" textColor="default">
                          {label()}
                        </Box>
                      </Show>
                    </Box>
                  </Margins>
                </Flex.Item>
              </Show>
              <Anchor filter={props.filter} aria-describedby={showsDisplay() ? displayId : undefined} />
              <Margins inline="x4">
                <Arrow />
              </Margins>
            </Box>
          </Margins>
        </Flex.Container>
      </Flex.Item>
      <List />
    </Root>
  )
}
