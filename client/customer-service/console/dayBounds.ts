import dayjs from 'dayjs/esm'

const written = (time: dayjs.Dayjs) => `${time.toISOString().slice(0, 19)}Z`

/** The first and the last second of a local day, today unless given, as the server takes them. */
export const dayStart = (day?: string) => written(dayjs(day).startOf('day'))
export const dayEnd = (day?: string) => written(dayjs(day).endOf('day'))
