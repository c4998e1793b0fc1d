/*
 * Builds the checks for what the server sends by nesting smaller ones: an entry of a shape pairs
 * one check with the names of the fields that it applies to. The checks for senders, attachments
 * and triggers stay private and are built into the exported ones, so a change to the one for
 * senders reaches messages, queue messages and rooms alike. The configuration reuses the exported
 * checks for agent, room and visitor, which therefore have to be defined before it.
 */
import {
  type Check,
  counted,
  countingAnew,
  date,
  fileName,
  listOf,
  number,
  paragraph,
  record,
  type Shape,
  title,
  wholeText,
} from '../../client/platform/checks'
import type {
  Agent,
  Attachment,
  Config,
  ConfigAnswer,
  Department,
  Message,
  QueueInfo,
  Room,
  RoomEvent,
  Sender,
  Trigger,
  TriggerAction,
  Visitor,
} from './records'

/** Whatever the server sends passes here, so that a bad record, or a bad field, costs only itself. */

const sender = record<Sender>([
  [wholeText, '_id'],
  [title, 'username', 'name'],
])

/**
 * This check and `quoted` need each other. The arrow function reads `quoted` only when a value is
 * checked; naming it directly would throw while the module loads, as the constant has no value
 * yet. The written type is needed because TypeScript can't infer one from a circle.
 */
const attachment: ReturnType<typeof record<Attachment>> = record<Attachment>([
  [wholeText, 'audio_url', 'video_url', 'image_url', 'title_link', 'message_link', 'tmid', 'text'],
  [fileName, 'title'],
  [paragraph, 'description'],
  [listOf((nested) => quoted(nested)), 'attachments'],
])
/** Quotes may hold quotes, each with a whole text. */
const quoted = counted(attachment, 25)

/**
 * Gives text instead of a `Date`, always in UTC, so that times can be compared as strings: the
 * epoch becomes "1970-01-01T00:00:00.000Z". What `date` turns into undefined stays undefined.
 */
const time: Check<string> = (value) => (date(value) as Date | undefined)?.toISOString()

export const checkMessage = countingAnew(
  record<Message>(
    [
      [wholeText, '_id', 'rid', 'msg', 'tmid'],
      [title, 't'],
      [time, 'ts'],
      [sender, 'u'],
      [listOf(quoted), 'attachments'],
    ],
    ['_id', 'ts'],
  ),
)

const agentShape: Shape<Agent> = [
  [wholeText, '_id'],
  [title, 'username', 'name', 'status'],
  [listOf(record()), 'emails', 'phone'],
  [record(), 'customFields'],
]

/** A hidden agent has no name, whatever else the server sends. */
const unlessHidden =
  <T extends Agent>(check: Check<T>): Check<Agent> =>
  (value) => {
    // The flag is read from the checked value, and a new object replaces it, so even `_id` is
    // dropped: a checked { _id: 'a', hiddenInfo: true } leaves { hiddenInfo: true }. A value that
    // fails the check stays undefined.
    const agent = check(value)
    return agent?.hiddenInfo ? { hiddenInfo: true } : agent
  }

const queueShape: Shape<QueueInfo> = [
  [number, 'spot', 'estimatedWaitTimeSeconds'],
  [
    record([
      [wholeText, 'text'],
      [sender, 'user'],
    ]),
    'message',
  ],
]

/** An agent and a place in the queue have no field in common. */
export const checkRoomEvent = record<unknown>([
  [title, 'type', 'status'],
  [unlessHidden(record<Agent & QueueInfo>([...agentShape, ...queueShape])), 'data'],
]) as Check<RoomEvent>

export const checkDeleted = record<Pick<Message, '_id'>>([[wholeText, '_id']], ['_id'])

export const checkRoom = record<Room>(
  [
    [wholeText, '_id', 'departmentId'],
    [sender, 'servedBy'],
  ],
  ['_id'],
)

export const checkVisitor = record<Visitor>(
  [
    [wholeText, '_id', 'token', 'username'],
    [listOf(record([[wholeText, 'address']])), 'visitorEmails'],
  ],
  ['_id'],
)

const texts = record<Config['messages']>([], [], wholeText)

const trigger = record<Trigger>(
  [
    [wholeText, '_id'],
    [listOf(record([[wholeText, 'name', 'value']], ['name', 'value'])), 'conditions'],
    [listOf(record<TriggerAction>([[record([[wholeText, 'msg']]), 'params']], ['name', 'params'])), 'actions'],
  ],
  ['_id', 'conditions', 'actions'],
)

/**
 * Wrapped like the agent in a room event, so that a hidden agent stays nameless by either way.
 */
export const checkAgent = unlessHidden(record<Agent>(agentShape))

export const checkConfig = record<ConfigAnswer>([
  [record(), 'settings'],
  [texts, 'theme', 'messages', 'resources'],
  [listOf(trigger), 'triggers'],
  [listOf(record<Department>([[wholeText, '_id', 'name']], ['_id', 'name'])), 'departments'],
  [checkAgent, 'agent'],
  [checkRoom, 'room'],
  [checkVisitor, 'guest'],
  [record<QueueInfo>(queueShape), 'queueInfo'],
])
