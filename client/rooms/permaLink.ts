import { roomTypes } from '../foundation/chat/roomTypes'
import { ChatMessage, ChatRoom, ChatSubscription } from '../foundation/data/collections'
import { type RealtimeError, realtime } from '../platform/realtime'

export const getPermaLink = async (id: string) => {
  const message = ChatMessage.findOne(id, { reactive: false }) ?? (await realtime.call('getSingleMessage', id))
  if (!message) throw new Error('message-not-found')
  const room = ChatRoom.findOne(message.rid, { reactive: false })
  if (!room) throw new Error('room-not-found')
  const subscription = ChatSubscription.findOne({ rid: room._id }, { reactive: false })
  return `${roomTypes.getURL(room.t, subscription ?? room)}?msg=${id}`
}

/** Whether an error says that a message no longer exists, and not only that it can't be had now. */
export const isGone = ({ error, message }: Partial<RealtimeError>) =>
  ['message-not-found', 'error-message-not-found', 'error-invalid-message'].includes(String(error ?? message))

/** The link without a label by which a text quotes a message. Captures the address and the message's id. */
export const quoteLink = /\[ \]\(([^\s()]+\?msg=([\w-]+))\) ?/g
