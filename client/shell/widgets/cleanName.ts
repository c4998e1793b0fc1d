import { toName } from '../../foundation/chat/namePattern'
import { settings } from '../../foundation/settings'

/** Whether a user or a room may have this name. */
export const isValidName = (name: string) =>
  settings.get('UI_Allow_room_names_with_special_chars') ||
  new RegExp(`^${settings.get('UTF8_Names_Validation')}$`).test(name)

/** Returns a typed text without the characters that the name of a user or a room can't hold. */
export const cleanName = (text: string) =>
  settings.get('UI_Allow_room_names_with_special_chars') ? text : toName(text)
