import { isValidName, toName } from '../../foundation/chat/namePattern'
import type { RoomRecord } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'

type Named = Pick<RoomRecord, 'prid' | 'name' | 'fname'>

/** Whether people name a room as they like, as they always do with a discussion. Its address is then made by the server. */
export const hasFreeName = (room?: Named) =>
  Boolean(room?.prid || settings.get('UI_Allow_room_names_with_special_chars'))

/** The name to edit. */
export const givenName = (room: Named) => (hasFreeName(room) && room.fname) || room.name || ''

export const isValidRoomName = (name: string, room?: Named) => hasFreeName(room) || isValidName(name)

/** Returns a typed text without the characters that the name of a user or a room can't hold. */
export const cleanName = (text: string, room?: Named) => (hasFreeName(room) ? text : toName(text))
