import { settings } from '../settings'

const namePattern = () => {
  try {
    return new RegExp(`^(?:${settings.get('UTF8_Names_Validation') ?? '[0-9a-zA-Z-_.]+'})$`)
  } catch {
    return /^[0-9a-zA-Z-_.]+$/
  }
}

/** Whether the server allows it as the name of a user or a room. */
export const isValidName = (name: string) => namePattern().test(name)

/** Turns typed text into a name: lower case, without the characters that the server does not allow. */
export const toName = (text: string) => [...text.replace(' ', '').toLocaleLowerCase()].filter(isValidName).join('')
