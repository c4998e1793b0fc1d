import type { UserRecord } from '../../client/foundation/data/records'
import { perServer } from '../core/area'
import { check } from '../core/check'
import type { Connection } from '../core/connection'
import { ServerError } from '../core/errors'
import { Registry } from '../core/registry'
import type { Server } from '../core/server'
import { joinDefaultRooms } from './rooms'

declare module '../core/hooks' {
  interface ServerHooks {
    /** Also when a stored login is resumed. */
    loggedIn(user: UserRecord, connection: Connection): void
  }
}

/**
 * Other ways to log in, by the field of the `login` argument that marks them. A handler returns the user or throws.
 *
 *     loginHandlers(server).add('ldap', ({ username, ldapPass }) => …)
 */
export const loginHandlers = perServer(
  () => new Registry<(credentials: Record<string, unknown>) => UserRecord>('login handler'),
)

/** Users whose login was refused for an unverified email address. */
const refusedBefore = perServer(() => new Set<string>())

export const resumeLogin = (server: Server, connection: Connection, user: UserRecord, token: string, expires: Date) => {
  if (user.username && !user.lastLogin) joinDefaultRooms(server, user)
  server.data.users.update(user._id, { $set: { lastLogin: new Date() } })
  connection.setUser(user._id, token)
  server.hooks.run('loggedIn', user, connection)
  return { id: user._id, token, tokenExpires: expires }
}

/** Logs in a user who has proved who they are, unless the account is inactive or unverified. */
export const logIn = (server: Server, connection: Connection, user: UserRecord) => {
  if (user.active === false) throw new ServerError('error-user-is-not-activated', 'User is not activated')
  if (server.data.setting('Accounts_EmailVerification') && !user.emails?.some(({ verified }) => verified)) {
    // The first refusal follows the registration, which has just sent an email. Later ones offer to send another.
    const code = refusedBefore(server).has(user._id) ? 'no-valid-email' : 'error-invalid-email'
    refusedBefore(server).add(user._id)
    throw new ServerError(code, 'Invalid email')
  }
  const { token, expires } = server.credentials.issue(user._id)
  return resumeLogin(server, connection, user, token, expires)
}

/** Revokes a user's logins, all but `kept`, and closes the connections that use them. */
export const endLogins = ({ credentials, connections }: Server, userId: string, kept?: string) => {
  credentials.revokeOthers(userId, kept)
  // Later, so that the caller still gets the answer.
  setTimeout(() => {
    for (const connection of connections) {
      if (connection.userId === userId && !credentials.find(connection.token ?? '')) connection.close()
    }
  })
}

/** Returns the user to whom a token was issued. The token works only once. */
export const redeemToken = ({ data, credentials }: Server, token: unknown, purpose: string) => {
  check(token, 'string')
  const issued = credentials.find(token, purpose)
  const user = issued && data.users.findOne(issued.userId)
  if (!user) throw new ServerError(403, 'Token expired')
  credentials.revoke(token)
  return user
}
