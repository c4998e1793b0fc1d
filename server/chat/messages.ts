import type { MessageRecord, SubscriptionRecord, UserRef } from '../../client/foundation/data/records'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import type { Data } from '../core/data'
import { actionNotAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { userRef } from './users'

export type Draft = Pick<MessageRecord, 'rid' | 'msg' | 'u'> & Partial<MessageRecord>

declare module '../core/hooks' {
  interface ServerHooks {
    /** Any new message, system messages included. Handlers may change the draft. */
    beforeMessagePosted(draft: Draft): void
    messagePosted(message: MessageRecord): void
  }
}

/** Encrypted messages and polls have a type too, but users wrote them. */
export const isSystemMessage = ({ t }: MessageRecord) =>
  t !== undefined && t !== 'e2e' && t !== 'vylo_poll' && t !== 'otr'

/** The users and channels that a text mentions. "@all" and "@here" count as users. */
export const parseMentions = (data: Data, text: string) => {
  const mentions: UserRef[] = []
  for (const [, username] of text.matchAll(/(?<![\w@])@([\w.-]+)/g)) {
    if (['all', 'here'].includes(username)) mentions.push({ _id: username, username })
    const user = data.users.findOne({ username })
    if (user) mentions.push({ _id: user._id, username, name: user.name })
  }
  const channels = [...text.matchAll(/(?<![\w#])#([\w.-]+)/g)].flatMap(([, name]) => {
    const room = data.rooms.findOne({ name, t: 'c' })
    return room ? [{ _id: room._id, name }] : []
  })
  return { mentions, channels }
}

/** The attachment that shows a quoted message. */
export const quote = ({ msg, u, ts, attachments }: MessageRecord, message_link: string) => ({
  text: msg,
  author_name: u.username,
  author_icon: `/avatar/${u.username}`,
  message_link,
  ts,
  attachments,
})

/** Whoever is no user, such as a visitor, quotes only within the room. */
const mayQuote = (data: Data, { u, rid }: Draft, from: string) =>
  from === rid ||
  data.subscriptions.findOne({ rid: from, 'u._id': u._id }) ||
  (data.users.findOne(u._id) && data.rooms.findOne(from)?.t === 'c')

/** The messages to which a draft links, as far as its author may read them. */
export const parseQuotes = (data: Data, draft: Draft) => {
  const quoted = [...draft.msg.matchAll(/\[ \]\(([^)\s]+[?&]msg=([\w-]+))\)/g)].flatMap(([, link, id]) => {
    const message = data.messages.findOne(id)
    return message && mayQuote(data, draft, message.rid) ? [quote(message, link)] : []
  })
  return quoted.length > 0 ? { attachments: quoted } : {}
}

const unreadChange = ({ u, t }: SubscriptionRecord, mentions: UserRef[]) => {
  const byName = mentions.some(({ _id }) => _id === u._id)
  const asGroup = mentions.some(({ _id }) => _id === 'all' || _id === 'here')
  return {
    $set: { alert: true, open: true },
    $inc: {
      unread: Number(t === 'd' || byName || asGroup),
      userMentions: Number(byName),
      groupMentions: Number(asGroup),
    },
  }
}

/** Stores a message, and marks its room as unread for the other members. It checks no permission. */
export const postMessage = ({ data, hooks }: Server, fields: Draft) => {
  const draft: Draft = { ...fields, u: userRef(fields.u) }
  if (!draft.t) Object.assign(draft, parseMentions(data, draft.msg))
  const quotes = parseQuotes(data, draft).attachments
  if (quotes) draft.attachments = [...(draft.attachments ?? []), ...quotes]
  hooks.run('beforeMessagePosted', draft)
  const message = data.messages.insert({ ts: new Date(), ...draft })
  const { rid, u, mentions = [] } = message
  data.rooms.update(rid, { $set: { lm: message.ts, lastMessage: message }, $inc: { msgs: 1 } })
  if (!isSystemMessage(message)) {
    for (const subscription of data.subscriptions.find({ rid, 'u._id': { $ne: u._id } })) {
      data.subscriptions.update(subscription._id, unreadChange(subscription, mentions))
    }
  }
  hooks.run('messagePosted', message)
  return message
}

/** After messages have been removed. */
export const recountMessages = (data: Data, rid: string, removed: number) => {
  const [lastMessage] = data.messages.find({ rid }, { sort: { ts: -1 }, limit: 1 })
  data.rooms.update(rid, { $set: { lastMessage }, $inc: { msgs: -removed } })
}

/** A system message of the given type, such as "uj" when `user` has joined. */
export const postSystemMessage = (
  server: Server,
  rid: string,
  t: string,
  msg: string,
  user: UserRef,
  more?: Partial<MessageRecord>,
) => postMessage(server, { rid, t, msg, u: user, ...more })

/** Throws unless the caller may post in the room, which it returns. */
export const requireWritableRoom = (caller: Caller, rid: unknown) => {
  caller.requireUser()
  const room = caller.requireRoom(rid)
  const supervises = room.t === 'l' && room.open && caller.hasPermission('view-livechat-rooms')
  if (!supervises) caller.requireMember(rid)
  const username = caller.requireUser().username!
  const mayWrite = !room.ro || room.unmuted?.includes(username) || caller.hasPermission('post-readonly', room._id)
  const { blocked, blocker } = caller.subscription(room._id) ?? {}
  if (room.archived || room.muted?.includes(username) || blocked || blocker || !mayWrite) {
    throw new ServerError('error-not-allowed', 'You may not write in this room')
  }
  return room
}

/** Returns a message that a user wrote in one of the caller's rooms. */
export const requireUserMessage = ({ data }: Server, caller: Caller, id: unknown) => {
  check(id, 'string')
  const message = data.messages.findOne(id)
  if (!message) throw new ServerError('error-message-not-found', 'Message not found')
  caller.requireMember(message.rid)
  // The notice of a new discussion shows as its creator's message, with all actions.
  if (isSystemMessage(message) && message.t !== 'discussion-created') {
    throw actionNotAllowed('Message_editing')
  }
  return message
}
