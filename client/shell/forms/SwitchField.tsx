import { controlAttributes, type FieldProps, fieldClasses, Notes } from './Field'
import './switchField.css'
import { Toggle } from './Toggle'

/** On or off, with the label after the switch, like a checkbox. */
export const SwitchField = (props: FieldProps<boolean>) => {
  const control = controlAttributes(props)
  return (
    <div class="pn-input pn-switch-field" classList={fieldClasses(props)}>
      <Toggle name={props.name} value={props.value} disabled={props.disabled} onChange={props.onChange} {...control} />
      <label class="pn-input__label" for={control.id}>
        {props.label}
      </label>
      <Notes id={control.id} of={props} />
    </div>
  )
}

interface Side {
  label: string
  description?: string
}

/** A switch between two named states, such as "Public" and "Private". The name of the switch is its `on` side. */
export const DoubleSwitch = (props: Omit<FieldProps<boolean>, 'label'> & { off: Side; on: Side }) => {
  const control = controlAttributes(props)
  return (
    <div class="pn-input pn-double-switch" classList={fieldClasses(props)}>
      <div class="pn-double-switch__side" classList={{ 'pn-double-switch__side--chosen': !props.value }}>
        <span class="pn-input__label">{props.off.label}</span>
        <span class="pn-input__description">{props.off.description}</span>
      </div>
      <Toggle name={props.name} value={props.value} disabled={props.disabled} onChange={props.onChange} {...control} />
      <div class="pn-double-switch__side" classList={{ 'pn-double-switch__side--chosen': props.value }}>
        <label for={control.id}>{props.on.label}</label>
        <span class="pn-input__description">{props.on.description}</span>
      </div>
      <Notes id={control.id} of={props} />
    </div>
  )
}
