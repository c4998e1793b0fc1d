import { mapArray, onCleanup } from 'solid-js'
import { isSubscribed } from '../foundation/chat/roomTypes'
import { checkRoom } from '../foundation/data/checks'
import { ChatRoom } from '../foundation/data/collections'
import { followRecord } from '../foundation/data/followRecord'
import { accounts } from '../platform/accounts'
import { autorun, nonreactive } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { type OpenedRoom, RoomManager } from './RoomManager'

const store = (sent: unknown) => {
  const room = checkRoom(sent)
  const held = ChatRoom.findOne(room?._id, { reactive: false })
  // It may have been left meanwhile, or the answer been overtaken by a change.
  if (!room || !held || (held._updatedAt && room._updatedAt && room._updatedAt < held._updatedAt)) return
  ChatRoom.upsert(room._id, room)
}

const refresh = (rid: string) => realtime.call('getRoomById', rid).then(store, console.warn)

const follow = ({ rid }: OpenedRoom) => {
  autorun(() => {
    if (isSubscribed(rid)) return
    nonreactive(() => {
      followRecord(RoomManager.roomStream, rid, store, () => refresh(rid))
      refresh(rid)
    })
    onCleanup(() => isSubscribed(rid) && refresh(rid))
  })
  onCleanup(() => {
    // Whoever reads without an account has no other list of rooms.
    if (accounts.userId() && !isSubscribed(rid) && !RoomManager.getOpenedRoomByRid(rid)) ChatRoom.remove(rid)
  })
}

/**
 * The server sends a room's changes to its members only. This keeps up with the open rooms that the user just looks into,
 * and asks for what he has missed of one when he becomes a member.
 */
export const followWatchedRooms = () => {
  const followed = mapArray(RoomManager.openedRooms, follow)
  autorun(() => followed())
}
