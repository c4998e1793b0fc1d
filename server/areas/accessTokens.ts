/*
 * Lets a user list, create, replace and remove named API tokens. The tokens are kept in memory per
 * user and name, next to a function that revokes the matching credential. Each route goes through
 * tokensOf, which demands the permission before anything is read or changed.
 */
import type { PersonalAccessToken } from '../../client/account/names'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'

const permission = 'create-personal-access-tokens'

export const permissions = { [permission]: ['admin', 'user'] }

type Tokens = Map<string, PersonalAccessToken & { revoke: () => void }>

/** Named tokens that work for the REST interface, and not as a login. */
export const register = (server: Server) => {
  const { credentials } = server
  const byUser = new Map<string, Tokens>()

  const tokensOf = (caller: Caller) => {
    const { _id } = caller.requirePermission(permission)
    // The first use creates the user's map, so callers can rely on getting one.
    if (!byUser.has(_id)) byUser.set(_id, new Map())
    return byUser.get(_id)!
  }

  const nameIn = (request: unknown) => {
    check(request, 'object')
    check(request.tokenName, 'string')
    return request.tokenName
  }

  const generate = (caller: Caller, name: string) => {
    const tokens = tokensOf(caller)
    if (tokens.has(name)) throw new ServerError('error-token-already-exists', 'A token with this name already exists')
    const { token } = credentials.issue(caller.requireUser()._id, 'api', 100 * 365)
    const createdAt = new Date().toISOString()
    // Just the last six characters are kept for the list; the full token leaves once, as the
    // result of generate.
    tokens.set(name, { name, createdAt, lastTokenPart: token.slice(-6), revoke: credentials.revoker(token) })
    return token
  }

  const remove = (caller: Caller, name: string) => {
    const token = tokensOf(caller).get(name)
    if (!token) throw new ServerError('error-token-does-not-exists', 'Token does not exist')
    token.revoke()
    tokensOf(caller).delete(name)
  }

  // The revoke function is taken out of each entry, leaving the plain data for the answer.
  server.rest('GET', 'users.getPersonalAccessTokens', (request) => ({
    tokens: Array.from(tokensOf(request).values(), ({ revoke, ...token }) => token),
  }))

  server.method('personalAccessTokens:generateToken', function (request) {
    return generate(this, nameIn(request))
  })

  server.method('personalAccessTokens:regenerateToken', function (request) {
    // An unknown name throws here, so regenerating can't create a token. Removing first also frees
    // the name, which generate would otherwise refuse as taken.
    remove(this, nameIn(request))
    return generate(this, nameIn(request))
  })

  server.method('personalAccessTokens:removeToken', function (request) {
    remove(this, nameIn(request))
  })
}
