/*
 * Fades content by moving a state of its own towards the wanted visibility, one step at a time:
 * hidden, unhiding, visible, hiding and back to hidden. The first effect makes each step and times
 * the two fades; the state then decides the class handed down and whether the content is drawn at
 * all.
 */
import { createEffect, createMemo, createSignal, on, onCleanup, type ParentProps, Show } from 'solid-js'
import { joinClasses } from '../box/classes'
import { type HandedDown, handDown } from '../box/handDown'

export type Visibility = 'hidden' | 'unhiding' | 'visible' | 'hiding'

const transitionTime = 100

interface AnimatedVisibilityProps extends ParentProps {
  visibility?: Visibility
  /** Gets the element of the next `Box`. */
  onVisible?: (element: HTMLElement | undefined) => void
}

/** Fades the next `Box` in and out. Hidden content is not in the page. */
export const AnimatedVisibility = (props: AnimatedVisibilityProps) => {
  const wanted = createMemo(() => props.visibility ?? 'hidden')
  // Starts at the wanted state, so content that is visible from the beginning skips 'unhiding'.
  const [state, setState] = createSignal(wanted())
  let element: HTMLElement | undefined

  createEffect(() => {
    const [from, to] = [state(), wanted()]
    if (from === to) return
    // A fade ends in its own direction even if `wanted` has turned meanwhile, but the turn
    // restarts its timer: turned at 50 ms, it lasts 150 ms in all.
    if (from === 'hiding' || from === 'unhiding') {
      const timer = setTimeout(() => setState(from === 'hiding' ? 'hidden' : 'visible'), transitionTime)
      onCleanup(() => clearTimeout(timer))
    } else if (to === 'visible') setState('unhiding')
    else if (to === 'hidden') setState('hiding')
  })

  // `on` tracks only the state, so signals read inside `onVisible` don't call it again.
  createEffect(on(state, (state) => state === 'visible' && props.onVisible?.(element)))

  const animated = (above: HandedDown): HandedDown => ({
    ...above,
    className: joinClasses('pnx-box--animated', above.className, `pnx-box--${state()}`),
    ref: (next) => {
      element = next
      above.ref?.(next)
    },
  })

  return <Show when={state() !== 'hidden'}>{handDown(animated, () => props.children)}</Show>
}

AnimatedVisibility.HIDDEN = 'hidden' as const
AnimatedVisibility.VISIBLE = 'visible' as const
AnimatedVisibility.HIDING = 'hiding' as const
AnimatedVisibility.UNHIDING = 'unhiding' as const
