import dayjs from 'dayjs/esm'
import relativeTime from 'dayjs/esm/plugin/relativeTime'
import { onCleanup } from 'solid-js'
import { Dependency } from '../platform/reactivity'
import { realtime } from '../platform/realtime'

const MINUTE = 60_000

// The library's own steps, except that seconds and minutes count up to 60.
dayjs.extend(relativeTime, {
  thresholds: [
    { l: 's', r: 59, d: 'second' },
    { l: 'm', r: 89 },
    { l: 'mm', r: 59, d: 'minute' },
    { l: 'h', r: 89 },
    { l: 'hh', r: 21, d: 'hour' },
    { l: 'd', r: 35 },
    { l: 'dd', r: 25, d: 'day' },
    { l: 'M', r: 45 },
    { l: 'MM', r: 10, d: 'month' },
    { l: 'y', r: 17 },
    { l: 'yy', d: 'year' },
  ],
})

/** The server's time. The computation that reads it runs again after a minute, or at `deadline` if that is sooner. */
export const now = (deadline = 0) => {
  const time = realtime.serverTime()
  const tick = new Dependency()
  tick.depend()
  const timer = setTimeout(() => tick.changed(), deadline > time ? Math.min(deadline - time, MINUTE) : MINUTE)
  onCleanup(() => clearTimeout(timer))
  return time
}

/** Such as "5 minutes". */
export const timeBetween = (start: Date | number, end: Date | number) => dayjs(end).from(start, true)

/** Such as "5 minutes ago". Reactive. */
export const timeSince = (start: Date) => dayjs(start).from(Math.max(now(), Number(start)))
