import { check } from '../core/check'
import { notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'

export const register = (server: Server) => {
  const { data } = server

  /** Toggles the caller's reaction. */
  server.method('setReaction', function (reaction, id) {
    const { username } = this.requireUser()
    check(reaction, 'string')
    check(id, 'string')
    if (!/^:[\w+-]+:$/.test(reaction)) throw new ServerError('error-not-allowed', 'Invalid emoji provided.')
    const message = data.messages.findOne(id)
    if (!message) throw notAllowed()
    this.requireMember(message.rid)
    const before = message.reactions?.[reaction]?.usernames ?? []
    const others = before.filter((name) => name !== username)
    const usernames = others.length < before.length ? others : [...before, username!]
    const { [reaction]: _, ...rest } = message.reactions ?? {}
    const reactions = usernames.length > 0 ? { ...rest, [reaction]: { usernames } } : rest
    data.messages.update(id, { $set: { reactions } })
  })
}
