import type { MessageRecord } from '../../client/foundation/data/records'
import type { Caller } from '../core/caller'
import { check, checkOptional } from '../core/check'
import type { Server } from '../core/server'

const oldestFirst = (messages: MessageRecord[]) => messages.reverse()

export const register = (server: Server) => {
  const { data } = server

  const find = (rid: string, ts: object, order: 1 | -1, limit?: number) =>
    data.messages.find({ rid, _hidden: { $ne: true }, ts }, { sort: { ts: order }, limit })

  const readableRoomId = (caller: Caller, rid: unknown) => caller.requireRoom(rid)._id

  server.method('loadHistory', function (rid, end, limit = 20, ls) {
    const room = readableRoomId(this, rid)
    check(limit, 'number')
    checkOptional(end, 'date')
    const messages = find(room, { $lt: end ?? new Date(8.64e15) }, -1, limit)
    if (!ls) return { messages, unreadNotLoaded: 0 }
    check(ls, 'date')
    const first = messages.at(-1)
    const older = first && first.ts > ls ? find(room, { $gt: ls, $lt: first.ts }, 1) : []
    return { messages, unreadNotLoaded: older.length, firstUnread: older[0] }
  })

  server.method('loadNextMessages', function (rid, end, limit = 20) {
    const room = readableRoomId(this, rid)
    check(limit, 'number')
    check(end, 'date')
    return { messages: find(room, { $gt: end }, 1, limit) }
  })

  server.method('loadSurroundingMessages', function (wanted, limit = 50) {
    check(wanted, 'object')
    check(limit, 'number')
    const message = data.messages.findOne(String(wanted._id))
    if (!message) return false
    const room = readableRoomId(this, message.rid)
    const half = Math.floor((limit - 1) / 2)
    const before = find(room, { $lt: message.ts }, -1, half + 1)
    const after = find(room, { $gt: message.ts }, 1, half + 1)
    return {
      messages: [...oldestFirst(before.slice(0, half)), message, ...after.slice(0, half)],
      moreBefore: before.length > half,
      moreAfter: after.length > half,
    }
  })

  server.method('loadMissedMessages', function (rid, since) {
    const room = readableRoomId(this, rid)
    check(since, 'date')
    return find(room, { $gt: since }, 1)
  })

  server.method('getSingleMessage', function (id) {
    const message = data.messages.require('message', id)
    readableRoomId(this, message.rid)
    return message
  })

  server.method('getMessages', function (ids) {
    check(ids, 'array')
    const found = data.messages.find({ _id: { $in: ids } })
    for (const { rid } of found) readableRoomId(this, rid)
    return found
  })
}
