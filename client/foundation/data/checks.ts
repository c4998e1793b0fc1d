import type { MessageRecord, PermissionRecord, RoomRecord, SubscriptionRecord, UserRef } from './records'

/**
 * Records from the server are checked once, where they enter, so that all other code can trust their types. A field of
 * the wrong type is converted or left out; a record that lacks what identifies it is dropped.
 */

/** Returns the value in its proper type, or undefined if it is unusable. */
export type Check<T = unknown> = (value: unknown) => T | undefined

/** Half an emoji, as a cut may leave it, becomes a placeholder: an address that is made of it would throw. */
const upTo =
  (length: number): Check<string> =>
  (value) =>
    typeof value === 'string' || typeof value === 'number' ? String(value).slice(0, length).toWellFormed() : undefined

export const text = upTo(Number.POSITIVE_INFINITY)

/**
 * A name or a title that is only shown: thousands of letters, or of accents on one, can take seconds to lay out. One that
 * identifies something, or that a form saves back, is a `text`.
 */
export const title = upTo(1000)
export const paragraph = upTo(5000)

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

/** `shape` pairs a check with the names of its fields. Fields that it doesn't name pass as they are. */
export const record = <T>(shape: [Check, string][] = [], required: string[] = []): Check<T> => {
  const checks = new Map(shape.flatMap(([check, names]) => names.split(' ').map((name) => [name, check])))
  const convert = (value: object) => {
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
  return (value) => {
    try {
      return value && typeof value === 'object' ? convert(value) : undefined
    } catch (error) {
      console.warn(error)
      return undefined
    }
  }
}

/** An object whose keys are names that the server chooses. */
export const mapOf =
  (check: Check): Check =>
  (value) => {
    const entries = Object.entries(value instanceof Object ? value : {}).map(([key, item]) => [key, check(item)])
    return Object.fromEntries(entries.filter(([, item]) => item !== undefined))
  }

const texts = listOf(text)
const objects = listOf(record())
const named = record([[text, '_id username name']])
export const person = record<UserRef>([
  [text, '_id username'],
  [title, 'name'],
])

/** Page metadata consists of strings and a few flags. */
const meta = mapOf((value) => (value === true ? 'true' : text(value)))
const shownMeta = record([
  [title, 'title pageTitle ogTitle twitterTitle oembedTitle oembedAuthorName oembedProviderName'],
  [paragraph, 'description ogDescription twitterDescription oembedDescription'],
])
const urlEntry = record(
  [
    [text, 'url source'],
    [(value) => shownMeta(meta(value)), 'meta'],
    [record([[text, 'host protocol']]), 'parsedUrl'],
    [record([[text, 'contentType']]), 'headers'],
  ],
  ['url'],
)

const field = record([
  [title, 'title'],
  [text, 'value type'],
])
const action = record([
  [title, 'text'],
  [text, 'type image_url url msg msg_processing_type'],
])
const attachment: Check = record([
  [
    text,
    'text description type color author_link author_icon message_link title_link thumb_url image_url image_preview',
  ],
  [text, 'audio_url audio_type video_url video_type button_alignment'],
  [title, 'title author_name'],
  [paragraph, 'pretext'],
  [date, 'ts'],
  [listOf(field), 'fields'],
  [listOf(action), 'actions'],
  [objects, 'faces'],
  // Image recognition gives texts, others give labels with colours.
  [listOf((label) => text(label) ?? record()(label)), 'labels'],
  [texts, 'mrkdwn_in colors logos'],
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

const call = record([
  [text, 'id status'],
  [date, 'startedAt endedAt'],
  [listOf(person), 'activeUsers joinedUsers'],
])

const page = record([
  [title, 'title'],
  [record([[text, 'href']]), 'location'],
])
/** A visitor's browser wrote it. */
export const checkNavigation = record<{ page?: { title?: string; location?: { href?: string } } }>([[page, 'page']])

const messageShape: [Check, string][] = [
  [text, '_id rid msg t avatar emoji alert role tmid drid'],
  [title, 'alias'],
  [date, 'ts _updatedAt editedAt tlm dlm'],
  [number, 'tcount dcount'],
  [person, 'u editedBy'],
  [named, 'file'],
  [listOf(person), 'mentions starred'],
  [listOf(named), 'channels'],
  [texts, 'replies'],
  [listOf(attachment), 'attachments'],
  [listOf(urlEntry), 'urls'],
  [poll, 'poll'],
  [call, 'cvpCall'],
  [checkNavigation, 'navigation'],
  [mapOf(record([[texts, 'usernames names']], ['usernames'])), 'reactions'],
  [mapOf(record([[text, 'label i18nLabel icon method_id']])), 'actionLinks'],
  [record([[listOf(number), 'coordinates']], ['coordinates']), 'location'],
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
  [date, 'ts _updatedAt lm ls jitsiTimeout'],
  [number, 'unread userMentions groupMentions usersCount'],
  [person, 'u v servedBy'],
  [call, 'cvpCall'],
  [record([[text, 'type id url thumbnail message']]), 'streamingOptions'],
  [record([[text, 'callback style']]), 'announcementDetails'],
  [texts, 'usernames muted unmuted roles ignored tunread tags'],
  [mapOf(text), 'livechatData'],
  [(value) => (typeof value === 'boolean' ? value : texts(value)), 'sysMes'],
  [record(messageShape), 'lastMessage'],
]

export const checkRoom = record<RoomRecord>(roomShape, ['_id', 't'])

export const checkSubscription = record<SubscriptionRecord>(roomShape, ['_id', 'rid', 't'])

export const checkPermission = record<PermissionRecord>([[texts, 'roles']], ['_id'])

/** What every record of a cached collection needs, a removed one too. */
export const checkCached = record<{ _id: string }>([[date, '_updatedAt _deletedAt']], ['_id'])
