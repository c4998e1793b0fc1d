import type {
  ActionLink,
  AttachmentAction,
  AttachmentField,
  AttachmentRecord,
  ImageLabel,
  MessageRecord,
  PermissionRecord,
  Reaction,
  RoomRecord,
  SubscriptionRecord,
  UrlEntry,
  UserRef,
} from './records'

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
const upTo =
  (length: number): Check<string> =>
  (value) =>
    typeof value === 'string' || typeof value === 'number' ? String(value).slice(0, length).toWellFormed() : undefined

/** A name, a title or a label. */
export const title = upTo(1000)
export const paragraph = upTo(5000)
export const wholeText = upTo(Number.POSITIVE_INFINITY)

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

const titles = listOf(title)
export const person = record<UserRef>([
  [wholeText, '_id'],
  [title, 'username', 'name'],
])
const named = record<{ _id: string; name: string }>([
  [wholeText, '_id'],
  [title, 'name'],
])

type Meta = NonNullable<UrlEntry['meta']>
type Poll = NonNullable<MessageRecord['poll']>
type Call = NonNullable<MessageRecord['cvpCall']>
type Navigation = NonNullable<MessageRecord['navigation']>

/** Page metadata consists of strings and a few flags. */
const meta = record<Meta>(
  [
    [paragraph, 'description', 'ogDescription', 'twitterDescription', 'oembedDescription'],
    [wholeText, 'ogImage', 'twitterImage', 'msapplicationTileImage', 'twitterPlayer', 'twitterPlayerStream'],
    [wholeText, 'oembedUrl', 'oembedAuthorUrl', 'oembedProviderUrl', 'oembedHtml'],
  ],
  [],
  (value) => (value === true ? 'true' : title(value)),
)
const urlEntry = record<UrlEntry>(
  [
    [wholeText, 'url', 'source'],
    [meta, 'meta'],
    [record<NonNullable<UrlEntry['parsedUrl']>>([[title, 'host', 'protocol']]), 'parsedUrl'],
    [record<NonNullable<UrlEntry['headers']>>([[title, 'contentType']]), 'headers'],
  ],
  ['url'],
)

const field = record<AttachmentField>([
  [title, 'title', 'type'],
  [wholeText, 'value'],
])
const action = record<AttachmentAction>([
  [title, 'type', 'text', 'msg_processing_type'],
  [wholeText, 'msg', 'url', 'image_url'],
])
// Image recognition gives texts, others give labels with colours.
const label: Check = (value) => title(value) ?? record<ImageLabel>([[title, 'label', 'bgColor', 'fontColor']])(value)
const attachment: Check = record<AttachmentRecord>([
  [title, 'title', 'author_name', 'type', 'color', 'audio_type', 'video_type', 'button_alignment'],
  [paragraph, 'pretext'],
  [wholeText, 'text', 'description', 'author_link', 'author_icon', 'message_link', 'title_link', 'thumb_url'],
  [wholeText, 'image_url', 'image_preview', 'audio_url', 'video_url'],
  [mapOf(wholeText), 'translations'],
  [date, 'ts'],
  [listOf(field), 'fields'],
  [listOf(action), 'actions'],
  [listOf(label), 'labels'],
  [listOf(record()), 'faces'],
  [titles, 'mrkdwn_in', 'colors', 'logos'],
  [listOf((nested) => attachment(nested)), 'attachments'],
])

const choice = record<Poll['choices'][number]>(
  [
    [title, 'id', 'value'],
    [titles, 'usernames'],
  ],
  ['id'],
)
const poll = record<Poll>([
  [title, 'question'],
  [listOf(choice), 'choices'],
  [record<NonNullable<Poll['duration']>>([[number, 'hours', 'minutes']], ['hours', 'minutes']), 'duration'],
])

const call = record<Call>([
  [title, 'id', 'status'],
  [date, 'startedAt', 'endedAt'],
  [listOf(person), 'activeUsers', 'joinedUsers'],
])

