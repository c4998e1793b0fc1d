import { lastingQuery, type RoomData, roomTypes } from '../foundation/chat/roomTypes'
import { ChatSubscription } from '../foundation/data/collections'
import { router } from '../platform/router'
import { call } from './call'
import { menu } from './drawer/menu'
import { opening } from './overlays/keptKeys'

/** Opens a room for somebody who may have the drawer over the page. An embedded client keeps its layout. */
export const goToRoom = (type: string, room: RoomData, query?: Record<string, string>) => {
  menu.close()
  roomTypes.openRouteLink(type, room, { ...lastingQuery(), ...query })
}

/** Opens a room, even one that the user isn't a member of. Shows an error if it can't be opened. */
export const goToRoomById = async (rid: string | undefined, query?: Record<string, string>) => {
  if (!rid) return
  const stays = router.stays()
  const own = ChatSubscription.findOne({ rid }, { reactive: false })
  const room = own ?? (await opening(call('getRoomById', rid)).catch(() => undefined))
  if (room && stays()) goToRoom(room.t, room, query)
}
