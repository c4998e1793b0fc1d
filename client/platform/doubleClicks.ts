interface Click {
  event: MouseEvent
  control: Element | null
  /** What the control does. A button may stay and first hang up, then join; or first open, then close. */
  meaning?: string
}

const controls = 'a, button, input, select, textarea, summary, label, [role=button], [role=option], [role^=menuitem]'

const hit = (target: Element | null): Omit<Click, 'event'> => {
  const control = target?.closest(controls)
  // A click on a label comes again on its field.
  if (control instanceof HTMLLabelElement && control.control) return { control: control.control }
  if (!control || control.matches('input, select, textarea')) return { control: control ?? target }
  return { control, meaning: `${control.ariaLabel ?? control.textContent} ${control.ariaExpanded}` }
}

let isTouch = false
let latest: Click | undefined
/** The one before the current press. */
let previous: Click | undefined

/** Browsers count no presses, and phones maybe no taps. The screen's coordinates hold even in a frame that has grown. */
const followsAtOnce = ({ timeStamp, screenX, screenY }: MouseEvent) => {
  if (!previous) return false
  const first = previous.event
  return timeStamp - first.timeStamp < 400 && Math.hypot(screenX - first.screenX, screenY - first.screenY) < 30
}

/** Whether a click is the second of a double one, or a later one of a series. For what must not be done twice. */
export const isRepeated = (event: MouseEvent) =>
  event.detail > 1 || (event.detail === 1 && isTouch && followsAtOnce(event))

/** Where the first click still hits the same, the second was aimed at what it hits, be it a neighbour. */
const hitsOther = (event: MouseEvent) => {
  if (!previous) return false
  const { control, meaning, event: first } = previous
  const hits = [event.target as Element, document.elementFromPoint(first.clientX, first.clientY)].map(hit)
  return !hits.some((now) => now.control === control && now.meaning === meaning)
}

const isStray = (event: MouseEvent) => isRepeated(event) && hitsOther(event)

const refuse = (event: MouseEvent) => {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/**
 * The second click of a double one was aimed at what the first has hit. If something else has taken its place, such as
 * the microphone that of the button to send, that takes neither the click nor the focus.
 */
export const refuseStrayClicks = () => {
  const press = (event: PointerEvent) => {
    isTouch = event.pointerType === 'touch'
    previous = latest
    // The lightbox, for one, goes by presses.
    if (followsAtOnce(event) && hitsOther(event)) event.stopImmediatePropagation()
  }
  const click = (event: MouseEvent) => {
    // The keyboard's clicks have no detail.
    if (!event.detail) return
    if (isStray(event)) {
      refuse(event)
      // A third click belongs to the first one too.
      latest = { ...previous!, event }
    } else latest = { event, ...hit(event.target as Element) }
  }
  addEventListener('pointerdown', press, true)
  addEventListener('mousedown', (event) => isStray(event) && refuse(event), true)
  addEventListener('click', click, true)
}
