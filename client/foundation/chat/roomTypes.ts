import { Dependency } from '../../platform/reactivity'
import { type RouteName, router } from '../../platform/router'
import type { TemplateName } from '../../platform/templates'
import { title } from '../data/checks'
import { ChatRoom, ChatSubscription } from '../data/collections'
import type { RoomRecord, Status, SubscriptionRecord, UserRecord } from '../data/records'
import { callbacks } from '../hooks'
import type { IconName } from '../icons'
import { settings } from '../settings'
import { getRoomAvatarURL } from '../users/avatars'
import { hasPermission, type Permission } from '../users/permissions'

export const RoomSettingsEnum = {
  AVATAR: 'roomAvatar',
  NAME: 'roomName',
  TOPIC: 'roomTopic',
  ANNOUNCEMENT: 'roomAnnouncement',
  DESCRIPTION: 'roomDescription',
  READ_ONLY: 'readOnly',
  REACT_WHEN_READ_ONLY: 'reactWhenReadOnly',
  ARCHIVE_OR_UNARCHIVE: 'archiveOrUnarchive',
  JOIN_CODE: 'joinCode',
  BROADCAST: 'broadcast',
  SYSTEM_MESSAGES: 'systemMessages',
  E2E: 'encrypted',
} as const
export type RoomSetting = (typeof RoomSettingsEnum)[keyof typeof RoomSettingsEnum]

export const UiTextContext = {
  CLOSE_WARNING: 'closeWarning',
  HIDE_WARNING: 'hideWarning',
  LEAVE_WARNING: 'leaveWarning',
  NO_ROOMS_SUBSCRIBED: 'noRoomsSubscribed',
} as const
type UiText = (typeof UiTextContext)[keyof typeof UiTextContext]

/** A room or a subscription to one, or as much of either as is known. */
export type RoomData = Partial<RoomRecord & SubscriptionRecord>

type Writer = Pick<UserRecord, '_id' | 'username'>

export const isSubscribed = (rid: string) => ChatSubscription.find({ rid }).count() > 0

/** Defaults for whatever a room type doesn't define. All functions are reactive. */
const defaults = {
  /** Whether the sidebar has a section for the type. */
  condition: () => true,
  roomName: ({ prid, name, fname }: RoomData) =>
    prid || (fname && settings.get('UI_Allow_room_names_with_special_chars')) ? fname : name,
  /** Shown beside the name. */
  secondaryRoomName: (_room: RoomData): string | undefined => undefined,
  getAvatarPath: ({ rid, _id }: RoomData) => getRoomAvatarURL(rid ?? _id),
  getUserStatus: (_rid: string): Status | undefined => undefined,
  getUserStatusText: (_rid: string): string | undefined => undefined,
  isGroupChat: () => false,
  /** Whether a click on a name opens the user's profile beside the room. */
  enableMembersListProfile: () => false,
  userDetailShowAll: (_room: RoomRecord) => true,
  userDetailShowAdmin: (_room: RoomRecord) => true,
  canAddUser: (_room: RoomRecord) => false,
  canBeDeleted: ({ t, _id }: RoomRecord) => hasPermission(`delete-${t}` as Permission, _id),
  canSendMessage: isSubscribed,
  readOnly: (rid: string, { username = '' }: Partial<Writer> = {}) => {
    const { ro, muted, unmuted } = ChatRoom.findOne(rid, { fields: { ro: 1, muted: 1, unmuted: 1 } }) ?? {}
    if (muted?.includes(username)) return true
    return ro === true && !unmuted?.includes(username) && !hasPermission('post-readonly', rid)
  },
  /** Called when the user has left the room on the screen, or it has left him. Returns whether it stays there. */
  membershipEnded: (_rid: string, _isDeleted: boolean) => false,
  showJoinLink: () => false,
  allowRoomSettingChange: (_room: RoomRecord, _setting: RoomSetting) => true,
  /** The key of a text that takes the room's name. */
  getUiText: (_context: UiText) => '',
}

interface RoomTypeRoute {
  name: RouteName
  /** Has one parameter, which identifies the room. */
  path: string
  /** The parameter for a room, where it isn't the room's `name`. */
  link?(room: RoomData): Record<string, string | undefined>
}

export interface RoomTypeConfig extends Partial<typeof defaults> {
  /** The `t` of its rooms; a section of the sidebar that is no type of room has a name of its own. */
  identifier: string
  /** The position of its section in the sidebar. */
  order: number
  icon?: IconName
  header?: string
  label?: string
  route?: RoomTypeRoute
  /** Finds a room by the parameter of its path, where that isn't the room's `name`. */
  findRoom?(name: string): RoomRecord | undefined
  /** Templates in place of the section's list of rooms, of the bar to join a room and of the read-only notice. */
  customTemplate?: TemplateName
  notSubscribedTpl?: TemplateName
  readOnlyTpl?: TemplateName
  /** A section of the dialog that creates rooms, for a type whose order is before "c" or after "d". */
  creationTemplate?: TemplateName
}

