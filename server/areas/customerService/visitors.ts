/*
 * Keeps the records of visitors: registering, deleting, status, custom fields and visited pages. A
 * visitor is known by their token alone, and findVisitor is the one place that turns a token into
 * a record; requireVisitor and findOwnChat build on it. Some facts are also held in rooms and
 * inquiries, so the handlers for status and deletion have to reach those tables as well. Page
 * visits wait under the token until the visitor has an open chat.
 */
import { deleteRoom } from '../../chat/rooms'
import { emailPattern } from '../../chat/users'
import { perServer } from '../../core/area'
import { check, checkOptional } from '../../core/check'
import { invalid, ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import { findChat, findOpenChat, postPageVisit } from './chats'
import { tables, type VisitorRecord } from './tables'

/**
 * Raised before use, so the first visitor becomes guest-1. Deleting visitors does not lower it,
 * which keeps a username from being given out twice.
 */
const guestCounter = perServer(() => ({ count: 0 }))

export const findVisitor = (server: Server, token: unknown) =>
  typeof token === 'string' ? tables(server).visitors.findOne({ token }) : undefined

export const requireVisitor = (server: Server, token: unknown) => {
  const visitor = findVisitor(server, token)
  if (!visitor) throw new ServerError('invalid-token')
  return visitor
}

/** The room, open or closed, if it belongs to the visitor with this token. */
export const findOwnChat = (server: Server, token: unknown, rid: unknown) => {
  const visitor = findVisitor(server, token)
  // The visitor's id is part of the search, so a room of somebody else is not found, just like one
  // that does not exist.
  return visitor && typeof rid === 'string' ? findChat(server, { _id: rid, 'v._id': visitor._id }) : undefined
}

/** What a visitor gets to see of their own record. */
export const guestFields = ({ _id, token, username, name, visitorEmails }: VisitorRecord) => ({
  _id,
  token,
  username,
  name,
  visitorEmails,
})

/** The endpoints with which visitors keep their own record. */
export const registerVisitors = (server: Server) => {
  const { data } = server
  const { visitors, departments, inquiries, customFields, pageVisits } = tables(server)

  // Creates the visitor on the first call and updates them on later ones with the same token. All
  // checks come before the insert, so a refused request leaves no half-made visitor.
  server.rest('POST', 'livechat/visitor', ({ body, headers }) => {
    check(body.visitor, 'object')
    const { token, name, email, department } = body.visitor
    check(token, 'string')
    checkOptional(name, 'string')
    checkOptional(email, 'string')
    checkOptional(department, 'string')
    if (!token) throw new ServerError('invalid-token')
    if (email && !emailPattern.test(email.trim())) throw invalid('email')
    // The page may name the department by id or by name. What is stored is the id.
    const chosen = department && departments.findOne({ $or: [{ _id: department }, { name: department }] })
    if (department && !chosen) throw invalid('department')

    const { _id } =
      findVisitor(server, token) ??
      visitors.insert({
        token,
        username: `guest-${++guestCounter(server).count}`,
        status: 'online',
        createdAt: new Date(),
      })
    // An absent or empty name or email adds nothing to $set, so earlier values stay. An empty
    // department is different: it removes the stored one, while leaving the field out keeps it.
    visitors.update(_id, {
      $set: {
        lastLogin: new Date(),
        userAgent: headers['user-agent'],
        ip: '127.0.0.1',
        ...(name && { name }),
        ...(email && { visitorEmails: [{ address: email.trim() }] }),
        ...(chosen && { department: chosen._id }),
      },
      ...(department === '' && { $unset: { department: 1 } }),
    })
    // Read again, because _id comes from the record as it was before the update.
    return { visitor: guestFields(visitors.findOne(_id)!) }
  })

  server.rest('DELETE', 'livechat/visitor/:token', ({ params }) => {
    const { _id, token } = requireVisitor(server, params.token)
    // Goes through closed chats as well as open ones. The inquiry is removed along with its room,
    // so nothing stays queued for a chat that is gone.
    for (const { _id: rid } of data.rooms.find({ t: 'l', 'v._id': _id })) {
      inquiries.remove({ rid })
      deleteRoom(server, rid)
    }
    pageVisits.remove({ token })
    visitors.remove(_id)
    return { visitor: { _id } }
  })

  server.rest('POST', 'livechat/visitor.status', ({ body: { token, status } }) => {
    const { _id } = requireVisitor(server, token)
    if (status !== 'online' && status !== 'away') throw new ServerError('error-status-not-allowed', 'Invalid status')
    visitors.update(_id, { $set: { status } })
    // Open rooms and inquiries hold their own copy of the status. Closed rooms are left as they
    // were.
    data.rooms.update({ t: 'l', 'v._id': _id, open: true }, { $set: { 'v.status': status } })
    inquiries.update({ 'v._id': _id }, { $set: { 'v.status': status } })
    return { status }
  })

  server.rest('POST', 'livechat/custom.field', ({ body: { token, key, value, overwrite } }) => {
    const visitor = requireVisitor(server, token)
    check(key, 'string')
    check(value, 'string')
    const field = customFields.findOne(key)
    // A field of scope room needs an open chat. Without one owner is undefined, and the request
    // fails just as for an unknown key.
    const owner = field?.scope === 'room' ? findOpenChat(server, visitor) : visitor
    if (!field || !owner) throw invalid('custom-field')
    // Without overwrite an existing value stays, even an empty string, and the request still
    // counts as a success.
    if (!overwrite && owner.livechatData?.[key] !== undefined) return
    // $set replaces livechatData as a whole, so the other values are copied in to keep them.
    const change = { $set: { livechatData: { ...owner.livechatData, [key]: value } } }
    if (field.scope === 'room') data.rooms.update(owner._id, change)
    else visitors.update(owner._id, change)
  })

  server.rest('POST', 'livechat/page.visited', ({ body: { token, rid, pageInfo } }) => {
    check(token, 'string')
    check(pageInfo, 'object')
    const { change, title, location } = pageInfo
    check(change, 'string')
    check(title, 'string')
    check(location, 'object')
    check(location.href, 'string')
    // A change of title alone is not another page.
    if (change !== 'url') return
    // Built from the checked fields alone, so anything else in pageInfo is not stored.
    const visit = { ts: new Date(), page: { change, title, location: { href: location.href } } }
    const room = findOwnChat(server, token, rid)
    // Without an open chat the visit is kept under the token, and the token need not belong to a
    // known visitor yet.
    if (room?.open) postPageVisit(server, room, visit)
    else pageVisits.insert({ token, ...visit })
  })
}
