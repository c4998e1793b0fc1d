/** Runs `work` with the latest arguments once there has been no call for `pause` ms. */
export const debounce = <A extends unknown[]>(work: (...args: A) => void, pause: number) => {
  let timer: ReturnType<typeof setTimeout>
  return (...args: A) => {
    clearTimeout(timer)
    timer = setTimeout(work, pause, ...args)
  }
}

/** Runs at once, but not again within `pause` ms; of the calls meanwhile, the last one runs then. */
export const throttle = <A extends unknown[]>(work: (...args: A) => void, pause: number) => {
  let resting = false
  let waiting: A | undefined
  const run = (...args: A) => {
    if (resting) {
      waiting = args
      return
    }
    resting = true
    setTimeout(() => {
      resting = false
      const latest = waiting
      waiting = undefined
      if (latest) run(...latest)
    }, pause)
    work(...args)
  }
  return run
}
