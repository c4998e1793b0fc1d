/*
 * Draws a range input and an output that follows it while the user drags.
 */
import { template } from '../../platform/templates'

interface Range {
  id: string
  min: string | number
  max: string | number
  value: string | number
}

/** A range with its present value beside it. */
export const Slider = template('slider', {
  view: (_, range: Range) => {
    // Filled by the `ref` below while the view is drawn, so it is there before an input event can
    // arrive. The handler writes to this element directly and leaves `range.value` as it was.
    let value!: HTMLOutputElement
    return (
      <div class="range-slider">
        <input
          type="range"
          id={range.id}
          class="range-slider-range tertiary-background-color"
          min={range.min}
          max={range.max}
          value={range.value}
          onInput={(event) => (value.value = event.currentTarget.value)}
        />
        <output ref={value} id={`${range.id}_value`} class="range-slider-value" for={range.id}>
          {range.value}
        </output>
      </div>
    )
  },
})
