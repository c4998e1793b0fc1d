import { onCleanup } from 'solid-js'
import { timeBefore } from '../foundation/language/timeBetween'
import { Dependency } from '../platform/reactivity'
import { realtime } from '../platform/realtime'

const MINUTE = 60_000

/** The server's time. The computation that reads it runs again after a minute, or at `deadline` if that is sooner. */
export const now = (deadline = 0) => {
  const time = realtime.serverTime()
  const tick = new Dependency()
  tick.depend()
  const timer = setTimeout(() => tick.changed(), deadline > time ? Math.min(deadline - time, MINUTE) : MINUTE)
  onCleanup(() => clearTimeout(timer))
  return time
}

/** Such as "5 minutes ago". Reactive. */
export const timeSince = (start: Date) => timeBefore(start, Math.max(now(), Number(start)))
