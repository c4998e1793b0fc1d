/*
 * Looks for a fault in a setting's value before it is sent, and answers with a text only when
 * there is one, so it also serves as a predicate.
 */
import { t } from '../../foundation/language/texts'
import type { PrivateSetting } from './records'

const isJSON = (text: string) => {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

/** Why a value can't be saved. */
export const mistakeIn = ({ value, code }: PrivateSetting) => {
  if (Number.isNaN(value)) return t('Enter_a_whole_number')
  // Blank text passes, because trim() leaves an empty string, which is falsy.
  const isBroken = code === 'application/json' && typeof value === 'string' && value.trim() && !isJSON(value)
  return isBroken ? t('This_is_no_valid_JSON') : undefined
}
