import type { MessageRecord } from '../../foundation/data/records'
import { timeAgo as timeInList } from '../../shell/lists/timeAgo'
import { LastMessage } from '../../sidebar/LastMessage'

/** A message on one line. As in a direct conversation, other senders go unnamed, unless they have started a call. */
export const Preview = (props: { message: Partial<MessageRecord> }) => (
  <LastMessage message={props.message} isDirect={props.message.t !== 'vylo_call'} />
)

/** As in other lists, with the date in its short form. */
export const timeAgo = (date: Date) => timeInList(date, { dateFormat: 'L' })
