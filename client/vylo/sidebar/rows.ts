/*
 * Extends the sidebar's rows with a badge, a mark for a running call and the count of unread
 * messages.
 */
import { ChatRoom } from '../../foundation/data/collections'
import { extend } from '../../platform/templates'
import type { SidebarItemData } from '../../sidebar/RoomItem'
import { ROOM_TYPE_CLIENT, RT_CAFETERIA, RT_COMMUNITY, RT_DUO, RT_HELPDESK, RT_KITCHEN, RT_SERVICE } from '../consts'
import { organizationName } from '../organizations'

/** Names of the product, the same in every language. */
const kinds: Record<string, string | undefined> = {
  [RT_HELPDESK]: 'Help Desk',
  [RT_KITCHEN]: 'Kitchen',
  [RT_DUO]: 'Duo',
  [RT_SERVICE]: 'Service',
  [RT_CAFETERIA]: 'Cafeteria',
  [RT_COMMUNITY]: 'Community',
}

/** The kind of an organisation room, or the client whom a conversation is with. */
export const badgeOf = (room: SidebarItemData) => {
  // A service without a name falls through to the plain "Service" of the table.
  if (room.t === RT_SERVICE && room.cvpService?.name) return `Service (${room.cvpService.name})`
  const kind = kinds[room.t ?? '']
  // A known kind wins over the client type. A room with neither gets undefined, and so no badge
  // text.
  if (kind || room.cvpType !== ROOM_TYPE_CLIENT) return kind
  return room.t === 'd' && room.cvpClient ? organizationName(room.cvpClient) : room.fname || room.name
}

/**
 * A room that isn't found, or has no call, counts as having none running.
 */
const hasCall = (rid = '') => ChatRoom.findOne(rid, { fields: { 'cvpCall.status': 1 } })?.cvpCall?.status === 'STARTED'

export const extendRows = () =>
  extend('sidebarItem', {
    members: (_, item) => ({
      badge: () => badgeOf(item),
      call: () => hasCall(item.rid),
      // Three unread messages with a mention among them give "@ 3", without one "3".
      count: () => `${item.userMentions ? '@ ' : ''}${item.unread}`,
    }),
  })
