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
 * and then that reads as closed while the user is still in it.
 */
export const untilBackFrom = (other: Window) =>
  new Promise<void>((resolve) => {
    whenClosed(other, () => {
      if (document.hasFocus()) resolve()
      else addEventListener('focus', () => resolve(), { once: true })
    })
  })
