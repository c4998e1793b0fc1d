import { lastingQuery, roomTypes } from '../../foundation/chat/roomTypes'
import type { MessageRecord } from '../../foundation/data/records'

/** Replies to a message in a direct conversation with its sender. */
export const replyDirectly = ({ _id, u }: MessageRecord) =>
  roomTypes.openRouteLink('d', { name: u.username }, { ...lastingQuery(), reply: _id })
