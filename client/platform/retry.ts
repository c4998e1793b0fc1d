import { realtime } from './realtime'

const longestPause = 60_000

/** Retries with growing delays until `work` succeeds or `wanted` returns false. A reconnection cuts the delay short. */
export function retry<R>(work: () => Promise<R>): Promise<R>
export function retry<R>(work: () => Promise<R>, wanted: () => boolean): Promise<R | undefined>
export async function retry<R>(work: () => Promise<R>, wanted = () => true) {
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
