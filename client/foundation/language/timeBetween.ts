import dayjs from 'dayjs/esm'
import relativeTime from 'dayjs/esm/plugin/relativeTime'
import { dateLanguage } from './dates'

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

const inLanguage = (time: Date | number) => {
  dateLanguage.get()
  return dayjs(time)
}

/** Such as "5 minutes". Reactive. */
export const timeBetween = (start: Date | number, end: Date | number) => inLanguage(end).from(start, true)

/** Such as "5 minutes ago". Reactive. */
export const timeBefore = (start: Date, end: number) => inLanguage(start).from(end)
