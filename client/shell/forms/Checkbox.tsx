/*
 * Draws a labelled checkbox with its notes and reports each change as a boolean through
 * `onChange`.
 */
import { Icon } from '../look/Icon'
import { controlAttributes, type FieldProps, fieldClasses, Notes } from './Field'

export const Checkbox = (props: FieldProps<boolean> & { 'aria-label'?: string }) => {
  // Spread last on the input, so its attributes win over those written there. Its `id` also goes
  // to `Notes`, so both must come from this one call.
  const control = controlAttributes(props)
  return (
    <div class="pn-input" classList={fieldClasses(props)}>
      <label class="pn-checkbox">
        <input
          type="checkbox"
          class="pn-checkbox__input"
          name={props.name}
          aria-label={props['aria-label']}
          checked={props.value}
          disabled={props.disabled}
          onChange={(event) => props.onChange?.(event.currentTarget.checked)}
          {...control}
        />
        <Icon name="check" class="pn-checkbox__icon" />
        <span class="pn-input__label">{props.label}</span>
      </label>
      <Notes id={control.id} of={props} />
    </div>
  )
}
