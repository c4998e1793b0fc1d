import { type RoomSetting, roomTypes } from '../../foundation/chat/roomTypes'
import type { RoomRecord } from '../../foundation/data/records'
import { hasAtLeastOnePermission, hasPermission, hasRole, type Permission } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import { globalRetention } from '../../rooms/retention'
import type { AvatarChoice } from '../../shell/forms/avatarChoice'
import { givenName } from '../../shell/widgets/cleanName'

interface RoomAvatar extends Required<AvatarChoice> {
  /** Makes each choice a change: the picture behind an address may be a new one. */
  chosenAt?: number
}

/** What the editor starts from, in the order in which it saves. */
export const valuesOf = (room: RoomRecord) => {
  const retention = room.retention ?? {}
  const globalAge = globalRetention(room.t).maxAge
  const picture = roomTypes.getConfig(room.t)?.getAvatarPath(room) ?? ''
  return {
    avatar: { service: 'url', blob: picture, contentType: '' } as RoomAvatar,
    name: givenName(room),
    topic: room.topic ?? '',
    announcement: room.announcement ?? '',
    description: room.description ?? '',
    /** True for private. */
    t: room.t === 'p',
    ro: Boolean(room.ro),
    reactWhenReadOnly: Boolean(room.reactWhenReadOnly),
    /** Null leaves it to the server's setting. */
    sysMes: Array.isArray(room.sysMes) ? room.sysMes : null,
    archived: Boolean(room.archived),
    joinCode: room.joinCodeRequired ? '*****' : '',
    /** Null leaves it to the global policy. */
    retentionEnabled: retention.enabled ?? null,
    retentionOverrideGlobal: Boolean(retention.overrideGlobal),
    /** Text once it has been typed. */
    retentionMaxAge: Math.min(globalAge, (retention.overrideGlobal ? retention.maxAge : null) ?? globalAge) as
      | number
      | string,
    retentionExcludePinned: Boolean(retention.excludePinned),
    retentionFilesOnly: Boolean(retention.filesOnly),
    encrypted: Boolean(room.encrypted),
  }
}

export type RoomValues = ReturnType<typeof valuesOf>
export type RoomKey = keyof RoomValues

/** The keys about which the room's type has a say, by the names that it knows them by. */
const typeRules: Partial<Record<RoomKey | 'broadcast', RoomSetting>> = {
  avatar: 'roomAvatar',
  name: 'roomName',
  topic: 'roomTopic',
  announcement: 'roomAnnouncement',
  description: 'roomDescription',
  ro: 'readOnly',
  reactWhenReadOnly: 'reactWhenReadOnly',
  sysMes: 'systemMessages',
  archived: 'archiveOrUnarchive',
  broadcast: 'broadcast',
  joinCode: 'joinCode',
  encrypted: 'encrypted',
}

/** Reactive. */
export const canView = (room: RoomRecord, key: RoomKey | 'broadcast') => {
  if (key === 't') return ['c', 'p'].includes(room.t) && hasPermission(room.t === 'p' ? 'create-c' : 'create-p')
  // Only direct conversations and private groups can be encrypted. Elsewhere nothing but switching it off makes sense.
  if (key === 'encrypted' && !['d', 'p'].includes(room.t)) return Boolean(room.encrypted)
  if (key === 'joinCode' && !canEdit(room, key)) return false
  if (room.t === 'd' && (key === 'avatar' || key === 'description')) return false
  const rule = typeRules[key]
  return !rule || (roomTypes.getConfig(room.t)?.allowRoomSettingChange(room, rule) ?? true)
}

/** Reactive. */
export const canEdit = (room: RoomRecord, key: RoomKey) => {
  const may = (...permissions: Permission[]) => hasAtLeastOnePermission(permissions, room._id)
  switch (key) {
    case 't':
      return (may('edit-room') && !room.default) || hasRole(accounts.userId() ?? '', 'admin')
    case 'ro':
      return !room.broadcast && may('set-readonly')
    case 'reactWhenReadOnly':
      return !room.broadcast && may('set-react-when-readonly')
    case 'archived':
      return may('archive-room', 'unarchive-room')
    case 'retentionOverrideGlobal':
      return may('edit-privileged-setting')
    default:
      return may('edit-room')
  }
}
