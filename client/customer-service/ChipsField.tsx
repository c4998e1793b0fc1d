import { For, Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { isComposing } from '../platform/composing'
import type { Binding } from '../shell/forms/Field'
import { type Option, Select } from '../shell/forms/Select'
import { TextField } from '../shell/forms/TextField'
import { Icon } from '../shell/look/Icon'
import { Tag } from '../shell/widgets/Tag'
import './chipsField.css'

interface Props extends Binding<string[]> {
  /** What is typed or selected, but not added yet. A form that is saved takes it along: see `withEntry`. */
  entry: Binding<string>
  label: string
  placeholder: string
  /** What may be added. Without them any text may be. */
  options?: Option<string>[]
  /** Shows the chips alone. */
  readOnly?: boolean
  chips: (Option<string> & { removable: boolean })[]
}

export const withEntry = (values: string[], entry: string) =>
  entry && !values.includes(entry) ? [...values, entry] : values

/** A list that is shown as chips, with a select or a text field to add to it. */
export const ChipsField = (props: Props) => {
  const add = () => {
    if (props.value.includes(props.entry.value)) return
    props.onChange(withEntry(props.value, props.entry.value))
    props.entry.onChange('')
  }
  const addOnEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || isComposing(event)) return
    event.preventDefault()
    add()
  }
  const remove = (value: string) => props.onChange(props.value.filter((other) => other !== value))
  const control = () => ({
    name: props.name,
    label: props.label,
    placeholder: props.placeholder,
    value: props.entry.value,
    onChange: props.entry.onChange,
  })

  return (
    <div class="livechat-chips-field">
      <Show when={!props.readOnly} fallback={<p class="pn-input__label">{props.label}</p>}>
        <div class="pn-field-row">
          <Show when={props.options} fallback={<TextField {...control()} autocomplete="off" onKeyDown={addOnEnter} />}>
            {(options) => <Select {...control()} options={options()} />}
          </Show>
          <button type="button" class="pn-button" aria-label={t('Add')} onClick={add}>
            <Icon name="plus" />
          </button>
        </div>
      </Show>
      <div class="pn-chips">
        <For each={props.chips}>
          {(chip) => (
            <Tag
              text={chip.label}
              title={chip.label}
              onRemove={chip.removable ? () => remove(chip.value) : undefined}
            />
          )}
        </For>
      </div>
    </div>
  )
}
