/*
 * Describes the editable texts of a profile in one table, from which the field names, their type
 * and the loops over them follow. A check returns the text of the mistake, or false when the value
 * is fine. storedTexts gives the user's present values under the same names, so that a form can
 * compare the two.
 */
import { isValidName } from '../../foundation/chat/namePattern'
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'

/**
 * Inclusive: a text of 120 passes, one of 121 is too long.
 */
export const maxStatusLength = 120

const word = String.raw`[^\s<>()[\]\\.,;:@"]+`
/**
 * After the @ comes either four groups of digits in square brackets, or labels with at least one
 * dot and a final part of two or more letters, so a bare "localhost" fails.
 */
const emailPattern = new RegExp(
  String.raw`^(${word}(\.${word})*|".+")@(\[\d{1,3}(\.\d{1,3}){3}\]|([a-zA-Z\d-]+\.)+[a-zA-Z]{2,})$`,
)

export const withoutSpace = (text: string) => text.replace(' ', '')

/**
 * Checks one character at a time. The spread splits by code point, so a character outside the
 * basic plane isn't torn in two.
 */
export const filterUsername = (text: string) => [...withoutSpace(text)].filter(isValidName).join('')

/** The texts of a profile, each with the setting that allows a change, the text for when it doesn't, and its check. */
export const fields = {
  realname: {
    setting: 'Accounts_AllowRealNameChange',
    refusal: 'RealName_Change_Disabled',
    mistakeIn: (name: string) => !name.trim() && t('Invalid_name'),
  },
  statusText: {
    setting: 'Accounts_AllowUserStatusMessageChange',
    refusal: 'StatusMessage_Change_Disabled',
    mistakeIn: (text: string) => text.length > maxStatusLength && t('StatusMessage_Too_Long'),
  },
  username: {
    setting: 'Accounts_AllowUsernameChange',
    refusal: 'Username_Change_Disabled',
    mistakeIn: (username: string) => !isValidName(username) && t('error-invalid-username'),
  },
  email: {
    setting: 'Accounts_AllowEmailChange',
    refusal: 'Email_Change_Disabled',
    mistakeIn: (address: string) => !emailPattern.test(address) && t('Invalid_email'),
  },
} as const

export type FieldName = keyof typeof fields

/**
 * Keeps the order of the table, which decides the refusal that is shown first when several changes
 * aren't allowed.
 */
export const fieldNames = Object.keys(fields) as FieldName[]

/** Reactive. */
export const storedTexts = (): Record<FieldName, string> => {
  // Without a user every text is empty, so callers need no check of their own. Only the first
  // email counts.
  const { name, statusText, username, emails } = ownUser() ?? {}
  return {
    realname: name ?? '',
    statusText: statusText ?? '',
    username: username ?? '',
    email: emails?.[0]?.address ?? '',
  }
}
