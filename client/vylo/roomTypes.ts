import { privateGroup } from '../foundation/chat/builtInRoomTypes'
import { type RoomTypeConfig, roomTypes } from '../foundation/chat/roomTypes'
import { getAvatarURL } from '../foundation/users/avatars'
import type { RouteName } from '../platform/router'
import { TabBar } from '../shell/TabBar'
import { RT_CAFETERIA, RT_COMMUNITY, RT_DUO, RT_HELPDESK, RT_KITCHEN, RT_SERVICE } from './consts'

const organizationRoom: RoomTypeConfig = {
  ...privateGroup,
  // Unlike a private group's, the picture may always be changed, and the system messages only where encryption may.
  allowRoomSettingChange: (room, setting) =>
    setting === 'roomAvatar' ||
    privateGroup.allowRoomSettingChange!(room, setting === 'systemMessages' ? 'encrypted' : setting),
}

const serviceAvatar: RoomTypeConfig['getAvatarPath'] = (room) =>
  room.prid
    ? privateGroup.getAvatarPath!(room)
    : getAvatarURL({ username: `@${roomTypes.getRoomName(RT_SERVICE, room)}` })

const types: [RouteName, RoomTypeConfig][] = [
  ['duo', { identifier: RT_DUO, order: 40, label: 'RT_DUO' }],
  ['kitchen', { identifier: RT_KITCHEN, order: 40, label: 'RT_KITCHEN' }],
  ['community', { identifier: RT_COMMUNITY, order: 25, label: 'RT_COMMUNITY' }],
  ['helpdesk', { identifier: RT_HELPDESK, order: 26, label: 'RT_HELPDESK' }],
  ['service', { identifier: RT_SERVICE, order: 26, label: 'RT_SERVICE', getAvatarPath: serviceAvatar }],
  ['cafeteria', { identifier: RT_CAFETERIA, order: 25, label: 'RT_CAFETERIA' }],
]

/** The rooms that the platform creates around an organisation. They work like private groups, and have their panels. */
export const registerOrganizationRooms = () => {
  for (const [name, type] of types) {
    roomTypes.add({ ...organizationRoom, ...type, route: { name, path: `/${name}/:name` } })
    TabBar.inheritGroup(name, 'group')
  }
}
