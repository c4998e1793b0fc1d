/*
 * Checks the token requirements that rooms can carry, and tells clients which rooms have them and
 * what they are.
 */
import type { TokenpassRequirement } from '../../client/foundation/data/records'
import { check, checkArrayOf } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'

/**
 * Builds a new object from the known fields, so extra ones are dropped and a balance of 5 is
 * stored as "5".
 */
export const toRequirement = (value: unknown): TokenpassRequirement => {
  check(value, 'object')
  const { require, tokens } = value
  if (require !== 'all' && require !== 'any') throw new ServerError(400, 'Invalid token requirement')
  checkArrayOf(tokens, 'object')
  return { require, tokens: tokens.map(({ token, balance }) => ({ token: String(token), balance: String(balance) })) }
}

/** The stand-in keeps no balances: a Tokenpass user is offered every room that asks for tokens. */
export const register = (server: Server) => {
  server.method('findTokenChannels', function () {
    if (!this.requireUser().services?.tokenpass) return []
    // Asking for entry 0 finds rooms with at least one token, so an empty list does not count.
    const rooms = server.data.rooms.find({ 'tokenpass.tokens.0': { $exists: true } })
    return rooms.map(({ _id, t, name, fname }) => ({ _id, t, name, fname }))
  })

  server.method('getChannelTokenpass', function (rid) {
    // A room without requirements gives an empty object, not undefined.
    return this.requireRoom(rid).tokenpass ?? {}
  })
}
