/** Browsers have no event for the closing of another site's window. Returns a function that ends the watch. */
export const whenClosed = (other: Window, closed: () => void) => {
  const timer = setInterval(() => {
    if (!other.closed) return
    clearInterval(timer)
    closed()
  }, 100)
  return () => clearInterval(timer)
}
