import { onCleanup } from 'solid-js'
import { whenDrawn } from '../../platform/templates'
import { focusedElement } from './keptKeys'

const focusable = 'a[href], button, input, select, textarea, iframe, [tabindex], [contenteditable]'

/** The elements that Tab reaches within an element. Of a radio group, that is the checked button. */
export const tabStops = (element: HTMLElement) =>
  [...element.querySelectorAll<HTMLElement>(focusable)].filter((stop) => {
    const group = stop instanceof HTMLInputElement && stop.type === 'radio' && !stop.checked && CSS.escape(stop.name)
    const passed = group && element.querySelector(`input[name="${group}"]:checked`)
    return stop.tabIndex >= 0 && !stop.matches(':disabled') && !passed && stop.getClientRects().length > 0
  })

/** Traps the focus: Tab wraps between the first and last stops within the element. */
export const stayWithin = (element: HTMLElement, event: KeyboardEvent) => {
  const stops = tabStops(element)
  const focused = document.activeElement!
  const direction = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING
  // The focus may rest on something that is no stop itself.
  if (element.contains(focused) && stops.some((stop) => focused.compareDocumentPosition(stop) & direction)) return
  event.preventDefault()
  stops.at(event.shiftKey ? -1 : 0)?.focus()
}

/** For overlays: `take` focuses the overlay once it is drawn, and the previous focus is restored when it closes. */
export const borrowFocus = (element: () => HTMLElement | undefined, take: () => void) => {
  let before: Element | null = null
  whenDrawn(() => {
    before = focusedElement()
    take()
  })
  onCleanup(() => {
    const overlay = element()
    const giveBack = () => {
      const focused = document.activeElement
      const free = focused === document.body || overlay?.contains(focused)
      if (free && before instanceof HTMLElement) before.focus({ preventScroll: true })
    }
    giveBack()
    // What the overlay has covered can't take the focus until the overlay is gone.
    queueMicrotask(giveBack)
  })
}

const arrows = { column: ['ArrowUp', 'ArrowDown'], row: ['ArrowLeft', 'ArrowRight'] }

/** Moves the focus among items with the arrow keys, Home and End, wrapping around. */
export const step = (event: KeyboardEvent, items: HTMLElement[], along: keyof typeof arrows = 'column') => {
  if (items.length === 0) return
  const turned = along === 'row' && getComputedStyle(items[0]).direction === 'rtl'
  const [back, forth] = turned ? arrows[along].toReversed() : arrows[along]
  const at = items.indexOf(document.activeElement as HTMLElement)
  const places: Record<string, number> = { [back]: Math.max(at, 0) - 1, [forth]: at + 1, Home: 0, End: -1 }
  if (!(event.key in places)) return
  event.preventDefault()
  items.at(places[event.key] % items.length)!.focus()
}
