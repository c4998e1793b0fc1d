/*
 * Describes public channels, private groups and direct messages to the `roomTypes` registry, along
 * with sidebar sections that are no room types of their own. The descriptions consist largely of
 * functions that read settings, permissions and collections when asked, so their answers follow
 * the current state. The `sidebarGroupByType` preference chooses between one section per type and
 * a single merged one. Nothing is registered until `registerRoomTypes` runs.
 */
import { ChatRoom, ChatSubscription, Users } from '../data/collections'
import type { RoomRecord } from '../data/records'
import { settings } from '../settings'
import { getRoomAvatarURL, getUserAvatarURL } from '../users/avatars'
import { hasAtLeastOnePermission, hasPermission } from '../users/permissions'
import { prefers } from '../users/preferences'
import {
  isSubscribed,
  type RoomData,
  type RoomSetting,
  type RoomTypeConfig,
  roomTypes,
  UiTextContext,
} from './roomTypes'

const grouped = () => prefers('sidebarGroupByType')

const mayEncrypt = () => settings.get('E2E_Enable') === true

/** Settings that aren't listed can be changed. */
type Changeable = Partial<Record<RoomSetting, boolean>>

/**
 * A broadcast room has both read-only switches locked; in any other room the broadcast switch is
 * locked instead. With `broadcast` false and `ro` true the three values are false, true and true.
 */
const inGroup = ({ broadcast, ro }: RoomRecord): Changeable => ({
  broadcast: Boolean(broadcast),
  readOnly: !broadcast,
  reactWhenReadOnly: !broadcast && Boolean(ro),
})

/**
 * Returns a function that picks a translation key by context; a context other than the two
 * warnings gives an empty string.
 */
const warnings =
  (hide: string, leave: string): RoomTypeConfig['getUiText'] =>
  (context) =>
    context === UiTextContext.HIDE_WARNING ? hide : context === UiTextContext.LEAVE_WARNING ? leave : ''

const publicChannel: RoomTypeConfig = {
  identifier: 'c',
  order: 30,
  icon: 'hashtag',
  label: 'RT_PUBLIC_FORUMS',
  route: { name: 'channel', path: '/channel/:name' },
  // Someone with neither permission still gets the section if anonymous reading is on.
  condition: () =>
    grouped() &&
    (hasAtLeastOnePermission(['view-c-room', 'view-joined-room']) ||
      settings.get('Accounts_AllowAnonymousRead') === true),
  isGroupChat: () => true,
  enableMembersListProfile: () => true,
  canAddUser: ({ _id }) => hasAtLeastOnePermission(['add-user-to-any-c-room', 'add-user-to-joined-room'], _id),
  // A room with a `prid` takes messages without a subscription; any other needs one.
  canSendMessage: (rid) => Boolean(ChatRoom.findOne(rid, { fields: { prid: 1 } })?.prid) || isSubscribed(rid),
  showJoinLink: () => true,
  // `??` lets a listed false stand and turns only an unlisted setting into true. Encryption is
  // refused here whatever the server setting says.
  allowRoomSettingChange: (room, setting) => ({ ...inGroup(room), encrypted: false })[setting] ?? true,
  getUiText: warnings('Hide_Room_Warning', 'Leave_Room_Warning'),
}

