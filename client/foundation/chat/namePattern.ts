import { settings } from '../settings'

const standard = '[0-9a-zA-Z-_.]+'

/** The source of the regular expression for names. An administrator may have saved one that doesn't compile. */
export const namePattern = () => {
  try {
    return new RegExp(settings.get('UTF8_Names_Validation') || standard).source
  } catch {
    return standard
  }
}

/** Whether the server allows it as the name of a user or a room. */
export const isValidName = (name: string) => new RegExp(`^(?:${namePattern()})$`).test(name)

/** Turns typed text into a name: lower case, without the characters that the server does not allow. */
export const toName = (text: string) => [...text.replace(' ', '').toLocaleLowerCase()].filter(isValidName).join('')
