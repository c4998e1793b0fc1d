/*
 * Keeps a room's conference alive and announces it. Both methods need the Jitsi setting and
 * membership in the room. Clients extend the timeout by calling jitsi:updateTimeout again.
 */
import { randomUUID } from 'node:crypto'
import { TIMEOUT } from '../../../client/calls/conference/timing'
import { postSystemMessage } from '../../chat/messages'
import type { Caller } from '../../core/caller'
import { notAllowed } from '../../core/errors'
import type { Server } from '../../core/server'

export const registerConferences = (server: Server) => {
  const { data } = server

  const roomOf = (caller: Caller, rid: unknown) => {
    if (!data.setting('Jitsi_Enabled')) throw notAllowed()
    caller.requireMember(rid)
    return caller.requireRoom(rid)
  }

  server.method('jitsi:updateTimeout', function (rid) {
    const { _id, jitsiTimeout = 0 } = roomOf(this, rid)
    data.rooms.update(_id, { $set: { jitsiTimeout: new Date(Date.now() + TIMEOUT) } })
    // This is the timeout from before the update. While it still lies ahead the conference is
    // already announced, so only a first call, or one after it ran out, posts the message.
    if (Number(jitsiTimeout) > Date.now()) return
    const join = { icon: 'icon-videocam', i18nLabel: 'Click_to_join', method_id: 'joinJitsiCall', params: '' }
    postSystemMessage(server, _id, 'jitsi_call_started', '', this.requireUser(), { actionLinks: { join } })
  })

  server.method('jitsi:generateAccessToken', function (rid) {
    roomOf(this, rid)
    return randomUUID()
  })
}
