import { isValidName, toName } from '../../foundation/chat/namePattern'
import { settings } from '../../foundation/settings'

export const isValidRoomName = (name: string) =>
  settings.get('UI_Allow_room_names_with_special_chars') || isValidName(name)

/** Returns a typed text without the characters that the name of a user or a room can't hold. */
export const cleanName = (text: string) =>
  settings.get('UI_Allow_room_names_with_special_chars') ? text : toName(text)
