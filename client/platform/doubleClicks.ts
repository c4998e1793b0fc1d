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

/** Notices a new press. Not every control lets the page see it before the click, and one click may be sent on to others. */
const follow = (event: MouseEvent) => {
  const sent = latest?.event
  const isSentOn =
    sent?.detail === event.detail &&
    sent.screenX === event.screenX &&
    sent.screenY === event.screenY &&
    event.timeStamp - sent.timeStamp < 50
  if (!isSentOn) previous = latest
}

/** Phones may count no taps. The screen's coordinates hold even if the first tap has resized the frame. */
const isDoubleTap = ({ timeStamp, screenX, screenY }: MouseEvent) => {
  if (!isTouch || !previous) return false
  const first = previous.event
  return timeStamp - first.timeStamp < 400 && Math.hypot(screenX - first.screenX, screenY - first.screenY) < 30
}

/** Whether a click is the second of a double one, or a later one of a series. For what must not be done twice. */
export const isRepeated = (event: MouseEvent) => event.detail > 1 || (event.detail === 1 && isDoubleTap(event))

/** Where the first click still hits the same, the second was aimed at what it hits, be it a neighbour. */
const isStray = (event: MouseEvent) => {
  if (!previous || !isRepeated(event)) return false
  const { control, meaning, event: first } = previous
  const hits = [event.target as Element, document.elementFromPoint(first.clientX, first.clientY)].map(hit)
  return !hits.some((now) => now.control === control && now.meaning === meaning)
}

const take = (event: MouseEvent) => {
  // The keyboard's clicks have no detail.
  if (!event.detail) return
  follow(event)
  const refused = isStray(event)
  if (refused) {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  // A third click belongs to the first one too.
  if (event.type === 'click') latest = { ...(refused ? previous! : hit(event.target as Element)), event }
}

/**
 * The second click of a double one was aimed at what the first has hit. If something else has taken its place, such as
 * the microphone that of the button to send, that takes neither the click nor the focus.
 */
export const refuseStrayClicks = () => {
  addEventListener('pointerdown', ({ pointerType }) => (isTouch = pointerType === 'touch'), true)
  addEventListener('mousedown', take, true)
  addEventListener('click', take, true)
}
