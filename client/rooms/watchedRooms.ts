import { mapArray, onCleanup } from 'solid-js'
import { isSubscribed } from '../foundation/chat/roomTypes'
import { CachedChatRoom, ChatRoom } from '../foundation/data/collections'
import { followRecord } from '../foundation/data/followRecord'
import type { RoomRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { autorun, nonreactive } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { refreshEncryption } from './confidential'
import { type OpenedRoom, RoomManager } from './RoomManager'

const store = (room: RoomRecord | undefined) => {
  // It may have been left meanwhile.
  if (room && (isSubscribed(room._id) || ChatRoom.findOne(room._id))) CachedChatRoom.receive('updated', room)
}

const refresh = (rid: string) => realtime.call('getRoomById', rid).then(store, console.warn)

const follow = ({ rid }: OpenedRoom) => {
  // What is typed on a page just opened must not go out in clear if the room has been encrypted since the last visit.
  if (nonreactive(() => settings.get('E2E_Enable') && !CachedChatRoom.synced.get())) refreshEncryption(rid)
  autorun(() => {
    if (isSubscribed(rid)) return
    nonreactive(() => {
      followRecord(RoomManager.roomStream, rid, store, () => refresh(rid))
      refresh(rid)
    })
  })
  onCleanup(() => {
    // Whoever reads without an account has no other list of rooms.
    if (accounts.userId() && !isSubscribed(rid) && !RoomManager.getOpenedRoomByRid(rid)) ChatRoom.remove(rid)
  })
}

/** Somebody may be added to a hundred rooms at once, so those that are new here are asked for together. */
const fetchJoined = (rid: string) => {
  if (!ChatRoom.findOne(rid, { reactive: false })) return CachedChatRoom.ready.get() && CachedChatRoom.trySync()
  // It may be from an earlier look into the room. Without it, whoever opens the room waits for the new one.
  if (!RoomManager.getOpenedRoomByRid(rid)) ChatRoom.remove(rid)
  refresh(rid)
}

/**
 * The server sends a room's changes to its members only. This keeps up with the open rooms that the user just looks into,
 * and asks for what he has missed of one when he becomes a member.
 */
export const followWatchedRooms = () => {
  const followed = mapArray(RoomManager.openedRooms, follow)
  autorun(() => followed())
  callbacks.add('cachedCollection-received-subscriptions', ({ rid }, action) => {
    if (action !== 'removed' && !isSubscribed(rid)) fetchJoined(rid)
  })
}
