/*
 * Turns values of unknown shape, from the server or the browser's storage, into typed records.
 * Small checks are combined from the bottom up: the parts of attachments, links, polls and calls
 * go into the message shape, which the room shape uses again for a room's last message. A field
 * that fails its check is left out, but a record that lacks a required field comes back as
 * undefined. Two limits span nested checks: a count that starts anew for each message, and `depth`
 * for attachments within attachments.
 */
import {
  type Check,
  counted,
  countingAnew,
  date,
  fileName,
  listOf,
  mapOf,
  number,
  paragraph,
  passing,
  record,
  type Shape,
  title,
  whole,
  wholeObject,
  wholeText,
} from '../../platform/checks'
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

export * from '../../platform/checks'

const titles = listOf(title)
/**
 * No field is required, so a mention of `{ name: 1 }` comes out as `{ name: '1' }`, without the
 * `_id` that the type promises.
 */
export const person = record<UserRef>([
  [wholeText, '_id'],
  [title, 'username', 'name'],
])
const named = record<{ _id: string; name: string }>([
  [wholeText, '_id'],
  [title, 'name'],
])
const file = record<{ _id: string; name: string }>([
  [wholeText, '_id'],
  [fileName, 'name'],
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
/**
 * An entry without a `url` is dropped from its list, whereas a bad `meta` or `headers` costs only
 * that field.
 */
const urlEntry = record<UrlEntry>(
  [
    [wholeText, 'url', 'source'],
    [meta, 'meta'],
    [record<NonNullable<UrlEntry['parsedUrl']>>([[title, 'host', 'protocol']]), 'parsedUrl'],
    [record<NonNullable<UrlEntry['headers']>>([[title, 'contentType']]), 'headers'],
  ],
  ['url'],
)

/** Attachments and previews. */
const heavy = (check: Check) => counted(check, 5)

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
/**
 * Nested attachments are checked through an arrow function because `attachment` is a constant
 * defined further down: naming it directly would throw while this module loads. The small parts in
 * the lists are counted too, so that they can't grow without limit inside a single attachment.
 */
const anyAttachment = record<AttachmentRecord>([
  [title, 'title', 'author_name', 'type', 'color', 'button_alignment'],
  [title, 'image_type', 'audio_type', 'video_type'],
  [paragraph, 'pretext'],
  [wholeText, 'text', 'description', 'author_link', 'author_icon', 'message_link', 'title_link', 'thumb_url'],
  [wholeText, 'image_url', 'image_preview', 'audio_url', 'video_url'],
  [mapOf(wholeText), 'translations'],
  [date, 'ts'],
  [listOf(counted(field)), 'fields'],
  [listOf(counted(action)), 'actions'],
  [listOf(counted(label)), 'labels'],
  [listOf(record()), 'faces'],
  [titles, 'mrkdwn_in', 'colors', 'logos'],
  [listOf(heavy((nested) => attachment(nested))), 'attachments'],
])

/** How deep quotes may stand in quotes. Far more would overflow the stack where they are drawn. */
const deepest = 50
/**
 * Shared by the nested calls of `attachment`, since a check receives only the value and not the
 * level it stands at.
 */
let depth = 0

const attachment: Check = (value) => {
  // The outermost attachment runs at depth 0 and the fiftieth at 49. The next one finds 50 and is
  // left out of its list, while those around it stay.
  if (depth >= deepest) return undefined
  depth++
  const checked = anyAttachment(value)
  depth--
  const isFile = checked?.type === 'file' || checked?.title_link_download
  // Without a title the inner spread adds nothing, so no `title` key with the value undefined
  // appears.
  return isFile ? { ...checked, ...(checked.title && { title: fileName(checked.title) }) } : checked
}

const choice = record<Poll['choices'][number]>(
  [
    [title, 'id', 'value'],
    [titles, 'usernames'],
  ],
  ['id'],
)
/**
 * A duration needs both numbers: `{ hours: 'x', minutes: 0 }` is dropped as a whole, and the poll
 * stays without it.
 */
const poll = record<Poll>([
  [title, 'question'],
  [listOf(counted(choice)), 'choices'],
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

/**
 * Kept apart from the required fields because `lastMessage` of a room uses the same shape with
 * none. There `{ msg: 1, ts: 'x' }` becomes `{ msg: '1' }`, where a message with such a date would
 * be refused.
 */
const messageShape: Shape<MessageRecord> = [
  [wholeText, '_id', 'rid', 'tmid', 'drid', 'msg', 'otrAck', 'avatar'],
  [title, 't', 'alias', 'emoji', 'alert', 'role'],
  [mapOf(wholeText), 'translations'],
  [date, 'ts', '_updatedAt', 'editedAt', 'tlm', 'dlm'],
  [number, 'tcount', 'dcount'],
  [person, 'u', 'editedBy'],
  [file, 'file'],
  [listOf(person), 'mentions', 'starred'],
  [listOf(named), 'channels'],
  [listOf(wholeText), 'replies'],
  [listOf(heavy(attachment)), 'attachments'],
  [listOf(heavy(urlEntry)), 'urls'],
  [poll, 'poll'],
  [call, 'cvpCall'],
  [checkNavigation, 'navigation'],
  [mapOf(counted(record<Reaction>([[titles, 'usernames', 'names']], ['usernames']))), 'reactions'],
  [mapOf(counted(actionLink)), 'actionLinks'],
  [record<{ coordinates: number[] }>([[listOf(number), 'coordinates']], ['coordinates']), 'location'],
  // Blocks take the place of the text, so an empty list must count as none. They are checked where they are drawn.
  [(value) => (Array.isArray(value) && value.length > 0 ? passing(wholeObject, value) : undefined), 'blocks'],
]

/**
 * Without the new count for each message, one with many attachments would use up what the
 * following ones may hold.
 */
const message = countingAnew(record<MessageRecord>(messageShape, ['_id', 'rid', 'ts']))

export const checkMessage: Check<MessageRecord> = (value) => {
  const checked = message(value)
  // Callers can rely on `msg` and `u` being there, though `u._id` may be empty. A refused message
  // stays undefined.
  return checked && { ...checked, msg: checked.msg ?? '', u: checked.u ?? { _id: '' } }
}

const streamingOptions = record([
  [title, 'type'],
  [wholeText, 'id', 'url', 'thumbnail', 'message'],
])

type AnyRoom = RoomRecord & SubscriptionRecord

/**
 * Serves rooms and subscriptions alike, which differ only in their required fields. `sysMes` is
 * tested by its type because `false` is a valid value that has to survive.
 */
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
  [countingAnew(record(messageShape)), 'lastMessage'],
]

export const checkRoom: Check<RoomRecord> = record<AnyRoom>(roomShape, ['_id', 't'])

/**
 * Unlike a room, a subscription is useless without `rid`, by which its room is found.
 */
export const checkSubscription: Check<SubscriptionRecord> = record<AnyRoom>(roomShape, ['_id', 'rid', 't'])

export const checkPermission = record<PermissionRecord>([[titles, 'roles']], ['_id'])

/** What every record of a cached collection needs, a removed one too. */
export const checkCached = record<{ _id: string; _updatedAt?: Date; _deletedAt?: Date }>(
  [[date, '_updatedAt', '_deletedAt']],
  ['_id'],
  whole,
)

/** What the browser keeps of a cached collection. */
export interface Stored {
  /**
   * Sent to the server as the start of the next sync, and also decides whether the stored records
   * are too old to use.
   */
  updatedAt: Date
  version: number
  /**
   * Has to equal the mark of the current login, or the stored records are ignored. Collections
   * that don't belong to a user have none.
   */
  token?: string
  /**
   * Still unchecked: each collection applies its own check when it loads them.
   */
  records: unknown[]
}

/**
 * The list is passed on with its invalid entries, because `loadFromCache` compares its length with
 * the number of valid records and turns to the server if any are lost.
 */
export const checkStored = record<Stored>(
  [
    [date, 'updatedAt'],
    [number, 'version'],
    [(value) => (Array.isArray(value) ? value : undefined), 'records'],
  ],
  ['updatedAt', 'version', 'records'],
)
