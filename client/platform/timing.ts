/** The longest time that a browser's timer takes, some 24 days. One that is longer would end at once. */
const longest = 2 ** 31 - 1

/** Runs `work` after any number of ms, however many somebody has chosen. Returns a function that stops it. */
export const after = (delay: number, work: () => void) => {
  let timer: ReturnType<typeof setTimeout>
  const wait = (left: number) => {
    timer = left > longest ? setTimeout(wait, longest, left - longest) : setTimeout(work, left)
  }
  wait(delay)
  return () => clearTimeout(timer)
}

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
