import { For, Show } from 'solid-js'
import { template } from '../../platform/templates'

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
  view: (_, data: Choice) => (
    <label class="pn-input pn-input--small">
      <span class="pn-input__label">{data.title}</span>
      <select class="pn-input__element" name={data.name}>
        <Show when={data.placeholder}>
          <option value="" hidden selected>
            {data.placeholder}
          </option>
        </Show>
        <For each={data.options}>
          {(option) => (
            <option value={option.value} selected={option.selected}>
              {option.title}
            </option>
          )}
        </For>
      </select>
    </label>
  ),
})
