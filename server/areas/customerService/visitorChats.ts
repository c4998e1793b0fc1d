/*
 * Serves a visitor's side of a live chat: opening, closing and transferring it, messages, history,
 * transcript and the offline form. Visitors have no login, so the handlers that act on a chat
 * first turn the token and room id into a visitor and a room, through requireOwnChat or the
 * stricter requireOpenChat. The streams make the same ownership test through findOwnChat.
 * Listeners on the inquiry and user tables push queue positions and agent status to visitors, so
 * the code that changes those records need not do so itself.
 */
import type { MessageRecord } from '../../../client/foundation/data/records'
import { postMessage } from '../../chat/messages'
import { emailPattern } from '../../chat/users'
import { check, checkOptional } from '../../core/check'
import { actionNotAllowed, invalid, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import {
  agentInfo,
  assignChat,
  availableAgents,
  closeChat,
  findChat,
  findOpenChat,
  isOnline,
  openChat,
  queuedInquiries,
  tellQueuePosition,
  tellVisitor,
  transferToDepartment,
} from './chats'
import { type LivechatRoom, tables } from './tables'
import { findOwnChat, requireVisitor } from './visitors'

declare module '../../../client/platform/methods' {
  interface Methods {
    'livechat:setUpConnection'(visitor: { token: string }): void
  }
}

/**
 * Used when the request names no limit, or one that is zero or not a number.
 */
const defaultHistoryLimit = 20

/** What a visitor gets to see of their room. */
export const roomFields = ({ _id, open, servedBy, departmentId }: LivechatRoom) => ({
  _id,
  open,
  servedBy,
  departmentId,
})

/**
 * The token is judged before the room, so an unknown visitor gets invalid-token, while a room that
 * is missing or belongs to somebody else gives the same invalid-room. A closed chat passes:
 * reading its history or asking for a transcript still works.
 */
const requireOwnChat = (server: Server, token: unknown, rid: unknown) => {
  const visitor = requireVisitor(server, token)
  const room = findOwnChat(server, token, rid)
  if (!room) throw new ServerError('invalid-room')
  return { visitor, room }
}

/**
 * For requests that change a chat. It adds the test for an open room to those of requireOwnChat,
 * so closing a chat twice ends in room-closed the second time.
 */
export const requireOpenChat = (server: Server, token: unknown, rid: unknown) => {
  const chat = requireOwnChat(server, token, rid)
  if (!chat.room.open) throw new ServerError('room-closed')
  return chat
}

const registerStreams = (server: Server) => {
  const { data } = server

  /** A visitor has no login: their token comes with each subscription and each notice. */
  const ownChat = (eventName: string, credentials: unknown) =>
    findOwnChat(server, (credentials as { token?: unknown } | undefined)?.token, eventName.split('/')[0])
  // The caller says nothing about a visitor, so the room found through the token is the whole
  // answer: a room allows the subscription, undefined refuses it.
  const listen = (_caller: unknown, eventName: string, credentials: unknown) => ownChat(eventName, credentials)

  server.stream('livechat-room', { listen })
  server.streams.allow('room-messages', { listen })
  server.streams.allow('notify-room', {
    // Event names look like "rid/typing". The pattern lets a visitor hear these two kinds of event
    // and no other of the room, and ownChat takes the part before the slash as the room id.
    listen: (_caller, eventName, credentials) =>
      /\/(typing|deleteMessage)$/.test(eventName) && ownChat(eventName, credentials),
    // A visitor may announce typing and nothing else, and just under the username stored in their
    // own room, so they cannot appear to be the agent.
    send: (_caller, eventName, username, _isTyping, credentials) => {
      const room = eventName.endsWith('/typing') && ownChat(eventName, credentials)
      return room && room.v.username === username
    },
  })

  server.method('livechat:setUpConnection', (visitor) => {
    check(visitor, 'object')
    check(visitor.token, 'string')
  })

  const { inquiries } = tables(server)
  // Keeps the visitors in the queue informed of their position, whichever code changed the queue.
  inquiries.onChange((action, { rid, status, ts }, before) => {
    // A newcomer moves nobody else.
    if (action === 'inserted') return tellQueuePosition(server, rid)
    // Updates that touch neither status nor ts are passed over. A visitor going from online to
    // away, for example, changes v.status in the inquiry and needs no new positions.
    if (action === 'updated' && status === before?.status && ts === before.ts) return
    // Read once and handed to each call, so all visitors are told positions from the same state of
    // the queue.
    const queued = queuedInquiries(server)
    for (const waiting of queued) tellQueuePosition(server, waiting.rid, queued)
  })

  // Tells visitors in open chats when the status of the agent who serves them changes. Other
  // changes to a user end at the comparison below.
  data.users.onChange((_action, { _id, status = 'offline' }, before) => {
    if (status === before?.status) return
    for (const room of data.rooms.find({ t: 'l', open: true, 'servedBy._id': _id })) {
      tellVisitor(server, room._id, { type: 'agentStatus', status })
    }
  })
}

/**
 * An upload is posted with an empty msg, so its line shows the file's name instead.
 */
const transcriptLine = ({ u, msg, file }: MessageRecord) => `${u.name ?? u.username}: ${msg || file?.name}`

/** The endpoints and streams of a visitor's chat. */
export const registerVisitorChats = (server: Server) => {
  const { data } = server
  registerStreams(server)

  // Asking again while a chat is open returns that chat, so a reloaded widget does not start a
  // second one. Availability is tested before openChat, so a refusal leaves no room behind.
  server.rest('GET', 'livechat/room', ({ query }) => {
    const visitor = requireVisitor(server, query.get('token'))
    const running = findOpenChat(server, visitor)
    if (running) return { room: roomFields(running) }
    const agents = availableAgents(server, visitor.department)
    if (!isOnline(server) || agents.length === 0) throw new ServerError('no-agent-online')
    const room = openChat(server, visitor)
    // The wish counts just when that agent is among the available ones. Otherwise the chat stays
    // as openChat left it and the request still succeeds.
    const wished = agents.find(({ _id }) => _id === query.get('agentId'))
    if (wished) assignChat(server, room, wished)
    // Read anew, since assigning an agent changes the room after openChat returned it.
    return { room: roomFields(findChat(server, { _id: room._id })!) }
  })

  server.rest('POST', 'livechat/room.close', ({ body }) => {
    const { visitor, room } = requireOpenChat(server, body.token, body.rid)
    closeChat(server, room, 'visitor', visitor, 'Closed by visitor')
  })

  server.rest('POST', 'livechat/room.transfer', ({ body: { token, rid, department } }) => {
    const { visitor, room } = requireOpenChat(server, token, rid)
    check(department, 'string')
    if (!transferToDepartment(server, room, department, visitor)) throw new ServerError('error-no-agents-online')
  })

  server.rest('GET', 'livechat/agent.info/:rid/:token', ({ params }) => {
    const { servedBy } = requireOwnChat(server, params.token, params.rid).room
    if (!servedBy) throw new ServerError('invalid-agent')
    return { agent: agentInfo(server, servedBy._id) }
  })

  server.rest('GET', 'livechat/agent.next/:token', ({ query }) => {
    // An empty department in the query becomes undefined, which stands for no department rather
    // than one with an empty id.
    const [agent] = availableAgents(server, query.get('department') || undefined)
    if (!agent) throw new ServerError('agent-not-found')
    return { agent: agentInfo(server, agent._id) }
  })

  server.rest('POST', 'livechat/message', ({ body: { token, rid, msg } }) => {
    const { visitor, room } = requireOpenChat(server, token, rid)
    check(msg, 'string')
    // Trimming serves this test alone. The text is measured and posted with its spaces as they
    // came.
    if (!msg.trim()) throw new ServerError('error-invalid-message', 'The message is empty')
    if (msg.length > Number(data.setting('Message_MaxAllowedSize'))) {
      throw new ServerError('error-message-size-exceeded', 'The message is too long')
    }
    postMessage(server, { rid: room._id, msg, u: visitor })
  })

  server.rest('GET', 'livechat/message/:id', ({ params, query }) => {
    const { room } = requireOwnChat(server, query.get('token'), query.get('rid'))
    // The room id is part of the search, so the id of a message from another chat finds nothing.
    const message = data.messages.findOne({ _id: params.id, rid: room._id })
    if (!message) throw new ServerError('invalid-message')
    return { message }
  })

  server.rest('GET', 'livechat/messages.history/:rid', ({ params, query }) => {
    const { room } = requireOwnChat(server, query.get('token'), params.rid)
    // The newest messages are wanted, but the sort is oldest first, so slice takes the end of the
    // list and reverse turns it round. With 30 messages and no limit given, numbers 11 to 30 are
    // kept and number 30 comes first.
    const limit = Number(query.get('limit')) || defaultHistoryLimit
    return {
      messages: data.messages
        .find({ rid: room._id }, { sort: { ts: 1 } })
        .slice(-limit)
        .reverse(),
    }
  })

  server.rest('POST', 'livechat/transcript', ({ body: { token, rid, email } }) => {
    const { room } = requireOwnChat(server, token, rid)
    check(email, 'string')
    if (!data.setting('Livechat_enable_transcript')) throw actionNotAllowed()
    // Messages with a type in t are left out, which keeps the transcript to what people wrote or
    // sent.
    const said = data.messages.find({ rid: room._id }, { sort: { ts: 1 } }).filter(({ t }) => !t)
    server.mail(email, said.map(transcriptLine).join('\n'))
    return { message: 'Transcript sent' }
  })

  server.rest('POST', 'livechat/offline.message', ({ body: { name, email, message, department } }) => {
    check(name, 'string')
    check(email, 'string')
    check(message, 'string')
    checkOptional(department, 'string')
    if (!data.setting('Livechat_display_offline_form')) throw actionNotAllowed()
    if (!emailPattern.test(email.trim())) throw invalid('email')
    // The department's address wins if the id is known and has one. With no department, an unknown
    // one or an empty address, the mail goes to the general offline address.
    const to =
      (department && tables(server).departments.findOne(department)?.email) || data.setting('Livechat_offline_email')
    server.mail(String(to), `${name} <${email}> left a message:\n${message}`)
    return { message: 'Your message has been sent' }
  })
}
