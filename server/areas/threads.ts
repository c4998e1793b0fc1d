import { requireUserMessage } from '../chat/messages'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Threads', {
    Threads_enabled: true,
  }),
]

export const register = (server: Server) => {
  const { data } = server

  server.hooks.on('messageReceived', (draft, { tmid }) => {
    if (typeof tmid === 'string') draft.tmid = tmid
  })

  server.hooks.on('messagePosted', ({ tmid, ts, u }) => {
    if (tmid) data.messages.update(tmid, { $inc: { tcount: 1 }, $set: { tlm: ts }, $addToSet: { replies: u._id } })
  })

  const follow = (caller: Caller, thread: unknown, change: '$addToSet' | '$pull') => {
    check(thread, 'object')
    const { _id } = requireUserMessage(server, caller, thread.mid)
    data.messages.update(_id, { [change]: { replies: caller.requireUser()._id } })
  }

  server.method('followMessage', function (thread) {
    follow(this, thread, '$addToSet')
  })

  server.method('unfollowMessage', function (thread) {
    follow(this, thread, '$pull')
  })
}