type RoomType = Partial<RoomTypeConfig> & typeof defaults

const types = new Map<string, RoomType & RoomTypeConfig>()
/** The sidebar may be drawn before a feature has added its type. */
const added = new Dependency()

const getConfig = (identifier: string) => {
  if (!types.has(identifier)) added.depend()
  return types.get(identifier)
}

const typeOf = (identifier = ''): RoomType => getConfig(identifier) ?? defaults

const typeOfRoom = (rid: string) => {
  const room = ChatRoom.findOne(rid, { fields: { t: 1 } })
  return room && typeOf(room.t)
}

const paramsOf = ({ link }: RoomTypeRoute, room: RoomData) => link?.(room) ?? { name: room.name }

/** What stays in the address when the user goes on to another room: all but the message that a link has led to. */
export const lastingQuery = () => {
  const { msg: _, ...query } = router.queryParams()
  return query
}

/** The types of rooms, and with them the sections of the sidebar, by their identifiers. */
export const roomTypes = {
  /**
   * The first type registered under an identifier wins. Entering a room's page runs the hook "openRoom" with type and
   * name; leaving it runs "roomExit".
   */
  add(type: RoomTypeConfig) {
    const { identifier, route } = type
    if (types.has(identifier)) return
    types.set(identifier, { ...defaults, ...type })
    if (route) {
      router.route(route.path, {
        name: route.name,
        action: (params) => callbacks.run('openRoom', identifier, Object.values(params)[0]),
        exit: () => callbacks.run('roomExit'),
      })
    }
    added.changed()
  },

  getConfig,

  /** Every type, in the order of registration. */
  all() {
    added.depend()
    return [...types.values()]
  },

  /** Those that have a section in the sidebar now, in their order there. */
  getTypes: (): (RoomType & RoomTypeConfig)[] =>
    roomTypes
      .all()
      .filter((type) => type.condition())
      .sort((a, b) => a.order - b.order),

  findRoom: (identifier: string, name: string) => {
    const { findRoom } = typeOf(identifier)
    return findRoom ? findRoom(name) : ChatRoom.findOne({ t: identifier, name })
  },

  getIcon: ({ t, prid }: RoomData) => (prid ? 'discussion' : typeOf(t).icon),
  /** For showing it only. */
  getRoomName: (identifier: string, room: RoomData) => title(typeOf(identifier).roomName(room)),
  nameOf(rid: string) {
    const room = ChatRoom.findOne(rid)
    return room && roomTypes.getRoomName(room.t, room)
  },
  getSecondaryRoomName: (identifier: string, room: RoomData) => typeOf(identifier).secondaryRoomName(room),
  getUserStatus: (identifier: string, rid: string) => typeOf(identifier).getUserStatus(rid),
  getUserStatusText: (identifier: string, rid: string) => typeOf(identifier).getUserStatusText(rid),

  readOnly: (rid: string, user?: Writer) => typeOfRoom(rid)?.readOnly(rid, user) ?? false,
  archived: (rid: string) => ChatRoom.findOne(rid, { fields: { archived: 1 } })?.archived === true,
  verifyCanSendMessage: (rid: string) => typeOfRoom(rid)?.canSendMessage(rid) ?? false,
  verifyShowJoinLink: (rid: string) => typeOfRoom(rid)?.showJoinLink() ?? false,
  getNotSubscribedTpl: (rid: string) => typeOfRoom(rid)?.notSubscribedTpl,
  getReadOnlyTpl: (rid: string) => typeOfRoom(rid)?.readOnlyTpl,

  /** The path of a room within the site; a type without a page has none. */
  getRouteLink(identifier: string, room: RoomData, query?: Record<string, string>) {
    const { route } = typeOf(identifier)
    return route && router.path(route.name, paramsOf(route, room), query)
  },

  /** The full URL of a room, to be shared with others. */
  getURL(identifier: string, room: RoomData) {
    const { route } = typeOf(identifier)
    return route && router.url(route.name, paramsOf(route, room))
  },

  /** Whether a page is a room's, also of a type that the sidebar doesn't show. */
  isRoomRoute: (name: RouteName | undefined) => [...types.values()].some(({ route }) => route && route.name === name),

  openRouteLink(identifier: string, room: RoomData, query?: Record<string, string>) {
    const { route } = typeOf(identifier)
    if (route) router.go(route.name, paramsOf(route, room), query)
  },
}
