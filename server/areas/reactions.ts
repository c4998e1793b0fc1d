/*
 * Adds or takes back a member's emoji reaction, kept on the message as a list of usernames per
 * emoji.
 */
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
    const { ro, reactWhenReadOnly, unmuted, muted } = this.requireRoom(message.rid)
    // In a read-only room, either `reactWhenReadOnly` or a place in `unmuted` is enough; `muted`
    // refuses in any room.
    if ((ro && !reactWhenReadOnly && !unmuted?.includes(username!)) || muted?.includes(username!)) throw notAllowed()
    const before = message.reactions?.[reaction]?.usernames ?? []
    const others = before.filter((name) => name !== username)
    // A shorter list means the caller had reacted: for 'bob', ['ann', 'bob'] becomes ['ann'], and
    // the next call adds him again.
    const usernames = others.length < before.length ? others : [...before, username!]
    const { [reaction]: _, ...rest } = message.reactions ?? {}
    const reactions = usernames.length > 0 ? { ...message.reactions, [reaction]: { usernames } } : rest
    // Removes the field once no reaction is left, so no empty object stays behind.
    data.messages.update(id, Object.keys(reactions).length > 0 ? { $set: { reactions } } : { $unset: { reactions: 1 } })
  })
}
