import { ChatSubscription } from '../foundation/collections'
import type { RoomRecord } from '../foundation/records'
import { roomTypes } from '../foundation/roomTypes'
import { router } from '../platform/router'
import { call } from './call'

/** Opens a room, also one that the person is no member of. */
export const goToRoomById = async (rid: string | undefined) => {
  if (!rid) return
  const room = ChatSubscription.findOne({ rid }, { reactive: false }) ?? (await call<RoomRecord>('getRoomById', rid))
  roomTypes.openRouteLink(room.t, room, router.queryParams())
}
