import type { MessageRecord } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { LastMessage } from '../../sidebar/LastMessage'

/** A message on one line. As in a direct conversation, other senders go unnamed, unless they have started a call. */
export const Preview = (props: { message: Partial<MessageRecord> }) => (
  <LastMessage message={props.message} isDirect={props.message.t !== 'vylo_call'} />
)

/** The time of today, "yesterday", or the date. */
export const timeAgo = (date: Date) => {
  const day = new Date()
  if (date.toDateString() === day.toDateString()) return DateFormat.format(date, 'LT')
  day.setDate(day.getDate() - 1)
  return date.toDateString() === day.toDateString() ? t('yesterday') : DateFormat.format(date, 'L')
}
