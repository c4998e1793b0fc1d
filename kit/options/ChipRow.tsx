import { createMemo, For, type ParentProps, Show } from 'solid-js'
import { Chip } from '../surfaces/Chip'
import { swallow } from './useCursor'

/** Returns the values without this one, or with it at the end. */
export const toggled = <Value,>(values: readonly Value[], value: Value) =>
  values.includes(value) ? values.filter((other) => other !== value) : [...values, value]

interface ChipRowProps<Value> extends ParentProps {
  values: readonly Value[]
  labelOf: (value: Value) => string | undefined
  onRemove: (value: Value) => void
  disabled?: boolean
  tabIndex?: number
  'aria-label'?: string
  'aria-labelledby'?: string
}

/** The chosen values as chips, in one wrapping row with the field's focusable element, which is the content. */
export const ChipRow = <Value,>(props: ChipRowProps<Value>) => (
  <Chip.Wrapper>
    {props.children}
    <Show when={props.values.length > 0}>
      {/* A listbox may hold only options, so the row itself can't be it. */}
      <div
        style={{ display: 'contents' }}
        role="listbox"
        aria-label={props['aria-label']}
        aria-labelledby={props['aria-labelledby']}
      >
        <For each={props.values}>
          {(value) => {
            // Kept when the value is no longer among the options, as after a new search.
            const label = createMemo<string | undefined>((known) => props.labelOf(value) ?? known)
            return (
              <Chip
                role="option"
                tabIndex={props.tabIndex}
                disabled={props.disabled}
                onClick={(event) => {
                  swallow(event)
                  props.onRemove(value)
                }}
              >
                {label()}
              </Chip>
            )
          }}
        </For>
      </div>
    </Show>
  </Chip.Wrapper>
)
