import type { MessageRecord, SubscriptionRecord, UserRef } from '../../client/foundation/data/records'
import { type Caller, check, ServerError } from '../caller'
import type { Data } from '../data'
import type { Server } from '../server'

type Draft = Pick<MessageRecord, 'rid' | 'msg' | 'u'> & Partial<MessageRecord>

/** Whom and what a text names, with "@all" and "@here" as persons of these names. */
export const namedIn = (data: Data, text: string) => {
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

/** A message as it is shown below one that quotes it. */
export const quote = ({ msg, u, ts, attachments }: MessageRecord, message_link: string) => ({
  text: msg,
  author_name: u.username,
  author_icon: `/avatar/${u.username}`,
  message_link,
  ts,
  attachments,
})

/** The messages to which a text links. */
const quotedIn = (data: Data, text: string) => {
  const quoted = [...text.matchAll(/\[ \]\(([^)\s]+[?&]msg=([\w-]+))\)/g)].flatMap(([, link, id]) => {
    const message = data.messages.findOne(id)
    return message ? [quote(message, link)] : []
  })
  return quoted.length > 0 ? { attachments: quoted } : {}
}

const unreadBy = ({ u, t }: SubscriptionRecord, mentions: UserRef[]) => {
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

/** Puts a message into its room, and marks the room for those who have yet to read it. */
export const post = (data: Data, { u, ...draft }: Draft) => {
  const { _id, username, name } = u
  const named = draft.t ? undefined : namedIn(data, draft.msg)
  const quoted = quotedIn(data, draft.msg)
  const message = data.messages.insert({ ts: new Date(), ...draft, ...named, ...quoted, u: { _id, username, name } })
  data.rooms.update(message.rid, { $set: { lm: message.ts, lastMessage: message }, $inc: { msgs: 1 } })
  if (draft.tmid) {
    data.messages.update(draft.tmid, { $inc: { tcount: 1 }, $set: { tlm: message.ts }, $addToSet: { replies: _id } })
  }
  // That somebody came or went is no news.
  if (!named) return message
  for (const subscription of data.subscriptions.find({ rid: message.rid, 'u._id': { $ne: _id } })) {
    data.subscriptions.update(subscription._id, unreadBy(subscription, named.mentions))
  }
  return message
}

const minutesSince = ({ ts }: MessageRecord) => Math.floor((Date.now() - ts.getTime()) / 60_000)

export const messages = (server: Server) => {
  const { data } = server

  const checkSize = (text: string) => {
    const maxSize = Number(data.setting('Message_MaxAllowedSize'))
    const characters = new Intl.Segmenter().segment(text.replace(/:\w+:/g, ' '))
    if ([...characters].length > maxSize) {
      throw new ServerError('error-message-size-exceeded', 'Message size exceeds Message_MaxAllowedSize', { maxSize })
    }
  }

  /** A message in a room of the caller's, written by a person. */
  const findWritten = (caller: Caller, record: unknown) => {
    check(record, 'record')
    check(record._id, 'text')
    const message = data.messages.findOne(record._id)
    if (!message) throw new ServerError('error-message-not-found', 'Message not found')
    caller.requireMember(message.rid)
    if (message.t) throw new ServerError('error-action-not-allowed', 'Not allowed', { action: 'Message_editing' })
    return message
  }

  const isPast = (message: MessageRecord, setting: string) => {
    const minutes = Number(data.setting(setting))
    return minutes > 0 && minutesSince(message) > minutes
  }

  data.messages.onChange((action, message) => {
    if (action === 'removed') server.notifyRoom(message.rid, 'deleteMessage', { _id: message._id })
    else server.emit('room-messages', message.rid, message)
  })

  server.method('sendMessage', function (message) {
    const user = this.requireUser()
    check(message, 'record')
    const { _id, rid, msg, tmid } = message
    check(_id, 'text')
    check(msg, 'text')
    this.requireMember(rid)
    const room = this.requireRoom(rid)
    if (!msg.trim()) throw new ServerError('error-invalid-message', 'The message is empty')
    checkSize(msg)
    const mayWrite = !room.ro || room.unmuted?.includes(user.username!) || this.hasPermission('post-readonly', room._id)
    if (room.archived || room.muted?.includes(user.username!) || !mayWrite) {
      throw new ServerError('error-not-allowed', 'You may not write in this room')
    }
    // A message that comes twice was sent again by a browser that missed the answer.
    const known = data.messages.findOne(_id)
    if (known) return known
    return post(data, { _id, rid: room._id, msg, u: user, ...(typeof tmid === 'string' && { tmid }) })
  })

  server.method('updateMessage', function (changed) {
    const user = this.requireUser()
    const message = findWritten(this, changed)
    const { msg } = changed as Record<string, unknown>
    check(msg, 'text')
    checkSize(msg)
    const isOwn = message.u._id === user._id && data.setting('Message_AllowEditing')
    if (!isOwn && !this.hasPermission('edit-message', message.rid)) {
      throw new ServerError('error-action-not-allowed', 'Not allowed', { action: 'Message_editing' })
    }
    if (isPast(message, 'Message_AllowEditing_BlockEditInMinutes')) {
      throw new ServerError('error-message-editing-blocked', 'Message editing is blocked')
    }
    const [file, ...others] = message.attachments ?? []
    const isDescribed = file?.description !== undefined
    if (!isDescribed && !msg.trim()) throw new ServerError('error-invalid-message', 'The message is empty')
    const edited = isDescribed
      ? { attachments: [{ ...file, description: msg }, ...others] }
      : { msg, ...namedIn(data, msg), ...quotedIn(data, msg) }
    const editedBy = { _id: user._id, username: user.username }
    data.messages.update(message._id, { $set: { ...edited, editedAt: new Date(), editedBy } })
  })

  server.method('deleteMessage', function (record) {
    const user = this.requireUser()
    const message = findWritten(this, record)
    const { rid } = message
    const mayDeleteOwn = message.u._id === user._id && this.hasPermission('delete-own-message')
    if (!this.hasPermission('force-delete-message', rid)) {
      if (!data.setting('Message_AllowDeleting') || !(mayDeleteOwn || this.hasPermission('delete-message', rid))) {
        throw new ServerError('error-action-not-allowed', 'Not allowed', { action: 'Delete' })
      }
      if (isPast(message, 'Message_AllowDeleting_BlockDeleteInMinutes')) {
        throw new ServerError('error-message-deleting-blocked', 'Message deleting is blocked')
      }
    }
    data.messages.remove(message._id)
    const [lastMessage] = data.messages.find({ rid }, { sort: { ts: -1 }, limit: 1 })
    data.rooms.update(rid, { $set: { lastMessage }, $inc: { msgs: -1 } })
  })

  /** Adds the caller's reaction, or takes it away. */
  server.method('setReaction', function (reaction, id) {
    const { username } = this.requireUser()
    check(reaction, 'text')
    check(id, 'text')
    if (!/^:[\w+-]+:$/.test(reaction)) throw new ServerError('error-not-allowed', 'Invalid emoji provided.')
    const message = data.messages.findOne(id)
    if (!message) throw new ServerError('error-not-allowed', 'Not allowed')
    this.requireMember(message.rid)
    const before = message.reactions?.[reaction]?.usernames ?? []
    const others = before.filter((name) => name !== username)
    const usernames = others.length < before.length ? others : [...before, username!]
    const { [reaction]: _, ...rest } = message.reactions ?? {}
    const reactions = usernames.length > 0 ? { ...rest, [reaction]: { usernames } } : rest
    data.messages.update(id, { $set: { reactions } })
  })
  const follow = (caller: Caller, thread: unknown, change: '$addToSet' | '$pull') => {
    check(thread, 'record')
    const { _id } = findWritten(caller, { _id: thread.mid })
    data.messages.update(_id, { [change]: { replies: caller.requireUser()._id } })
  }

  server.method('followMessage', function (thread) {
    follow(this, thread, '$addToSet')
  })

  server.method('unfollowMessage', function (thread) {
    follow(this, thread, '$pull')
  })

  /** Nobody reads the reports here. */
  server.method('reportMessage', function (_id, reason) {
    findWritten(this, { _id })
    check(reason, 'text')
  })
}
