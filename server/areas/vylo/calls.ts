/*
 * Keeps the state of one running call per room and notices participants who vanish. startCall and
 * joinCall put a user into the call and start a timer; pingCall restarts it; hangupCall or the
 * timer running out leads to leave, which ends the call when nobody is left. The state lives in
 * the room and in the message that announced the call, the timers in memory.
 */
import { randomId } from '../../../client/platform/random'
import type { CallRecord } from '../../../client/vylo/records'
import { postMessage, requireWritableRoom } from '../../chat/messages'
import type { Caller } from '../../core/caller'
import { check } from '../../core/check'
import { ServerError } from '../../core/errors'
import type { Server } from '../../core/server'

/** Three missed pings. */
const ABSENT_AFTER = 100_000

export const register = (server: Server) => {
  const { data } = server
  const absences = new Map<string, NodeJS.Timeout>()

  // Room and message hold the same call and must change together; runningCall reads the room's.
  const store = (rid: string, cvpCall: CallRecord) => {
    data.rooms.update(rid, { $set: { cvpCall } })
    data.messages.update({ rid, 'cvpCall.id': cvpCall.id }, { $set: { cvpCall } })
  }

  const runningCall = (rid: string, callId: string) => {
    const call = data.rooms.findOne(rid)?.cvpCall
    // The id of an earlier call in the room finds nothing, so late requests can't touch the
    // current one.
    return call?.id === callId && call.status === 'STARTED' ? call : undefined
  }

  const without = (users: CallRecord['activeUsers'] = [], userId: string) => users.filter(({ _id }) => _id !== userId)

  /** A call ends with its last participant; between two people, when either hangs up. */
  const leave = (rid: string, callId: string, userId: string) => {
    clearTimeout(absences.get(callId + userId))
    absences.delete(callId + userId)
    const call = runningCall(rid, callId)
    // Also reached when the other side of a direct call that has already ended times out.
    if (!call) return
    // In a direct room one departure empties the list. Elsewhere, when one of two users leaves,
    // the call stays STARTED; when the other goes too, the list is empty and it becomes ENDED.
    const activeUsers = data.rooms.findOne(rid)?.t === 'd' ? [] : without(call.activeUsers, userId)
    store(rid, { ...call, activeUsers, ...(activeUsers.length === 0 && { status: 'ENDED', endedAt: new Date() }) })
  }

  const expectPing = (rid: string, callId: string, userId: string) => {
    clearTimeout(absences.get(callId + userId))
    // unref keeps a waiting timer from holding the process open.
    absences.set(callId + userId, setTimeout(leave, ABSENT_AFTER, rid, callId, userId).unref())
  }

  const read = (caller: Caller, request: unknown) => {
    check(request, 'object')
    const { rid, callId } = request
    check(rid, 'string')
    check(callId, 'string')
    caller.requireMember(rid)
    const { _id, name } = caller.requireUser()
    return { rid, callId, user: { _id, name } }
  }

  server.method('startCall', function (request) {
    check(request, 'object')
    const room = requireWritableRoom(this, request.rid)
    if (room.cvpCall?.status === 'STARTED') throw new ServerError('A_CALL_IS_ALREADY_IN_PROGRESS')
    const u = this.requireUser()
    const users = [{ _id: u._id, name: u.name }]
    const cvpCall = { id: randomId(), status: 'STARTED', startedAt: new Date(), activeUsers: users, joinedUsers: users }
    // No message has this call yet, so this writes to the room; postMessage then puts the call
    // into the message.
    store(room._id, cvpCall)
    postMessage(server, { rid: room._id, t: 'vylo_call', msg: '', u, cvpCall })
    expectPing(room._id, cvpCall.id, u._id)
    return { id: cvpCall.id }
  })

  server.method('joinCall', function (request) {
    const { rid, callId, user } = read(this, request)
    const call = runningCall(rid, callId)
    if (!call) throw new ServerError('THE_CALL_HAS_ALREADY_ENDED')
    // Taking the user out first keeps someone who joins twice from being listed twice.
    const activeUsers = [...without(call.activeUsers, user._id), user]
    store(rid, { ...call, activeUsers, joinedUsers: [...without(call.joinedUsers, user._id), user] })
    expectPing(rid, callId, user._id)
  })

  server.method('hangupCall', function (request) {
    const { rid, callId, user } = read(this, request)
    leave(rid, callId, user._id)
  })

  server.method('pingCall', function (request) {
    const { rid, callId, user } = read(this, request)
    // Someone who left or timed out has no timer, so a late ping doesn't bring them back; that
    // takes joinCall.
    if (absences.has(callId + user._id)) expectPing(rid, callId, user._id)
  })
}
