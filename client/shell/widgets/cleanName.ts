import { settings } from '../../foundation/settings'

/** Returns a typed text without the characters that the name of a user or a room can't hold. */
export const cleanName = (text: string) => {
  if (settings.get('UI_Allow_room_names_with_special_chars')) return text
  const allowed = new RegExp(`^${settings.get('UTF8_Names_Validation')}$`)
  return [...text.replace(' ', '').toLocaleLowerCase()].filter((character) => allowed.test(character)).join('')
}
