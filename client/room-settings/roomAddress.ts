import { isSubscribed, lastingQuery, roomTypes } from '../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { autorun, nonreactive } from '../platform/reactivity'
import { router } from '../platform/router'
import { RoomManager } from '../rooms/RoomManager'

/** Who only looks into a room may no longer be allowed to once it is private. */
const reopenPreview = ({ t, rid }: MessageRecord) => {
  if (t !== 'room_changed_privacy' || RoomManager.shownRoom() !== rid || isSubscribed(rid)) return
  ChatRoom.remove(rid)
  RoomManager.reopen(rid)
}

/** Keeps the page's address right when the room on screen is renamed or changes its type. */
export const followRoomAddress = () => {
  let before: { rid?: string; address?: string } = {}
  autorun(() => {
    const rid = RoomManager.shownRoom()
    const room = ChatRoom.findOne(rid ?? '', { fields: { t: 1, name: 1 } })
    // A direct conversation has its partner's name.
    const named = room?.t === 'd' ? ChatSubscription.findOne({ rid }, { fields: { name: 1 } }) : room
    const address = room && named?.name ? roomTypes.getRouteLink(room.t, named) : undefined
    const hasMoved = rid === before.rid && address !== before.address
    before = { rid, address }
    if (hasMoved && address) nonreactive(() => router.go(address, {}, lastingQuery(), { replace: true }))
  })
  callbacks.add('streamMessage', reopenPreview, callbacks.priority.HIGH, 'room-settings-changed')
}