const page = record<NonNullable<Navigation['page']>>([
  [title, 'title'],
  [record([[wholeText, 'href']]), 'location'],
])
/** A visitor's browser wrote it. */
export const checkNavigation = record<Navigation>([[page, 'page']])

const actionLink = record<ActionLink>([
  [title, 'label', 'i18nLabel', 'icon', 'method_id'],
  [whole, 'params'],
])

const messageShape: Shape<MessageRecord> = [
  [wholeText, '_id', 'rid', 'tmid', 'drid', 'msg', 'otrAck', 'avatar'],
  [title, 't', 'alias', 'emoji', 'alert', 'role'],
  [mapOf(wholeText), 'translations'],
  [date, 'ts', '_updatedAt', 'editedAt', 'tlm', 'dlm'],
  [number, 'tcount', 'dcount'],
  [person, 'u', 'editedBy'],
  [named, 'file'],
  [listOf(person), 'mentions', 'starred'],
  [listOf(named), 'channels'],
  [listOf(wholeText), 'replies'],
  [listOf(attachment), 'attachments'],
  [listOf(urlEntry), 'urls'],
  [poll, 'poll'],
  [call, 'cvpCall'],
  [checkNavigation, 'navigation'],
  [mapOf(record<Reaction>([[titles, 'usernames', 'names']], ['usernames'])), 'reactions'],
  [mapOf(actionLink), 'actionLinks'],
  [record<{ coordinates: number[] }>([[listOf(number), 'coordinates']], ['coordinates']), 'location'],
  // Blocks take the place of the text, so an empty list must count as none. They are checked where they are drawn.
  [(value) => (Array.isArray(value) && value.length > 0 ? passing(wholeObject, value) : undefined), 'blocks'],
]

const message = record<MessageRecord>(messageShape, ['_id', 'rid', 'ts'])

export const checkMessage: Check<MessageRecord> = (value) => {
  const checked = message(value)
  return checked && { ...checked, msg: checked.msg ?? '', u: checked.u ?? { _id: '' } }
}

const streamingOptions = record([
  [title, 'type'],
  [wholeText, 'id', 'url', 'thumbnail', 'message'],
])

type AnyRoom = RoomRecord & SubscriptionRecord

const roomShape: Shape<AnyRoom> = [
  [wholeText, '_id', 'rid', 'prid', 'e2eKeyId', 'E2EKey'],
  // The room's settings save them back.
  [wholeText, 'name', 'fname', 'topic', 'description', 'announcement'],
  [title, 't'],
  [date, 'ts', '_updatedAt', 'lm', 'ls', 'jitsiTimeout'],
  [number, 'unread', 'userMentions', 'groupMentions', 'usersCount'],
  [person, 'u', 'v', 'servedBy'],
  [call, 'cvpCall'],
  [streamingOptions, 'streamingOptions'],
  [record([[title, 'callback', 'style']]), 'announcementDetails'],
  [titles, 'usernames', 'muted', 'unmuted', 'roles', 'ignored', 'tunread', 'tags'],
  [mapOf(wholeText), 'livechatData'],
  [(value) => (typeof value === 'boolean' ? value : titles(value)), 'sysMes'],
  [record(messageShape), 'lastMessage'],
]

export const checkRoom: Check<RoomRecord> = record<AnyRoom>(roomShape, ['_id', 't'])

export const checkSubscription: Check<SubscriptionRecord> = record<AnyRoom>(roomShape, ['_id', 'rid', 't'])

export const checkPermission = record<PermissionRecord>([[titles, 'roles']], ['_id'])

/** What every record of a cached collection needs, a removed one too. */
export const checkCached = record<{ _id: string; _updatedAt?: Date; _deletedAt?: Date }>(
  [[date, '_updatedAt', '_deletedAt']],
  ['_id'],
  whole,
)