export const privateGroup: RoomTypeConfig = {
  identifier: 'p',
  order: 40,
  icon: 'lock',
  label: 'RT_PRIVATE_FORUMS',
  route: { name: 'group', path: '/group/:name' },
  condition: () => grouped() && hasPermission('view-p-room'),
  isGroupChat: () => true,
  enableMembersListProfile: () => true,
  canAddUser: ({ _id }) => hasAtLeastOnePermission(['add-user-to-any-p-room', 'add-user-to-joined-room'], _id),
  // A room with a `prid` can't change its avatar, because `getAvatarPath` takes the one of the
  // parent.
  allowRoomSettingChange: (room, setting) =>
    ({ ...inGroup(room), roomAvatar: !room.prid, joinCode: false, encrypted: mayEncrypt() })[setting] ?? true,
  getUiText: warnings('Hide_Group_Warning', 'Leave_Group_Warning'),
  /** A discussion uses the avatar of its parent room. */
  getAvatarPath({ rid, _id, prid }) {
    if (!prid) return getRoomAvatarURL(rid ?? _id)
    // The parent's own type decides, so a discussion inside a private discussion climbs further
    // up. If the parent isn't found, its id alone makes the address.
    const parent = ChatRoom.findOne(prid, { reactive: false })
    return parent ? roomTypes.getConfig(parent.t)?.getAvatarPath(parent) : getRoomAvatarURL(prid)
  },
}

/** A direct room has no name, so the other user's name comes from the subscription. */
const conversation = ({ rid, _id }: RoomData) => ChatSubscription.findOne({ rid: rid ?? _id ?? '' })

/**
 * Goes from the room id through the subscription's name to the user; a missing link gives
 * undefined, and then there is no status either.
 */
const other = (rid: string) => {
  const username = conversation({ rid })?.name
  return username ? Users.findOne({ username }, { fields: { status: 1, statusText: 1 } }) : undefined
}

const directMessages: RoomTypeConfig = {
  identifier: 'd',
  order: 50,
  icon: 'at',
  label: 'Direct_Messages',
  route: { name: 'direct', path: '/direct/:username', link: ({ name }) => ({ username: name }) },
  condition: () => grouped() && hasAtLeastOnePermission(['view-d-room', 'view-joined-room']),
  // The name is that of the other user, so the room is reached through the subscription that
  // carries it.
  findRoom: (name) =>
    hasPermission('view-d-room') ? ChatRoom.findOne(ChatSubscription.findOne({ t: 'd', name })?.rid) : undefined,
  roomName(room) {
    // A record with either name is used as it is, otherwise the subscription supplies both. If
    // there is none, the empty object makes the result undefined.
    const { name, fname } = (room.fname || room.name ? room : conversation(room)) ?? {}
    return (settings.get('UI_Use_Real_Name') && fname) || name
  },
  // The user name is needed beside the title only where a real name may have taken its place.
  secondaryRoomName: (room) => (settings.get('UI_Use_Real_Name') ? conversation(room)?.name : undefined),
  getAvatarPath: (room) => getUserAvatarURL(room.name || conversation(room)?.name),
  getUserStatus: (rid) => other(rid)?.status,
  getUserStatusText: (rid) => other(rid)?.statusText,
  enableMembersListProfile: () => true,
  // The default is the opposite of that for groups: a setting not listed here, such as `readOnly`,
  // can't be changed.
  allowRoomSettingChange: (_room, setting) =>
    setting === 'encrypted'
      ? mayEncrypt()
      : ['roomAvatar', 'roomTopic', 'roomAnnouncement', 'broadcast'].includes(setting),
  getUiText: warnings('Hide_Private_Warning', 'Leave_Private_Warning'),
}

/** Adds the types of room that every server has, and the sections of the sidebar that gather rooms of any type. */
export const registerRoomTypes = () => {
  roomTypes.add({ identifier: 'unread', order: 10, label: 'Unread', condition: () => prefers('sidebarShowUnread') })
  roomTypes.add({
    identifier: 'f',
    order: 20,
    icon: 'star',
    header: 'favorite',
    label: 'Favorites',
    condition: () => Boolean(settings.get('Favorite_Rooms')) && prefers('sidebarShowFavorites'),
  })
  // Shares position 30 with public channels, but the two conditions exclude each other, so they
  // don't show together.
  roomTypes.add({ identifier: 'merged', order: 30, label: 'Conversations', condition: () => !grouped() })
  roomTypes.add(publicChannel)
  roomTypes.add(privateGroup)
  roomTypes.add(directMessages)
}
