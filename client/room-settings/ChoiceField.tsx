import { createUniqueId, type JSX } from 'solid-js'
import { template } from '../platform/templates'
import type { Binding } from '../shell/forms/Field'
import { RadioGroup } from '../shell/forms/RadioGroup'
import type { Option } from '../shell/forms/Select'
import { Icon } from '../shell/look/Icon'
import { popover } from '../shell/overlays/popover'
import './choiceField.css'

interface Props<Value> extends Binding<Value> {
  label: string
  /** What the current value means, which may be more than its option says. */
  text: string
  options: Option<NoInfer<Value>>[]
  disabled?: boolean
  /** Stands before the value, so that the values of several rows end in one line. */
  children?: JSX.Element
}

const Choices = template('pushNotificationsPopover', {
  view: (_, data: Props<unknown>) => (
    <RadioGroup label={data.label} options={data.options} value={data.value} onChange={data.onChange} />
  ),
})

/** A row that names a value. A click on it opens the choices. */
export const ChoiceField = <Value,>(props: Props<Value>) => {
  const id = createUniqueId()
  const open = ({ currentTarget }: { currentTarget: HTMLElement }) =>
    popover.open({
      template: Choices.templateName,
      popoverClass: 'notifications-preferences',
      data: props,
      currentTarget,
      offsetVertical: currentTarget.offsetHeight + 10,
    })
  return (
    <div class="choice-field">
      <label for={id}>{props.label}:</label>
      {props.children}
      <button
        id={id}
        type="button"
        class="choice-field__value"
        aria-label={`${props.label}: ${props.text}`}
        aria-haspopup="dialog"
        disabled={props.disabled}
        onClick={open}
      >
        {props.text}
        <Icon name="arrow-down" />
      </button>
    </div>
  )
}
