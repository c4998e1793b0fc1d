import { Field, type FieldProps } from './Field'
import './slider.css'

/** A range with its current value beside it. */
export const Slider = (props: FieldProps<number> & { min: number; max: number; step?: number }) => (
  <Field of={props}>
    {(control) => (
      <div class="range-slider">
        <input
          type="range"
          class="range-slider-range"
          name={props.name}
          min={props.min}
          max={props.max}
          step={props.step}
          value={props.value}
          disabled={props.disabled}
          onInput={(event) => props.onChange?.(event.currentTarget.valueAsNumber)}
          {...control}
        />
        <output id={`${control.id}_value`} class="range-slider-value" for={control.id}>
          {props.value}
        </output>
      </div>
    )}
  </Field>
)
