/** Browsers have no event for the closing of another site's window. Returns a function that ends the watch. */
export const whenClosed = (other: Window, closed: () => void) => {
  const timer = setInterval(() => {
    if (!other.closed) return
    clearInterval(timer)
    closed()
  }, 100)
  return () => clearInterval(timer)
}

/**
 * Resolves once a sign-in window is closed and the user is back here. A provider may cut its window off from this page,
 * and then that reads as closed while the user is still in it. A frame whose outer page asked for the login never had
 * the focus, so it doesn't come back either.
 */
export const untilBackFrom = (other: Window) =>
  new Promise<void>((resolve) => {
    const hadFocus = document.hasFocus()
    whenClosed(other, () => {
      if (document.hasFocus() || !hadFocus) resolve()
      else addEventListener('focus', () => resolve(), { once: true })
    })
  })
