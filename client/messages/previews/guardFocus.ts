import { onCleanup } from 'solid-js'
import { isField } from '../../shell/overlays/writing'

/** A page that takes the focus that often from whoever is writing does it on purpose, and would get every other key. */
const tooOften = 3

/**
 * The page in a frame can focus itself at any time, and would get the keys of whoever is writing. The focus goes back at
 * once, unless the user has led it there.
 */
export const guardFocus = (frame: HTMLIFrameElement) => {
  const end = new AbortController()
  const options = { capture: true, signal: end.signal }
  let last: FocusEvent | undefined
  let isTabbing = false
  let thefts = 0
  const listen = <K extends keyof WindowEventMap>(type: K, listener: (event: WindowEventMap[K]) => void) =>
    addEventListener(type, listener, options)

  listen('keydown', ({ key }) => (isTabbing = key === 'Tab'))
  listen('focusin', () => (isTabbing = false))
  listen('focusout', (event) => (last = event))
  listen('blur', ({ target, timeStamp }) => {
    if (target !== window || document.activeElement !== frame || isTabbing || frame.matches(':hover')) return
    const before = last && timeStamp - last.timeStamp < 1000 ? last.target : undefined
    // During the event the browser would not yet lead the keys back.
    setTimeout(() => {
      if (document.activeElement !== frame) return
      frame.blur()
      if (!(before instanceof HTMLElement)) return
      before.focus({ preventScroll: true })
      if (isField(before) && ++thefts === tooOften) frame.remove()
    })
  })
  onCleanup(() => end.abort())
}
