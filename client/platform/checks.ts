import { withoutSurplusAccents } from './heavyTexts'

/**
 * Records from the server are checked once, where they enter, so that all other code can trust their types. A field of
 * the wrong type is converted or left out, as is `null`; a record that lacks what identifies it is dropped.
 *
 * The browser takes seconds to lay out thousands of letters, or of accents on one. So each text of a record is cut to a
 * title's length, also in the fields that its check doesn't name, and only what is needed whole is said to be: message
 * texts, cipher texts, ids, addresses, and what a form or an app gets back. Whoever draws those cuts them there. A new
 * kind of record needs no more than
 *
 *     const checkTag = record<Tag>([[wholeText, '_id'], [listOf(title), 'departments']], ['_id'])
 */

/** Returns the value in its proper type, or undefined if it is unusable. */
export type Check<T = unknown> = (value: unknown) => T | undefined

/** Half an emoji, as a cut may leave it, becomes a placeholder: an address that is made of it would throw. */
export const wholeText: Check<string> = (value) =>
  typeof value === 'string' || typeof value === 'number' ? String(value).toWellFormed() : undefined

const upTo =
  (length: number): Check<string> =>
  (value) => {
    const text = wholeText(typeof value === 'string' ? value.slice(0, length) : value)
    return text && withoutSurplusAccents(text)
  }

const line = upTo(1000)
/** A name, a title or a label. Without the signs that turn letters round. */
export const title: Check<string> = (value) => line(value)?.replace(/[\u202D\u202E]/g, '')
/**
 * Without any sign that decides where a text begins: "photo\u202Egpj.exe" would look like a picture. Other texts need
 * some of them, to mix languages.
 */
export const fileName: Check<string> = (value) =>
  line(value)?.replace(/[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, '')
export const paragraph = upTo(5000)

/** Any value, as it was sent. */
export const whole: Check = (value) => value
export const wholeObject: Check<object> = (value) => (value instanceof Object ? value : undefined)

export const number: Check = (value) => (Number.isFinite(value) ? value : undefined)

export const date: Check = (value) => {
  const time = typeof value === 'string' || typeof value === 'number' ? new Date(value) : value
  return time instanceof Date && !Number.isNaN(time.getTime()) ? time : undefined
}

/** The items of a list that pass. */
export const passing = <T>(check: Check<T>, items: unknown[]) => items.map(check).filter((item) => item !== undefined)

export const listOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) ? passing(check, value) : undefined

/** How many attachments, fields, buttons and the like one message may draw, far above what any needs. */
const most = 500
let left = most

/**
 * For the items of a list or a map. Those beyond the limit are dropped, however deep they are nested. `weight` is for
 * those that take as long to draw as several others.
 */
export const counted =
  <T>(check: Check<T>, weight = 1): Check<T> =>
  (value) => {
    left -= weight
    return left >= 0 ? check(value) : undefined
  }

/** For what is drawn as one. */
export const countingAnew =
  <T>(check: Check<T>): Check<T> =>
  (value) => {
    left = most
    return check(value)
  }

/** An object whose keys are names that the server chooses. */
export const mapOf =
  (check: Check): Check =>
  (value) => {
    const entries = Object.entries(value instanceof Object ? value : {}).map(([key, item]) => [title(key), check(item)])
    return Object.fromEntries(entries.filter(([, item]) => item !== undefined))
  }

/** Keeps the type of a value that no check names, but cuts its texts. */
const cut: Check = (value) => {
  if (typeof value === 'string') return title(value)
  if (Array.isArray(value)) return passing(cut, value)
  const isPlain = value instanceof Object && Object.getPrototypeOf(value) === Object.prototype
  return isPlain ? mapOf(cut)(value) : (value ?? undefined)
}

/** Any, where the type of the record isn't given. */
type Name<T> = unknown extends T ? string : keyof T & string

/** A check, and the names of the fields that it is for. */
export type Shape<T> = [Check, ...Name<T>[]][]

/** `others` is for the fields that the shape doesn't name. */
export const record = <T>(shape: Shape<T> = [], required: Name<T>[] = [], others = cut): Check<T> => {
  const checks = new Map<string, Check>(
    shape.flatMap(([check, ...names]) => names.map((name) => [name, check] as const)),
  )
  const convert = (value: object) => {
    const fields: Record<string, unknown> = { ...value }
    // A record has far fewer fields than its shape names, and a start checks thousands of records.
    for (const name in fields) {
      const checked = (checks.get(name) ?? others)(fields[name])
      if (checked === undefined) delete fields[name]
      else if (checked !== fields[name]) fields[name] = checked
    }
    return required.every((name) => name in fields) ? (fields as T) : undefined
  }
  return (value) => {
    try {
      return value && typeof value === 'object' ? convert(value) : undefined
    } catch (error) {
      console.warn(error)
      return undefined
    }
  }
}
