/*
 * Keeps threads on ordinary messages: a reply names its parent in tmid, and the parent holds the
 * reply count, the time of the last reply and the ids of its followers. Unread threads are listed
 * in tunread on a member's subscription. A new reply is checked by the messageReceived hook and
 * counted by messagePosted, while a removal leads to a recount. Reading a thread clears the
 * reader's mark.
 */
import type { MessageRecord } from '../../client/foundation/data/records'
import { requireUserMessage } from '../chat/messages'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { invalid, notAllowed } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import { sampleId } from '../sample/users'

export const settings = [
  publicSettings('Threads', {
    Threads_enabled: true,
  }),
]

/** Ann has yet to read the last thread that she took part in. */
export const sample = ({ data }: Server) => {
  const [rid, ann] = [sampleId('general'), sampleId('ann')]
  // Sorting by tlm puts the thread with the latest reply first. If there is none, the subscription
  // stays as it is.
  const [thread] = data.messages.find({ rid, replies: ann }, { sort: { tlm: -1 }, limit: 1 })
  if (thread) data.subscriptions.update({ rid, 'u._id': ann }, { $set: { tunread: [thread._id] } })
}

export const register = (server: Server) => {
  const { data } = server

  const requireEnabled = () => {
    if (!data.setting('Threads_enabled')) throw notAllowed()
  }

  // With a room id, the parent must be in that room, so a reply cannot join a thread elsewhere.
  // Without one, the caller of this function has to check access to the room.
  const requireParent = (tmid: unknown, rid?: string) => {
    check(tmid, 'string')
    const parent = data.messages.findOne({ _id: tmid, ...(rid && { rid }) })
    if (!parent) throw invalid('message')
    return parent
  }

  // Oldest first, which recount relies on to take the last reply from the end.
  const repliesTo = ({ _id, rid }: MessageRecord) => data.messages.find({ rid, tmid: _id }, { sort: { ts: 1 } })

  /** For one user, or else for all. */
  const markRead = ({ _id, rid }: MessageRecord, userId?: string) =>
    data.subscriptions.update({ rid, tunread: _id, ...(userId && { 'u._id': userId }) }, { $pull: { tunread: _id } })

  /** The author follows from the first reply on, and so does whoever replies or is mentioned. */
  const addReply = (parent: MessageRecord, { rid, ts, u, mentions = [] }: MessageRecord) => {
    // Mentioned users who are not members of the room do not become followers.
    const mentioned = mentions.filter(({ _id }) => data.subscriptions.findOne({ rid, 'u._id': _id }))
    // No tcount means this is the first reply. The author is added just then, so one who later
    // unfollows is not brought back by the next reply. If b answers a's message, joining is [a,
    // b], tcount becomes 1 and a gets the unread mark.
    const joining = [...(parent.tcount ? [] : [parent.u]), u, ...mentioned].map(({ _id }) => _id)
    const replies = [...new Set([...(parent.replies ?? []), ...joining])]
    data.messages.update(parent._id, { $inc: { tcount: 1 }, $set: { tlm: ts, replies } })
    // The sender needs no mark for their own reply.
    const others = replies.filter((id) => id !== u._id)
    data.subscriptions.update({ rid, 'u._id': { $in: others } }, { $addToSet: { tunread: parent._id } })
  }

  // Counts the replies that are left and does not subtract. With none left, the fields are
  // removed, since addReply and getThreadsList go by whether tcount is there, and the unread marks
  // go too.
  const recount = (parent: MessageRecord) => {
    const replies = repliesTo(parent)
    const last = replies.at(-1)
    if (last) return data.messages.update(parent._id, { $set: { tcount: replies.length, tlm: last.ts } })
    data.messages.update(parent._id, { $unset: { tcount: 1, tlm: 1 } })
    markRead(parent)
  }

  // Throwing here refuses the message. Both null and undefined mean that it is no reply.
  server.hooks.on('messageReceived', (draft, { tmid }) => {
    if (tmid === undefined || tmid === null) return
    requireEnabled()
    draft.tmid = requireParent(tmid, draft.rid)._id
  })

  server.hooks.on('messagePosted', (message) => {
    const parent = message.tmid && data.messages.findOne(message.tmid)
    if (parent) addReply(parent, message)
  })

  // A removed reply changes its parent's count. A removed parent sets its replies free: they lose
  // tmid and stand as ordinary messages.
  data.messages.onChange((action, message) => {
    if (action !== 'removed') return
    const parent = message.tmid && data.messages.findOne(message.tmid)
    if (parent) recount(parent)
    if (!message.tcount) return
    markRead(message)
    data.messages.update({ rid: message.rid, tmid: message._id }, { $unset: { tmid: 1 } })
  })

  server.method('getThreadMessages', function (thread) {
    requireEnabled()
    check(thread, 'object')
    const parent = requireParent(thread.tmid)
    // The room comes from the stored parent, and access to it is checked before anything is marked
    // or returned.
    this.requireRoom(parent.rid)
    // The test matters: without a user id, markRead would clear the mark for all members.
    if (this.userId) markRead(parent, this.userId)
    return repliesTo(parent)
  })

  server.method('getThreadsList', function (page) {
    requireEnabled()
    check(page, 'object')
    const { limit, skip } = page
    check(limit, 'number')
    check(skip, 'number')
    const rid = this.requireRoom(page.rid)._id
    return data.messages.find({ rid, tcount: { $exists: true } }, { sort: { tlm: -1 }, skip, limit })
  })

  /** A reply stands for its thread. */
  const follow = (caller: Caller, thread: unknown, change: '$addToSet' | '$pull') => {
    requireEnabled()
    check(thread, 'object')
    const { _id, tmid } = requireUserMessage(server, caller, thread.mid)
    // $addToSet and $pull can be repeated without effect, so following twice leaves one entry.
    data.messages.update(tmid ?? _id, { [change]: { replies: caller.requireUser()._id } })
  }

  server.method('followMessage', function (thread) {
    follow(this, thread, '$addToSet')
  })

  server.method('unfollowMessage', function (thread) {
    follow(this, thread, '$pull')
  })
}
