import type { MessageRecord, PermissionRecord, RoomRecord, SubscriptionRecord } from './records'

/**
 * Records from the server are checked once, where they enter, so that all other code can trust their types. A field of
 * the wrong type is converted or left out; a record that lacks what identifies it is dropped.
 */

/** Returns the value in its proper type, or undefined if it is unusable. */
export type Check<T = unknown> = (value: unknown) => T | undefined

export const text: Check = (value) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : undefined

const number: Check = (value) => (Number.isFinite(value) ? value : undefined)

const date: Check = (value) => {
  const time = new Date((value ?? Number.NaN) as Date)
  return Number.isNaN(time.getTime()) ? undefined : time
}

/** The items of a list that pass. */
export const passing = <T>(check: Check<T>, items: unknown[]) => items.map(check).filter((item) => item !== undefined)

export const listOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) ? passing(check, value) : undefined

/** `shape` pairs a check with the names of its fields. Fields that it doesn't name pass as they are. */
export const record = <T>(shape: [Check, string][] = [], required: string[] = []): Check<T> => {
  const checks = new Map(shape.flatMap(([check, names]) => names.split(' ').map((name) => [name, check])))
  return (value) => {
    if (!value || typeof value !== 'object') return undefined
    const fields: Record<string, unknown> = { ...value }
    // A record has far fewer fields than its shape names, and a start checks thousands of records.
    for (const name in fields) {
      const check = checks.get(name)
      if (!check) continue
      const checked = check(fields[name])
      if (checked === undefined) delete fields[name]
      else if (checked !== fields[name]) fields[name] = checked
    }
    return required.every((name) => name in fields) ? (fields as T) : undefined
  }
}

/** An object whose keys are names that the server chooses. */
const mapOf =
  (check: Check): Check =>
  (value) => {
    const entries = Object.entries(value instanceof Object ? value : {}).map(([key, item]) => [key, check(item)])
    return Object.fromEntries(entries.filter(([, item]) => item !== undefined))
  }

const texts = listOf(text)
const objects = listOf(record())
const named = record([[text, '_id username name']])

/** Page metadata consists of strings and a few flags. */
const meta = mapOf((value) => (value === true ? 'true' : text(value)))
const urlEntry = record(
  [
    [text, 'url source'],
    [meta, 'meta'],
  ],
  ['url'],
)

const attachment: Check = record([
  [text, 'title text pretext description author_name'],
  [date, 'ts'],
  [objects, 'fields actions labels'],
  [texts, 'mrkdwn_in'],
  [listOf((nested) => attachment(nested)), 'attachments'],
])

const choice = record(
  [
    [text, 'id value'],
    [texts, 'usernames'],
  ],
  ['id'],
)
const poll = record([
  [listOf(choice), 'choices'],
  [record([[number, 'hours minutes']], ['hours', 'minutes']), 'duration'],
])

const messageShape: [Check, string][] = [
  [text, '_id rid msg t alias avatar emoji alert role tmid drid'],
  [date, 'ts _updatedAt editedAt tlm dlm'],
  [number, 'tcount dcount'],
  [named, 'u editedBy file'],
  [listOf(named), 'mentions channels starred'],
  [texts, 'replies'],
  [listOf(attachment), 'attachments'],
  [listOf(urlEntry), 'urls'],
  [poll, 'poll'],
  [mapOf(record([[texts, 'usernames names']], ['usernames'])), 'reactions'],
  [mapOf(record([[text, 'label i18nLabel icon method_id']])), 'actionLinks'],
  // Blocks take the place of the text, so an empty list must count as none.
  [(value) => (Array.isArray(value) && value.length > 0 ? objects(value) : undefined), 'blocks'],
]

const message = record<Omit<MessageRecord, 'msg' | 'u'>>(messageShape, ['_id', 'rid', 'ts'])

export const checkMessage: Check<MessageRecord> = (value) => {
  const checked = message(value)
  return checked && { msg: '', u: { _id: '' }, ...checked }
}

const roomShape: [Check, string][] = [
  [text, '_id rid t name fname prid topic description announcement'],
  [date, 'ts _updatedAt lm ls'],
  [number, 'unread userMentions groupMentions usersCount'],
  [named, 'u'],
  [texts, 'usernames muted unmuted roles ignored tunread'],
  [(value) => (typeof value === 'boolean' ? value : texts(value)), 'sysMes'],
  [record(messageShape), 'lastMessage'],
]

export const checkRoom = record<RoomRecord>(roomShape, ['_id', 't'])

export const checkSubscription = record<SubscriptionRecord>(roomShape, ['_id', 'rid', 't'])

export const checkPermission = record<PermissionRecord>([[texts, 'roles']], ['_id'])

/** What every record of a cached collection needs, a removed one too. */
export const checkCached = record<{ _id: string }>([[date, '_updatedAt _deletedAt']], ['_id'])
