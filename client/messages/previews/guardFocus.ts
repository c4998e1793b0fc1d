import { onCleanup } from 'solid-js'
import { isField } from '../../shell/overlays/writing'

/**
 * A page that takes the focus that often from whoever is writing, and each time sooner after a key or the last time than
 * a hand could click, in ms, does it on purpose. It would get every other key.
 */
const tooOften = 3
const tooSoon = 100

let place: MouseEvent | undefined
/** What the user has moved the pointer onto since the last key. */
let pointedAt: EventTarget | null = null
/** The key that may lead the focus on. */
let tab: KeyboardEvent | undefined
let typedAt = 0

const isMeant = (frame: Element) => pointedAt === frame || (tab && !tab.defaultPrevented)

addEventListener('mousemove', (event) => (place = event), true)
addEventListener(
  'mouseover',
  (event) => {
    // The page may have moved under a resting pointer. The first event can't tell.
    const hasMoved = place && (place.screenX !== event.screenX || place.screenY !== event.screenY)
    pointedAt = hasMoved ? event.target : null
    place = event
  },
  true,
)
addEventListener(
  'keydown',
  (event) => {
    pointedAt = null
    typedAt = event.timeStamp
    tab = event.key === 'Tab' ? event : undefined
  },
  true,
)
addEventListener('focusin', () => (tab = undefined), true)

/**
 * The page in a frame can focus itself at any time, and would get the keys of whoever is writing. The focus goes back at
 * once, unless the user has led it there.
 */
export const guardFocus = (frame: HTMLIFrameElement) => {
  const end = new AbortController()
  const options = { capture: true, signal: end.signal }
  let last: FocusEvent | undefined
  let thefts = 0
  let latest = 0
  addEventListener('focusout', (event) => (last = event), options)
  addEventListener(
    'blur',
    ({ target, timeStamp }) => {
      if (target !== window || document.activeElement !== frame || isMeant(frame)) return
      const before = last && timeStamp - last.timeStamp < 1000 ? last.target : undefined
      thefts = timeStamp - Math.max(latest, typedAt) < tooSoon ? thefts + 1 : 1
      latest = timeStamp
      // During the event the browser would not yet lead the keys back.
      setTimeout(() => {
        if (document.activeElement !== frame) return
        frame.blur()
        if (!(before instanceof HTMLElement)) return
        before.focus({ preventScroll: true })
        if (isField(before) && thefts >= tooOften) frame.remove()
      })
    },
    options,
  )
  onCleanup(() => end.abort())
}
