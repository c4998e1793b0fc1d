import { callbacks } from '../hooks'
import { CachedChatSubscription, ChatRoom, ChatSubscription } from './collections'
import type { RoomRecord, SubscriptionRecord } from './records'

type Named = Pick<RoomRecord, 'name' | 'fname'>

const copied = (room: Partial<RoomRecord>, first: Named, second: Named = {}) => {
  const lowerCaseName = (first.name || second.name || '').toLowerCase()
  return {
    lastMessage: room.lastMessage,
    streamingOptions: room.streamingOptions,
    lowerCaseName,
    lowerCaseFName: (first.fname || second.fname || '').toLowerCase() || lowerCaseName,
  }
}

/**
 * Copies the room fields that the sidebar shows and sorts by onto each subscription, whichever of the two arrives
 * first, so that the sidebar reads only one record.
 */
export const registerRoomCopies = () => {
  const followRoom = (room: RoomRecord) => {
    const subscription = ChatSubscription.findOne({ rid: room._id }, { reactive: false })
    const held = ChatRoom.findOne(room._id, { reactive: false })
    // A response can be older than events received since.
    if (!subscription || Number(held?._updatedAt) > Number(room._updatedAt)) return
    ChatSubscription.update(subscription._id, { $set: { ...copied(room, room, subscription), lm: room._updatedAt } })
    CachedChatSubscription.save()
  }
  const complete = (subscription: SubscriptionRecord) => {
    const room = ChatRoom.findOne(subscription.rid, { reactive: false })
    Object.assign(subscription, copied(room ?? {}, subscription), { lm: room ? room._updatedAt : subscription.ts })
  }
  for (const source of ['received', 'sync', 'loadFromServer'] as const) {
    callbacks.add(`cachedCollection-${source}-rooms`, followRoom)
    callbacks.add(`cachedCollection-${source}-subscriptions`, complete)
  }
}
