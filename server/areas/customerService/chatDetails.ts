/*
 * Registers the endpoints through which agents look at a chat and its visitor, and the method that
 * saves edits to both. Requests about one chat pass through requireChat, which checks the
 * permission, the caller's access to the room and the room's type before any data is read. The
 * mayReadRoom hook widens that access to waiting and closed chats. Saving validates the whole
 * input first and then copies the visitor's name to every table that shows it.
 */
import { emailPattern } from '../../chat/users'
import type { Caller } from '../../core/caller'
import { check, checkArrayOf, checkOptional } from '../../core/check'
import { invalid, notAllowed, ServerError } from '../../core/errors'
import { paged } from '../../core/paging'
import type { Server } from '../../core/server'
import { findChat } from './chats'
import { mayTake } from './queue'
import { tables } from './tables'

/** What agents read and change about a chat and its visitor. */
export const registerChatDetails = (server: Server) => {
  const { data } = server
  const { visitors, inquiries, customFields, answers } = tables(server)

  // Agents look into the chats that wait for them and the closed ones; managers into all.
  server.hooks.on('mayReadRoom', (caller, room) => {
    if (room.t !== 'l' || !caller.hasPermission('view-l-room')) return false
    // A closed chat has no inquiry left, since closeChat removes it, so it has to be let through
    // before the lookup below.
    if (!room.open || caller.hasPermission('view-livechat-rooms')) return true
    return inquiries.find({ rid: room._id }).some((inquiry) => mayTake(server, caller, inquiry))
  })

  // The id that requireRoom returns is looked up again with findChat, which only matches rooms of
  // type 'l'. An ordinary room that the caller may well read is therefore still refused as
  // invalid.
  const requireChat = (caller: Caller, rid: unknown) => {
    caller.requirePermission('view-l-room')
    const room = findChat(server, { _id: caller.requireRoom(rid)._id })
    if (!room) throw invalid('room')
    return room
  }

  server.rest('GET', 'livechat/visitors.info', (request) => {
    request.requirePermission('view-l-room')
    const visitor = visitors.findOne(request.query.get('visitorId') ?? '')
    if (!visitor) throw new ServerError('visitor-not-found')
    // Whoever has the token can write as the visitor.
    return { visitor: { ...visitor, token: undefined } }
  })

  server.rest('GET', 'livechat/visitors.pagesVisited/:rid', (request) => {
    const { _id: rid } = requireChat(request, request.params.rid)
    // These are the messages that postPageVisit writes, each with the time of the visit and the
    // page in navigation.
    const visits = data.messages.find({ rid, t: 'livechat_navigation_history' })
    const pages = visits.map(({ ts, navigation }) => ({ ts, navigation }))
    return paged(request, 'pages', pages, { ts: -1 })
  })

  server.rest('GET', 'livechat/visitors.chatHistory/room/:rid/visitor/:visitorId', (request) => {
    requireChat(request, request.params.rid)
    // Access to the chat in the path says nothing about the visitor's other chats, so each of them
    // is checked on its own.
    const chats = data.rooms.find({ t: 'l', 'v._id': request.params.visitorId }).filter((room) => request.mayRead(room))
    return paged(request, 'history', chats, { ts: -1 })
  })

  server.rest('GET', 'livechat/messages.external/:rid', (request) => {
    const { _id: rid, v } = requireChat(request, request.params.rid)
    // Only the visitor's own messages count, in lower case. "Where is my ORDER?" becomes "where is
    // my order?" and so contains the keyword 'order'.
    const said = data.messages.find({ rid, 'u._id': v._id }).map(({ msg }) => msg.toLowerCase())
    const fitting = answers.find().filter(({ keyword }) => said.some((text) => text.includes(keyword)))
    const messages = fitting.map(({ _id, msg }) => ({ _id, msg }))
    return paged(request, 'messages', messages)
  })

  // Each value must be a string for a field that exists in the given scope. A field of scope
  // 'room' sent with the visitor's data is refused. An empty value skips the pattern, so a field
  // can be cleared, and a pattern without anchors accepts a match anywhere in the value.
  const checkedValues = (scope: 'visitor' | 'room', values: unknown) => {
    check(values, 'object')
    for (const [id, value] of Object.entries(values)) {
      check(value, 'string')
      const field = customFields.findOne({ _id: id, scope })
      if (!field || (value && field.regexp && !new RegExp(field.regexp).test(value))) {
        throw invalid('custom-field')
      }
    }
    return values
  }

  server.method('livechat:saveInfo', function (guest, changed) {
    check(guest, 'object')
    check(changed, 'object')
    const room = requireChat(this, changed._id)
    const mayEdit = this.subscription(room._id) || this.hasPermission('save-others-livechat-room-info')
    const visitor = visitors.findOne(room.v._id)
    // The guest must be the visitor of this very chat; otherwise access to one chat would let the
    // caller edit somebody else's record.
    if (!mayEdit || !visitor || guest._id !== visitor._id) throw notAllowed()
    const { name, email, phone } = guest
    const { topic, tags } = changed
    check(name, 'string')
    check(email, 'string')
    check(topic, 'string')
    checkOptional(phone, 'string')
    checkArrayOf(tags, 'string')
    if (email && !emailPattern.test(email.trim())) throw invalid('email', { email })
    // Merged over the stored values, so fields that the caller does not send keep what they had.
    // Both merges run before the first write, and a refused value leaves all tables unchanged.
    const visitorData = { ...visitor.livechatData, ...checkedValues('visitor', guest.livechatData) }
    const roomData = { ...room.livechatData, ...checkedValues('room', changed.livechatData) }

    const visitorEmails = email ? [{ address: email.trim() }] : []
    // Without a phone this is false, which spreads to nothing and keeps the stored numbers. An
    // empty text clears them, and '555' replaces them with that one number.
    const phones = typeof phone === 'string' && { phone: phone ? [{ phoneNumber: phone }] : [] }
    visitors.update(visitor._id, { $set: { name, visitorEmails, ...phones, livechatData: visitorData } })
    // The room, the subscriptions and the inquiry hold copies of the name, so they are updated
    // together. A visitor without a name appears under the username.
    const fname = name || visitor.username
    data.rooms.update(room._id, { $set: { fname, topic, tags, livechatData: roomData } })
    data.subscriptions.update({ rid: room._id }, { $set: { fname } })
    inquiries.update({ rid: room._id }, { $set: { name: fname } })
  })
}
