import { onCleanup } from 'solid-js'

/**
 * The page in a frame can focus itself at any time, and would get the keys of whoever is writing. The focus goes back at
 * once, unless the user has led it there.
 */
export const guardFocus = (frame: HTMLIFrameElement) => {
  const end = new AbortController()
  const options = { capture: true, signal: end.signal }
  let last: FocusEvent | undefined
  let isTabbing = false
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
      if (before instanceof HTMLElement) before.focus({ preventScroll: true })
    })
  })
  onCleanup(() => end.abort())
}
