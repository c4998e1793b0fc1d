/*
 * Starts, joins and ends a room's meeting. Whether one is running is kept on the room itself, as
 * streamingOptions of type call, and both methods read it through the same check.
 */
import type { Caller } from '../../core/caller'
import { check } from '../../core/check'
import { notAllowed } from '../../core/errors'
import type { Server } from '../../core/server'

export const registerMeetings = (server: Server) => {
  const { data } = server

  const meetingOf = (caller: Caller, argument: unknown) => {
    check(argument, 'object')
    if (!data.setting('bigbluebutton_Enabled')) throw notAllowed()
    caller.requireMember(argument.rid)
    const { _id: rid, t, streamingOptions } = caller.requireRoom(argument.rid)
    // In a direct room either side may manage the meeting; elsewhere it takes the permission in
    // that room.
    const mayManage = t === 'd' || caller.hasPermission('call-management', rid)
    return { rid, running: streamingOptions?.type === 'call', mayManage }
  }

  server.method('bbbJoin', function (argument) {
    const { rid, running, mayManage } = meetingOf(this, argument)
    // A member without that right can join a running meeting but can't start one.
    if (!running && !mayManage) throw notAllowed()
    if (!running) data.rooms.update(rid, { $set: { streamingOptions: { type: 'call' } } })
    return { url: `${server.url}/stand-in/conference/${rid}` }
  })

  server.method('bbbEnd', function (argument) {
    const { rid, running, mayManage } = meetingOf(this, argument)
    if (!mayManage) throw notAllowed()
    // Ending a meeting that isn't running changes nothing and is no error.
    if (running) data.rooms.update(rid, { $set: { streamingOptions: {} } })
  })
}
