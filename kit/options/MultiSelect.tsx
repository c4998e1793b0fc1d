/*
 * A select for several values, shown as chips beside the anchor and as check boxes in the list.
 * `useDropDown` supplies the parts and gets two functions from here: one tells whether a value is
 * chosen, the other changes that. Chips and list rows share this `toggle`, so both ways of
 * removing a value act alike.
 */
import { createSignal, splitProps } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxPropsWith } from '../box/props'
import { Flex } from '../layout/Flex'
import { Margins } from '../layout/Margins'
import { ChipRow, toggled } from './ChipRow'
import { type DropDownProps, useDropDown } from './dropDown'
import { CheckOption } from './Option'

export type MultiSelectProps<Value> = BoxPropsWith<
  DropDownProps<Value> & {
    /** Without one the select keeps the user's choices itself. */
    value?: readonly Value[]
    /**
     * Gets the whole new list, not just the value that changed.
     */
    onChange?: (values: Value[]) => void
  }
>

export const MultiSelect = <Value,>(props: MultiSelectProps<Value>) => {
  // Props named here stay off the root element, and the others are passed to it, so a new prop of
  // the select has to be added to this list. `splitProps` keeps them reactive, where destructuring
  // would read them once.
  const [own, rest] = splitProps(props, [
    'value',
    'onChange',
    'options',
    'placeholder',
    'error',
    'disabled',
    'filter',
    'getValue',
    'getLabel',
    'anchor',
    'renderOptions',
    'aria-label',
    'aria-labelledby',
  ])
  const [kept, setKept] = createSignal(own.value ?? [])
  const current = () => own.value ?? kept()

  // The new list is worked out before `setKept` changes what `current` returns. From 'a', 'b',
  // toggling 'a' leaves 'b', and toggling 'c' gives 'a', 'b', 'c'. While `value` is given, the
  // chips change only once the caller passes a new one.
  const toggle = (value: Value) => {
    const values = toggled(current(), value)
    setKept(values)
    own.onChange?.(values)
  }
  const { Root, Anchor, Arrow, List, labelOf } = useDropDown<Value>(own, (value) => current().includes(value), toggle)

  // The anchor comes before the chips in the markup, and its `order` of 1 moves it behind them on
  // screen. The chips have a `tabIndex` of -1, so Tab passes them by.
  return (
    <Root {...rest}>
      <Flex.Item grow={1}>
        <Margins inline="x4">
          <Flex.Container>
            <Box>
              <Margins all="neg-x8">
                <ChipRow
                  values={current()}
                  labelOf={(value) => labelOf(own.options?.find((entry) => entry[0] === value))}
                  onRemove={toggle}
                  disabled={own.disabled}
                  tabIndex={-1}
                  aria-label={own['aria-label'] ?? own.placeholder}
                  aria-labelledby={own['aria-labelledby']}
                >
                  <Anchor style={{ order: 1 }}>{own.value ? undefined : own.placeholder}</Anchor>
                </ChipRow>
              </Margins>
            </Box>
          </Flex.Container>
        </Margins>
      </Flex.Item>
      <Flex.Item grow={0} shrink={0}>
        <Margins inline="x4">
          <Arrow />
        </Margins>
      </Flex.Item>
      <List multiple renderItem={CheckOption} />
    </Root>
  )
}
