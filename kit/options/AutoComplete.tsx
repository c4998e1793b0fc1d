/*
 * Lets the user pick several values by typing. The text goes out through `setFilter`, the caller
 * answers with other `options`, and `useCursor` ties the keys and the focus to the list of them. A
 * click on a chip, a click on a suggestion and the Enter key all end in `toggle`, which tells the
 * caller and then keeps the new values.
 */
import { type Component, createEffect, createMemo, createSignal, on } from 'solid-js'
import { Box } from '../box/Box'
import { Icon } from '../display/Icon'
import { InputBox } from '../forms/InputBox'
import { Margins } from '../layout/Margins'
import { PositionAnimated } from '../layout/Position'
import { ChipRow, toggled } from './ChipRow'
import { OptionAvatar } from './Option'
import { Options } from './Options'
import { type OptionEntry, useCursor } from './useCursor'

interface Suggestion<Value> {
  value: Value
  label: string
}

interface AutoCompleteProps<Value> {
  /** The caller filters them. */
  options?: readonly Suggestion<Value>[]
  /**
   * While given, it wins over the values kept here, so the caller has to pass on what `onChange`
   * brings.
   */
  value?: readonly Value[]
  filter?: string
  setFilter?: (text: string) => void
  /** Gets the chosen values, at the start and after every change. */
  onChange?: (values: readonly Value[]) => void
  /**
   * Where this or `getLabel` returns null or undefined, the option's own field is used.
   */
  getValue?: (option: Suggestion<Value>) => Value
  getLabel?: (option: Suggestion<Value>) => string
  renderEmpty?: Component
  placeholder?: string
}

/** A text box with chips. Enter or a click on a suggestion adds it, or takes it away again. */
export const AutoComplete = <Value,>(props: AutoCompleteProps<Value>) => {
  const [container, setContainer] = createSignal<HTMLElement>()
  let input!: HTMLInputElement
  // Takes the first `value` as its start, then follows only the user's choices.
  const [kept, setKept] = createSignal(props.value ?? [])
  const current = () => props.value ?? kept()
  const entries = createMemo(() =>
    (props.options ?? []).map(
      (option): OptionEntry<Value> => [
        props.getValue?.(option) ?? option.value,
        props.getLabel?.(option) ?? option.label,
      ],
    ),
  )

  // The values last given to `onChange`, joined to a text. It is set before the call, because a
  // caller that changes `value` in there runs the effect below at once.
  let reported: string | undefined
  const report = (values: readonly Value[]) => {
    reported = values.join()
    props.onChange?.(values)
  }
  // Reports what didn't come through `toggle`: the values at the start and a `value` changed by
  // the caller. At the start `reported` is undefined, which equals no text, so even an empty list
  // is reported.
  createEffect(on(current, (values) => values.join() !== reported && report(values)))

  // `report` has to come first. Adding 'b' to 'a' notes 'a,b', so the effect that `setKept` sets
  // off finds the same text and stays silent; the other way round, `onChange` would be called
  // twice.
  const toggle = (value: Value) => {
    const values = toggled(current(), value)
    report(values)
    setKept(values)
  }
  const onSelect = ([value]: OptionEntry<Value>) => toggle(value)
  const [cursor, onKeyDown, , reset, [visibility, hide, show]] = useCursor(0, entries, onSelect)
  // The cursor is a position, and a new filter can put another suggestion there.
  createEffect(on(() => props.filter, reset))

  // The outer box is also the anchor of the list. A click on its free space focuses the input,
  // whose focus handler shows the list.
  return (
    <Box componentClassName="pnx-autocomplete" ref={setContainer} onClick={() => input.focus()}>
      <Margins inline="x4">
        <Box>
          <ChipRow
            values={current()}
            labelOf={(value) => entries().find((entry) => entry[0] === value)?.[1]}
            onRemove={toggle}
            aria-label={props.placeholder}
          >
            <InputBox.Input
              ref={input}
              mod-undecorated
              style={{ order: 1 }}
              placeholder={props.placeholder}
              value={props.filter}
              onChange={(event) => props.setFilter?.(event.currentTarget.value)}
              onFocus={show}
              onBlur={hide}
              onKeyDown={onKeyDown}
            />
          </ChipRow>
        </Box>
        <Box>
          <Box componentClassName="pnx-autocomplete__addon">
            <Icon name="magnifier" size="20" />
          </Box>
        </Box>
      </Margins>
      <PositionAnimated visible={visibility()} anchor={container()}>
        <Options
          aria-label={props.placeholder}
          options={entries()}
          cursor={cursor()}
          onSelect={onSelect}
          renderItem={OptionAvatar}
          renderEmpty={props.renderEmpty}
        />
      </PositionAnimated>
    </Box>
  )
}
