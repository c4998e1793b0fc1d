/** Resolves after that many milliseconds, and at once when the page goes. */
export const pause = (delay: number) =>
  new Promise((resolve) => {
    setTimeout(resolve, delay)
    for (const event of ['beforeunload', 'pagehide']) addEventListener(event, resolve, { once: true })
  })
