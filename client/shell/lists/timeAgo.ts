import { DateFormat, today } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'

const isFrom = (date: Date, day: Date) =>
  date.getFullYear() >= day.getFullYear() && date.getMonth() >= day.getMonth() && date.getDate() >= day.getDate()

/** A date in a list's column: the time for today, "yesterday", or else the whole date. Reactive. */
export const timeAgo = (time: Date | string | undefined, { now = new Date(), dateFormat = 'MMM D, YYYY' } = {}) => {
  if (!time) return undefined
  today()
  const date = new Date(time)
  if (isFrom(date, now)) return DateFormat.format(date, 'LT')
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)
  return isFrom(date, yesterday) ? t('yesterday') : DateFormat.format(date, dateFormat)
}
