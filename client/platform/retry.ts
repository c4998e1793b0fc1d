import { realtime } from './realtime'

const longestPause = 60_000

/**
 * Tries until it succeeds, for as long as somebody wants the result. The pauses between grow, and end when the
 * connection to the server has come back.
 */
export const retry = async <R>(work: () => Promise<R>, wanted = () => true): Promise<R | undefined> => {
  for (let pause = 1000; wanted(); pause = Math.min(pause * 2, longestPause)) {
    try {
      return await work()
    } catch (error) {
      console.warn(error)
      let stop!: () => void
      await new Promise<void>((resolve) => {
        stop = realtime.onReset(resolve)
        setTimeout(resolve, pause)
      })
      stop()
    }
  }
  return undefined
}
