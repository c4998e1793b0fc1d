/*
 * Adapts a list of titled options to the `Select` field, and works out which of them it shows as
 * chosen.
 */
import { template } from '../../platform/templates'
import { Select } from '../forms/Select'

export interface SelectOption {
  value: string
  title: string
  selected?: boolean
}

interface Choice {
  name?: string
  title?: string
  placeholder?: string
  options?: SelectOption[]
}

/** A small list to choose from, with its caption. */
export const SelectDropdown = template('selectDropdown', {
  // The first option marked `selected` wins. Without one, a placeholder leaves the value
  // undefined, and with no placeholder the first option is taken. Missing options count as an
  // empty list.
  view: (_, data: Choice) => (
    <Select
      small
      name={data.name}
      label={data.title}
      placeholder={data.placeholder}
      options={data.options?.map(({ value, title }) => ({ value, label: title })) ?? []}
      value={
        data.options?.find(({ selected }) => selected)?.value ??
        (data.placeholder ? undefined : data.options?.[0]?.value)
      }
    />
  ),
})
