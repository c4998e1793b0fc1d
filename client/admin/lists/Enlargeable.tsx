import type { JSX } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'

/** A preview that a click makes `bigger`, and the next one small again. */
export const Enlargeable = (props: { class: string; children: JSX.Element }) => {
  const bigger = new ReactiveVar(false)
  return (
    <button
      type="button"
      class={`${props.class} ${bigger.get() ? 'bigger' : ''}`}
      aria-label={t('Enlarge')}
      aria-pressed={bigger.get()}
      onClick={() => bigger.set(!bigger.get())}
    >
      {props.children}
    </button>
  )
}
