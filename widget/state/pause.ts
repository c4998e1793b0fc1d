const ends = ['beforeunload', 'pagehide']

let isEnding = false
for (const event of ends) {
  addEventListener(event, () => {
    isEnding = true
    // The page may stay after all.
    setTimeout(() => (isEnding = false))
  })
}

/** Resolves after that many milliseconds, and at once when the page goes. */
export const pause = (delay: number) =>
  new Promise<unknown>((resolve) => {
    if (isEnding) return resolve(undefined)
    setTimeout(resolve, delay)
    for (const event of ends) addEventListener(event, resolve, { once: true })
  })
