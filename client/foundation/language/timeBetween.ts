import dayjs from 'dayjs/esm'
import relativeTime from 'dayjs/esm/plugin/relativeTime'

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

/** Such as "5 minutes". */
export const timeBetween = (start: Date | number, end: Date | number) => dayjs(end).from(start, true)

/** Such as "5 minutes ago". */
export const timeBefore = (start: Date, end: number) => dayjs(start).from(end)
