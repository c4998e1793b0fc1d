/*
 * Turns the choices of the prune form into a time span, a mistake, a sentence and finally the
 * calls that delete. The sentence, the check and the request all take their bounds from the same
 * function, so what the user confirms is the span that is sent.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import type { RoomRecord, UserRef } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { realtime } from '../../platform/realtime'
import { usernames } from '../UsersField'

/** What the form holds at first. Dates are "YYYY-MM-DD" and times "HH:MM". */
export const emptyChoice = {
  fromDate: '',
  fromTime: '',
  toDate: '',
  toTime: '',
  fromUsers: [] as UserRef[],
  inclusive: false,
  excludePinned: false,
  ignoreDiscussion: false,
  filesOnly: false,
}

export type Choice = typeof emptyChoice

/**
 * Both the size of a batch and the sign that more may follow.
 */
const limit = 2000

/** Without a zone, a date is read with the offset from UTC that holds on that day. */
const instant = (date: string, time: string, otherwise: string) =>
  new Date(date ? `${date}T${time || '00:00'}:00` : otherwise)

/**
 * An end without a date becomes a far-off instant, so the server gets two real dates in any case.
 * A date without a time starts at midnight.
 */
const boundsOf = (choice: Choice) => ({
  oldest: instant(choice.fromDate, choice.fromTime, '0001-01-01T00:00:00Z'),
  latest: instant(choice.toDate, choice.toTime, '9999-12-31T23:59:59Z'),
})

export const mistakeIn = (choice: Choice) => {
  const { fromDate, fromTime, toDate, toTime } = choice
  if ((fromTime && !fromDate) || (toTime && !toDate)) return t('Time_without_date')
  const { oldest, latest } = boundsOf(choice)
  if (oldest > latest) return t('Newer_than_may_not_exceed_Older_than')
  // Adding the two times yields NaN if either date is invalid. Such dates get past the comparison
  // above, since comparing with NaN is false.
  return Number.isNaN(oldest.getTime() + latest.getTime()) ? t('error-invalid-date') : undefined
}

/** Says in words what would be deleted. */
export const describe = (choice: Choice, room: RoomRecord) => {
  const { fromDate, toDate, fromUsers } = choice
  const { oldest, latest } = boundsOf(choice)
  const span = (fromDate && toDate && 'between') || (fromDate && 'after') || (toDate && 'before') || 'all'
  // An end that was not given is an empty string here and drops out, so the text gets two, one or
  // no dates to match the span.
  const dates = [fromDate && oldest, toDate && latest].flatMap((date) => (date ? DateFormat.format(date, 'L LT') : []))
  const name = roomTypes.getRoomName(room.t, room)
  const place = room.name && room.t !== 'd' ? `#${name}` : t('conversation_with_s', name)
  return [
    t(`Prune_Warning_${span}`, t(choice.filesOnly ? 'files' : 'messages'), place, ...dates),
    choice.excludePinned && t('except_pinned'),
    fromUsers.length > 0 && t('if_they_are_from', usernames(fromUsers).join(', ')),
  ]
    .filter(Boolean)
    .join(' ')
}

/** Deletes batch after batch until one comes back short, and reports the total after each. */
export const prune = async (roomId: string, choice: Choice, onProgress: (total: number) => void) => {
  const { fromUsers, inclusive, excludePinned, ignoreDiscussion, filesOnly } = choice
  const request = {
    roomId,
    ...boundsOf(choice),
    inclusive,
    limit,
    excludePinned,
    ignoreDiscussion,
    filesOnly,
    fromUsers: usernames(fromUsers),
  }
  let total = 0
  // Starts at the limit only to enter the loop. With 4015 messages the calls return 2000, 2000 and
  // 15; with exactly 4000 a third call returns 0 and ends it.
  let count = limit
  while (count === limit) {
    count = await realtime.call('cleanRoomHistory', request)
    total += count
    onProgress(total)
  }
}
