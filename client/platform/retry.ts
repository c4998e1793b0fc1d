import { Pauses } from './pauses'
import { realtime } from './realtime'

/** Retries with growing delays until `work` succeeds or `wanted` returns false. A reconnection cuts the delay short. */
export function retry<R>(work: () => Promise<R>): Promise<R>
export function retry<R>(work: () => Promise<R>, wanted: () => boolean): Promise<R | undefined>
export async function retry<R>(work: () => Promise<R>, wanted = () => true) {
  const pauses = new Pauses()
  while (wanted()) {
    try {
      return await work()
    } catch (error) {
      console.warn(error)
      let stop!: () => void
      await new Promise<void>((resolve) => {
        stop = realtime.onReset(resolve)
        setTimeout(resolve, pauses.next())
      })
      stop()
    }
  }
  return undefined
}
