import { wishedLocale } from './translate'

type Time = string | number

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The visitor's language, if the browser can write times in it. */
const dateLocale = () => [...(/^[a-z]{2}/.exec(wishedLocale()) ?? []), 'en-US']

/** "09:05" */
export const clockTime = (ts: Time) => `${twoDigits(new Date(ts).getHours())}:${twoDigits(new Date(ts).getMinutes())}`

/** "Dec 09" */
export const monthAndDay = (ts: Time) => new Date(ts).toLocaleDateString('en-US', { month: 'short', day: '2-digit' })

export const weekday = (ts: Time) => new Date(ts).toLocaleDateString(dateLocale(), { weekday: 'long' })

export const isSameDay = (one: Time, other: Time) => new Date(one).toDateString() === new Date(other).toDateString()

/** "5 minutes", rounded to the unit that a person would use. */
export const durationInWords = (seconds: number) => {
  const minutes = seconds / 60
  const [unit, size] = minutes < 45 ? ['minute', 1] : minutes < 24 * 60 ? ['hour', 60] : ['day', 24 * 60]
  const amount = Math.max(1, Math.round(minutes / size))
  return amount.toLocaleString(dateLocale(), { style: 'unit', unit, unitDisplay: 'long' })
}
