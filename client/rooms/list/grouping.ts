import { MessageTypes } from '../../foundation/chat/messageTypes'
import type { MessageRecord } from '../../foundation/data/records'
import type { MessageContext } from './renderContext'

/** A list's grouping options. */
export interface Grouping {
  settings: Pick<MessageContext['settings'], 'Message_GroupingPeriod' | 'showreply'>
  room?: MessageContext['room']
  /** If false, messages are never grouped. */
  groupable?: boolean
  /** Defaults to true. */
  showDateSeparator?: boolean
  /** Shows thread replies in compact form, under a quote of their parent. */
  shouldCollapseReplies?: boolean
}

/** How a message is grouped with its neighbours. */
export interface Place {
  /** Continues the group of the message above. */
  sequential: boolean
  newDay: boolean
}

export const isGroupable = (message: MessageRecord, { groupable, room }: Grouping) =>
  groupable !== false &&
  !room?.broadcast &&
  message.groupable !== false &&
  (Boolean(message.tmid) || !MessageTypes.isSystemMessage(message))

/** Whether a message is rendered as a compact thread reply. */
export const isThreadReply = ({ tmid, t, groupable }: MessageRecord, list: Grouping) =>
  Boolean(tmid) && list.groupable !== false && groupable !== false && list.settings.showreply && (!t || t === 'e2e')

const isSameDay = (a: Date, b: Date) =>
  a.getDate() === b.getDate() && a.getMonth() === b.getMonth() && a.getFullYear() === b.getFullYear()

const continuesGroup = (message: MessageRecord, previous: MessageRecord, list: Grouping) => {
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
  const newDay = separated && (!previous || !isSameDay(message.ts, previous.ts))
  return { newDay, sequential: !newDay && previous !== undefined && continuesGroup(message, previous, list) }
}
