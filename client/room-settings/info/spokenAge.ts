import { DateFormat } from '../../foundation/language/dates'

const daysOfYear = 365.25

/** A number of days in the largest unit that fits, rounded. */
export const spokenAge = (days: number) => {
  const months = Math.round((days / daysOfYear) * 12)
  if (days < 31) return DateFormat.duration(days, 'day')
  return months < 12 ? DateFormat.duration(months, 'month') : DateFormat.duration(Math.round(days / daysOfYear), 'year')
}
