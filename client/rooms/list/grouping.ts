import { MessageTypes } from '../../foundation/chat/messageTypes'
import type { MessageRecord } from '../../foundation/data/records'
import type { MessageContext } from './renderContext'

/** How a list wants its messages grouped. */
export interface Grouping {
  settings: Pick<MessageContext['settings'], 'allowGroup' | 'Message_GroupingPeriod' | 'showreply'>
  room?: MessageContext['room']
  /** Switched off, each message stands by itself. */
  groupable?: boolean
  /** Shows where a new day begins; on unless switched off. */
  showDateSeparator?: boolean
  /** Each message tells its day. */
  forceDate?: boolean
  /** Replies in a thread stand under a line of what they answer. */
  shouldCollapseReplies?: boolean
}

/** What a message's neighbours make of it. */
export interface Place {
  /** Continues the group of the message above. */
  sequential: boolean
  newDay: boolean
}

export const isGroupable = (message: MessageRecord, { groupable, settings, room }: Grouping) =>
  groupable !== false &&
  settings.allowGroup &&
  !room?.broadcast &&
  message.groupable !== false &&
  (Boolean(message.tmid) || !MessageTypes.isSystemMessage(message))

/** Whether a message is drawn as the short answer to another one. */
export const isThreadReply = ({ tmid, t, groupable }: MessageRecord, list: Grouping) =>
  Boolean(tmid) && list.groupable !== false && groupable !== false && list.settings.showreply && (!t || t === 'e2e')

const isSameDay = (a: Date, b: Date) =>
  a.getDate() === b.getDate() && a.getMonth() === b.getMonth() && a.getFullYear() === b.getFullYear()

export const continuesGroup = (message: MessageRecord, previous: MessageRecord, list: Grouping) => {
  if (list.shouldCollapseReplies && isThreadReply(message, list)) {
    return previous._id === message.tmid || previous.tmid === message.tmid
  }
  return (
    (!previous.tmid || Boolean(message.tmid)) &&
    isGroupable(message, list) &&
    isGroupable(previous, list) &&
    message.u?.username === previous.u?.username &&
    message.alias === previous.alias &&
    message.ts.getTime() - previous.ts.getTime() <= list.settings.Message_GroupingPeriod
  )
}

export const placeOf = (message: MessageRecord, previous: MessageRecord | undefined, list: Grouping): Place => {
  const separated = list.showDateSeparator !== false
  if (!separated && !list.groupable) return { sequential: false, newDay: false }
  const newDay = separated && (list.forceDate || !previous || !isSameDay(message.ts, previous.ts))
  return { newDay, sequential: !newDay && previous !== undefined && continuesGroup(message, previous, list) }
}
