import { mapArray, onCleanup } from 'solid-js'
import { isSubscribed } from '../../foundation/chat/roomTypes'
import { checkRoom } from '../../foundation/data/checks'
import { ChatRoom } from '../../foundation/data/collections'
import { followRecord } from '../../foundation/data/followRecord'
import { afterFlush, autorun, nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { RoomManager } from '../../rooms/RoomManager'
import { whenMembershipEnds } from '../../rooms/whenMembershipEnds'

/**
 * The server sends a room's changes to its members only. This keeps up with the chats that an agent just looks into, or
 * that stay on the screen after they were taken from him.
 */
export const followWatchedRooms = () => {
  const follow = ({ rid }: { rid: string }) => {
    if (ChatRoom.findOne(rid)?.t !== 'l') return
    const store = (sent: unknown) => {
      const room = checkRoom(sent)
      if (room && !isSubscribed(rid) && RoomManager.getOpenedRoomByRid(rid)) ChatRoom.upsert(rid, room)
    }
    const reload = () => realtime.call('getRoomByTypeAndName', 'l', rid).then(store, console.warn)
    autorun(() => {
      if (!isSubscribed(rid)) nonreactive(() => followRecord(RoomManager.roomStream, rid, store, reload))
    })
    whenMembershipEnds(rid, () => {
      const room = ChatRoom.findOne(rid)
      // The room's record goes with the membership, and the server may refuse to send it again.
      afterFlush(() => store({ ...room, servedBy: undefined }))
      reload()
    })
    onCleanup(() => {
      if (!isSubscribed(rid) && !RoomManager.getOpenedRoomByRid(rid)) ChatRoom.remove(rid)
    })
  }
  const followed = mapArray(RoomManager.openedRooms, follow)
  autorun(() => followed())
}
