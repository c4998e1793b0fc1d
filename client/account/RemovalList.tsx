import { Key } from '@solid-primitives/keyed'
import { t } from '../foundation/language/texts'
import { Field } from '../shell/forms/Field'
import type { Option } from '../shell/forms/Select'
import './removalList.css'

interface Props {
  label: string
  options: Option<string>[]
  busy?: boolean
  /** Gets the first selected value, or the empty text. */
  onRemove: (value: string) => void
}

/** A list box with a button that removes what is selected. */
export const RemovalList = (props: Props) => {
  let list!: HTMLSelectElement
  return (
    <Field of={props}>
      {(control) => (
        <div class="removal-list">
          <select ref={list} multiple class="pn-input__element" {...control}>
            <Key each={props.options} by="value">
              {(option) => <option value={option().value}>{option().label}</option>}
            </Key>
          </select>
          <button type="button" class="pn-button" aria-disabled={props.busy} onClick={() => props.onRemove(list.value)}>
            {t('Remove')}
          </button>
        </div>
      )}
    </Field>
  )
}
