const buttons = 'a, button, summary, [role=button], [role=option], [role^=menuitem]'

const controlAt = (target: Element | null) => {
  const control = target?.closest(`${buttons}, input, select, textarea, label`)
  // A click on a label comes again on its field.
  return (control instanceof HTMLLabelElement && control.control) || control || target
}

/** What a button does. It may stay and first hang up, then join; or first open, then close. */
const meaningOf = (control: Element | null) =>
  control?.matches(buttons) ? `${control.ariaLabel ?? control.textContent} ${control.ariaExpanded}` : undefined

/** The latest click, until a press that doesn't follow it at once. */
let first: { event: MouseEvent; control: Element | null; meaning?: string } | undefined

const hitsSame = ({ target }: MouseEvent) => controlAt(target as Element) === first?.control

/** Whether a click is the second of a double one. For what must not be done twice. */
export const isRepeated = (event: MouseEvent) => event.detail > 0 && event !== first?.event && hitsSame(event)

const isStray = (event: MouseEvent) => {
  if (!first) return false
  const { control, meaning } = first
  if (hitsSame(event)) return meaningOf(control) !== meaning
  // While the first still hits the same, this one was aimed at a neighbour.
  return controlAt(document.elementFromPoint(first.event.clientX, first.event.clientY)) !== control
}

/**
 * The second click of a double one was aimed at what the first has hit. If something else has taken its place, such as
 * the microphone that of the button to send, that takes neither the click nor the focus.
 */
export const refuseStrayClicks = () => {
  let isTouch = false
  const press = (event: PointerEvent) => {
    isTouch = event.pointerType === 'touch'
    if (!first) return
    const { timeStamp, screenX, screenY } = first.event
    const isNear = Math.hypot(event.screenX - screenX, event.screenY - screenY) < 30
    if (!isNear || event.timeStamp - timeStamp > 400) first = undefined
    // The lightbox, for one, goes by presses.
    else if (isStray(event)) event.stopImmediatePropagation()
  }
  const take = (event: MouseEvent) => {
    // The keyboard's clicks have no detail.
    if (!event.detail) return
    // Phones may count no taps.
    if (event.detail === 1 && !isTouch) first = undefined
    if (isStray(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (event.type === 'click' && !first) {
      const control = controlAt(event.target as Element)
      first = { event, control, meaning: meaningOf(control) }
    }
  }
  addEventListener('pointerdown', press, true)
  addEventListener('mousedown', take, true)
  addEventListener('click', take, true)
}
