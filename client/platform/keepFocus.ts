const canHoldFocus = (element: Element) =>
  (element.checkVisibility?.() ?? element.getClientRects().length > 0) &&
  getComputedStyle(element).visibility === 'visible' &&
  !element.matches(':disabled, [inert], [inert] *')

/** Focuses an element that is no control, without making it a tab stop. Returns whether it took the focus. */
const lendFocusTo = (element: HTMLElement) => {
  const isPlain = element.tabIndex < 0 && !element.hasAttribute('tabindex')
  const restore = () => isPlain && element.removeAttribute('tabindex')
  if (isPlain) element.tabIndex = -1
  element.focus({ preventScroll: true })
  const took = document.activeElement === element
  if (took) element.addEventListener('blur', restore, { once: true })
  else restore()
  return took
}

/**
 * When the focused control is removed, hidden or disabled and nothing else takes the focus, it goes to the nearest
 * element around the control that is still there, or to the main area. Keyboards and screen readers keep their place.
 */
export const startKeepingFocus = () => {
  let control: HTMLElement | undefined
  let around: HTMLElement[] = []

  const rescue = () => {
    const focused = document.activeElement
    if (!control || !document.hasFocus() || (focused !== control && focused !== document.body)) return
    // The user may simply have clicked beside it.
    if (canHoldFocus(control)) return
    const main = document.querySelector('main')
    const places = around.filter((element) => !element.contains(main))
    around = []
    for (const place of main ? [...places, main] : places) if (lendFocusTo(place)) return
    // The next page is still loading.
    arrivals.observe(document.body, { childList: true, subtree: true })
  }
  const check = () => requestAnimationFrame(rescue)

  // Not every browser reports the removal of a focused element, but all report that it has lost its size.
  const sizes = new ResizeObserver(check)
  const arrivals = new MutationObserver(check)
  document.addEventListener('focusout', check)
  document.addEventListener('focusin', (event) => {
    const path = event.composedPath().filter((element) => element instanceof HTMLElement)
    ;[control, ...around] = path.slice(0, path.indexOf(document.body))
    arrivals.disconnect()
    sizes.disconnect()
    if (control) sizes.observe(control)
  })
}
