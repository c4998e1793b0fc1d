import { type Accessor, createSignal } from 'solid-js'
import type { Visibility } from '../layout/AnimatedVisibility'

export const ACTIONS = { ESC: 27, KEY_UP: 38, KEY_DOWN: 40, HOME: 36, END: 35, TAB: 9, ENTER: 13 } as const

/** One choice of a list. The third element marks it as chosen. */
export type OptionEntry<Value = unknown> = readonly [value: Value, label: string, chosen?: boolean]

type VisibilityTriple = readonly [visibility: Accessor<Visibility>, hide: () => void, show: () => void]

/** Keeps an event from every other listener, and from the browser. */
export const swallow = (event: Event) => {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** The keyboard cursor of an option list, and whether the list is shown. */
export const useCursor = <Entry extends OptionEntry>(
  initial: number,
  options: Accessor<readonly Entry[]>,
  onEnter: (entry: Entry, visibility: VisibilityTriple) => unknown,
) => {
  const [cursor, setCursor] = createSignal(initial)
  const [visibility, setVisibility] = createSignal<Visibility>('hidden')
  const reset = () => void setCursor(0)
  const hide = () => void setVisibility('hidden')
  const show = () => void setVisibility('visible')
  const triple: VisibilityTriple = [visibility, hide, show]

  const jumpTo = (key: string) => {
    if (!/^\w$/.test(key)) return
    const index = options().findIndex(([, label]) => label?.[0]?.toLowerCase() === key.toLowerCase())
    if (index >= 0) setCursor(index)
  }

  const onKeyDown = (event: KeyboardEvent) => {
    const wasVisible = visibility() === 'visible'
    const entry = options()[cursor()]
    const last = options().length - 1
    const moveTo = (index: number) => {
      event.preventDefault()
      setCursor(index)
    }
    // An open list takes Enter and Escape for itself: a dialog around it must neither submit nor close.
    const take = () => (wasVisible ? swallow(event) : event.preventDefault())

    if (event.keyCode !== ACTIONS.ESC && event.keyCode !== ACTIONS.TAB) show()

    switch (event.keyCode) {
      case ACTIONS.HOME:
        return moveTo(0)
      case ACTIONS.END:
        return moveTo(last)
      case ACTIONS.KEY_UP:
        return moveTo(entry && cursor() > 0 ? cursor() - 1 : last)
      case ACTIONS.KEY_DOWN:
        return moveTo(cursor() < last ? cursor() + 1 : 0)
      case ACTIONS.ENTER:
        take()
        return entry && onEnter(entry, triple)
      case ACTIONS.ESC:
        take()
        reset()
        return hide()
      default:
        return jumpTo(event.key)
    }
  }

  const onKeyUp = (event: KeyboardEvent) => {
    if (event.keyCode === ACTIONS.TAB) show()
  }

  return [cursor, onKeyDown, onKeyUp, reset, triple] as const
}
