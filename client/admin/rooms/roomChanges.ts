/*
 * Sends one changed property of a room to the server and resolves to the fields that now differ,
 * for the caller to merge into its record. Invalid input ends in an error toast and an undefined
 * result before any call is made. Calls are awaited, so a rejected one skips both the success
 * toast and the returned fields. The functions don't write to the room they are given.
 */
import type { RoomRecord } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { hasAllPermission } from '../../foundation/users/permissions'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { setRoomType } from '../../rooms/setRoomType'
import { confirm } from '../../shell/overlays/confirm'
import { toast } from '../../shell/overlays/toasts'
import { hasFreeName, isValidRoomName } from '../../shell/widgets/cleanName'

/** What the rooms page gives its panel, and the rows that features add to it. */
export interface ChosenRoom {
  room: RoomRecord
  onSuccess: (rid: string, changes: Partial<RoomRecord> | 'deleted') => void
}

/** Resolves to the fields that have changed, or to nothing if nothing was sent. */
export type Change<Value> = (room: RoomRecord, value: Value) => Promise<Partial<RoomRecord> | undefined>

/**
 * The void makes the result undefined, so that "return refuse(…)" tells the user and also reports
 * that nothing was sent.
 */
const refuse = (text: string) => void toast.error(text)

const isChannelOrGroup = (type: string) => type === 'c' || type === 'p'

export const rename: Change<string> = async (room, name) => {
  if (!hasAllPermission('edit-room', room._id) || !isChannelOrGroup(room.t)) return refuse(t('error-not-allowed'))
  // The typed name is escaped for the message, so angle brackets in it show up as text.
  if (!isValidRoomName(name, room)) return refuse(t('error-invalid-room-name', { room_name: escapeHTML(name) }))
  // Runs before the server has answered, so a listener can't take it as proof that the name was
  // stored.
  callbacks.run('roomNameChanged', room)
  await realtime.call('saveRoomSettings', room._id, 'roomName', name)
  toast.success(t('Room_name_changed_successfully'))
  // Where hasFreeName holds, only fname takes the new text and name stays as it was; otherwise
  // both change.
  return hasFreeName(room) ? { fname: name } : { fname: name, name }
}

export const setTopic: Change<string> = async (room, topic) => {
  await realtime.call('saveRoomSettings', room._id, 'roomTopic', topic)
  toast.success(t('Room_topic_changed_successfully'))
  callbacks.run('roomTopicChanged', room)
  return { topic }
}

export const setType: Change<string> = async (room, type) => {
  if (!isChannelOrGroup(type)) return refuse(t('error-invalid-room-type', { type: escapeHTML(type) }))
  callbacks.run('roomTypeChanged', room)
  // Declining resolves to undefined, so nothing is sent and the form stays open with the choice.
  if (room.default && !(await confirm({ title: t('Room_default_change_to_private_will_be_default_no_more') }))) return
  await setRoomType(room, type)
  // Only a channel can stay a default: a default room that becomes p gets false, while one that
  // becomes c keeps its flag.
  return { t: type, default: room.default && type === 'c' }
}

export const setArchived: Change<boolean> = async (room, archived) => {
  // A missing flag counts as false, so choosing "not archived" for a room that never had the flag
  // sends nothing.
  if (archived === Boolean(room.archived)) return
  const action = archived ? 'archiveRoom' : 'unarchiveRoom'
  await realtime.call(action, room._id)
  toast.success(archived ? t('Room_archived') : t('Room_unarchived'))
  callbacks.run(action, room)
  return { archived }
}

export const setReadOnly: Change<boolean> = async (room, ro) => {
  await realtime.call('saveRoomSettings', room._id, 'readOnly', ro)
  toast.success(t('Read_only_changed_successfully'))
  return { ro }
}

export const setDefault: Change<boolean> = async (room, isDefault) => {
  // The flag is sent as the text "true" or "false", while readOnly above goes out as a boolean.
  await realtime.call('saveRoomSettings', room._id, 'default', String(isDefault))
  toast.success(t('Room_type_changed_successfully'))
  return { default: isDefault }
}
