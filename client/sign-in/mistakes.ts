import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { type CustomField, customFields } from './customFields'

/** Deliberately loose: only sending an email can prove the address. */
const address = /\b[A-Z0-9._%+-]+@[A-Z0-9.-]+\.[A-Z]+\b/i

const isEmpty = (text: string) => text === ''

const customMistake = (text: string, { required, minLength, maxLength }: CustomField = {}) => {
  if (required && isEmpty(text)) return t('Field_required')
  if (maxLength && text.length > maxLength) return t('Max_length_is', maxLength)
  if (minLength && text.length < minLength) return t('Min_length_is', minLength)
}

/** Validates the visible fields and returns the errors by field name. */
export const findMistakes = (fields: Record<string, string>) => {
  const mistakes: Record<string, string> = {}
  const refuse = (name: string, isWrong: (text: string) => boolean, mistake: string) => {
    if (name in fields && isWrong(fields[name])) mistakes[name] = mistake
  }
  refuse('email', (text) => !address.test(text), t('Invalid_email'))
  refuse('emailOrUsername', isEmpty, t('Invalid_email'))
  refuse('pass', isEmpty, t('Invalid_pass'))
  if (settings.get('Accounts_RequireNameForSignUp')) refuse('name', isEmpty, t('Invalid_name'))
  refuse('confirm-pass', (text) => text !== fields.pass, t('Invalid_confirm_pass'))
  refuse('reason', isEmpty, t('Invalid_reason'))
  // Only one custom field error is reported at a time.
  for (const [name, text] of Object.entries(fields)) {
    const mistake = customMistake(text, customFields()[name])
    if (mistake) return { ...mistakes, [name]: mistake }
  }
  return mistakes
}
