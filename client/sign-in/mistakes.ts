import { settings } from '../foundation/settings'
import type { Mistake } from './controls'
import { type CustomField, customFields } from './customFields'

/** Anywhere in the text: whether it can be reached shows when a letter does. */
const address = /\b[A-Z0-9._%+-]+@[A-Z0-9.-]+\.[A-Z]+\b/i

const isEmpty = (text: string) => text === ''

const customMistake = (text: string, { required, minLength, maxLength }: CustomField = {}): Mistake | undefined => {
  if (required && isEmpty(text)) return ['Field_required']
  if (maxLength && text.length > maxLength) return ['Max_length_is', maxLength]
  if (minLength && text.length < minLength) return ['Min_length_is', minLength]
}

/** What is wrong with the fields that the form shows, by their names. */
export const findMistakes = (fields: Record<string, string>) => {
  const mistakes: Record<string, Mistake> = {}
  const refuse = (name: string, isWrong: (text: string) => boolean, key: string) => {
    if (name in fields && isWrong(fields[name])) mistakes[name] = [key]
  }
  refuse('email', (text) => !address.test(text), 'Invalid_email')
  refuse('emailOrUsername', isEmpty, 'Invalid_email')
  refuse('pass', isEmpty, 'Invalid_pass')
  if (settings.get('Accounts_RequireNameForSignUp')) refuse('name', isEmpty, 'Invalid_name')
  refuse('confirm-pass', (text) => text !== fields.pass, 'Invalid_confirm_pass')
  refuse('reason', isEmpty, 'Invalid_reason')
  // One at a time of those that an administrator has added.
  for (const [name, text] of Object.entries(fields)) {
    const mistake = customMistake(text, customFields()[name])
    if (mistake) return { ...mistakes, [name]: mistake }
  }
  return mistakes
}
