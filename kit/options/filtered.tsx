/*
 * Adds a typed filter to the two selects. The text lives in a signal here; the input that edits it
 * is handed down as the anchor and the text itself as `filter`, so typing narrows the list.
 * Nothing but the input's change handler sets the text, so a choice doesn't clear it.
 */
import { createSignal, splitProps } from 'solid-js'
import type { ControlProps } from '../forms/Control'
import { InputBox } from '../forms/InputBox'
import { Flex } from '../layout/Flex'
import { Margins } from '../layout/Margins'
import type { AnchorProps } from './dropDown'
import { MultiSelect, type MultiSelectProps } from './MultiSelect'
import { Select, type SelectProps } from './Select'

/** Returns a filter text, and the anchor in which it is typed. */
const useFilter = (props: { placeholder?: string }) => {
  const [filter, setFilter] = createSignal('')
  const FilterInput = (anchor: AnchorProps) => {
    // What is left carries the ref, the ARIA attributes and the handlers that make the input a
    // combobox.
    const [, rest] = splitProps(anchor, ['filter', 'children'])
    return (
      <Flex.Item grow={1}>
        <InputBox.Input
          {...(rest as ControlProps)}
          autoComplete="off"
          placeholder={props.placeholder}
          value={filter()}
          onChange={(event) => setFilter(event.currentTarget.value)}
        />
      </Flex.Item>
    )
  }
  return [filter, FilterInput] as const
}

export const SelectFiltered = <Value,>(props: SelectProps<Value>) => {
  const [own, rest] = splitProps(props, ['placeholder'])
  const [filter, FilterInput] = useFilter(own)
  const Anchor = (anchor: AnchorProps) => (
    <Margins inline="x4">
      <FilterInput {...anchor} className="pnx-select__focus" />
    </Margins>
  )
  // The label stands in for the placeholder, which went to the input; an `aria-label` in `rest`
  // replaces it. `filter` and `anchor` come last, so a caller can't override them.
  return <Select<Value> aria-label={own.placeholder} {...rest} filter={filter()} anchor={Anchor} />
}

export const MultiSelectFiltered = <Value,>(props: MultiSelectProps<Value>) => {
  const [own, rest] = splitProps(props, ['placeholder'])
  const [filter, FilterInput] = useFilter(own)
  return <MultiSelect<Value> aria-label={own.placeholder} {...rest} filter={filter()} anchor={FilterInput} />
}
