import type { MessageRecord, SubscriptionRecord, UserRef } from '../../client/foundation/records'
import { check, ServerError } from '../caller'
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
  const message = data.messages.insert({ ts: new Date(), ...draft, ...named, u: { _id, username, name } })
  data.rooms.update(message.rid, { $set: { lm: message.ts, lastMessage: message }, $inc: { msgs: 1 } })
  // That somebody came or went is no news.
  if (!named) return message
  for (const subscription of data.subscriptions.find({ rid: message.rid, 'u._id': { $ne: _id } })) {
    data.subscriptions.update(subscription._id, unreadBy(subscription, named.mentions))
  }
  return message
}

export const messages = (server: Server) => {
  const { data } = server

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
    if (msg.length > Number(data.setting('Message_MaxAllowedSize'))) {
      throw new ServerError('error-message-size-exceeded', 'Message size exceeds Message_MaxAllowedSize')
    }
    const mayWrite = !room.ro || room.unmuted?.includes(user.username!) || this.hasPermission('post-readonly', room._id)
    if (room.archived || room.muted?.includes(user.username!) || !mayWrite) {
      throw new ServerError('error-not-allowed', 'You may not write in this room')
    }
    // A message that comes twice was sent again by a browser that missed the answer.
    const known = data.messages.findOne(_id)
    if (known) return known
    return post(data, { _id, rid: room._id, msg, u: user, ...(typeof tmid === 'string' && { tmid }) })
  })

  // What `slashCommand` can run: nothing yet.
  server.rest('GET', 'commands.list', (request) => {
    request.requireUser()
    return { commands: [] }
  })
}
