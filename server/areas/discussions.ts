/*
 * Starts discussions, which are rooms whose prid names a parent room, and lists them.
 * createDiscussion makes the room and stores its id as drid on a message in the parent: the
 * message it grew from, or a system message. From then on the room listener copies msgs and lm to
 * that message as dcount and dlm, finding it by drid. chat.getDiscussions looks for the same field
 * to page through a room's discussions.
 */
import { randomId } from '../../client/platform/random'
import { postMessage, postSystemMessage, requireUserMessage } from '../chat/messages'
import { addMember, createRoom } from '../chat/rooms'
import { check, checkArrayOf, checkOptional } from '../core/check'
import { invalid, notAllowed, ServerError } from '../core/errors'
import { paged } from '../core/paging'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Discussion', {
    Discussion_enabled: true,
  }),
]

export const permissions = {
  'start-discussion': ['admin', 'user'],
  'start-discussion-other-user': ['admin', 'user'],
}

export const register = (server: Server) => {
  const { data } = server

  // The message in the parent room tells how its discussion is doing.
  data.rooms.onChange((action, { _id: drid, prid, msgs, lm }, before) => {
    if (!prid) return
    // With drid gone, the message stays but no longer matches the query of chat.getDiscussions.
    if (action === 'removed') data.messages.update({ drid }, { $unset: { drid: 1, dcount: 1, dlm: 1 } })
    else if (msgs !== before?.msgs) data.messages.update({ drid }, { $set: { dcount: msgs, dlm: lm } })
  })

  server.method('createDiscussion', function (discussion) {
    check(discussion, 'object')
    const { pmid, t_name: fname, reply, users } = discussion
    checkOptional(pmid, 'string')
    check(fname, 'string')
    checkOptional(reply, 'string')
    checkArrayOf(users, 'string')
    if (!data.setting('Discussion_enabled')) throw notAllowed()

    const parent = this.requireRoom(discussion.prid)
    const origin = pmid ? requireUserMessage(server, this, pmid) : undefined
    // Without pmid this is undefined, so the plain start-discussion permission applies.
    const isOthers = origin && origin.u._id !== this.userId
    const user = this.requirePermission(isOthers ? 'start-discussion-other-user' : 'start-discussion')
    if (origin?.drid) throw new ServerError('error-action-not-allowed', 'This message has a discussion already')
    if (!fname.trim()) throw invalid('name')

    // A parent of type c gives a discussion of type c; any other type gives p.
    const t = parent.t === 'c' ? 'c' : 'p'
    const room = createRoom(server, { t, name: randomId(), fname, prid: parent._id }, user)
    // The creator is left out, having gone to createRoom already. A name given twice still matches
    // its user once.
    const invited = data.users.find({ username: { $in: [...users, origin?.u.username ?? ''] }, _id: { $ne: user._id } })
    for (const member of invited) addMember(server, member, room)

    const link = { drid: room._id, dcount: 0 }
    if (origin) data.messages.update(origin._id, { $set: link })
    if (origin?.rid !== parent._id) postSystemMessage(server, parent._id, 'discussion-created', fname, user, link)
    // Posted after the link is stored, so that a new count finds a message with this drid.
    if (reply?.trim()) postMessage(server, { rid: room._id, msg: reply, u: user })
    return data.rooms.findOne(room._id)!
  })

  server.rest('GET', 'chat.getDiscussions', (request) => {
    const rid = request.requireRoom(request.query.get('roomId'))._id
    return paged(request, 'messages', data.messages.find({ rid, drid: { $exists: true } }), { ts: -1 })
  })
}
