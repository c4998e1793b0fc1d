/*
 * Derives a user's status from their open connections, their away reports and the status they
 * chose. Connection changes, logins, reports and `setUserStatus` lead to `updateStatus`, which
 * writes to the user table only if a value differs. The listener on that table then sends the
 * notice.
 */
import type { Status } from '../../client/foundation/data/records'
import { check, checkOptional } from '../core/check'
import type { Connection } from '../core/connection'
import { notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_AllowUserStatusMessageChange: true,
  }),
]

/**
 * Clients get the position in this list, not the word ('away' is sent as 2), so the order must not
 * change.
 */
const statuses: Status[] = ['offline', 'online', 'away', 'busy']

/** Sample users keep their sample status until somebody logs in as them. */
export const register = (server: Server) => {
  const { data } = server
  /** The connections that have reported their user as away. */
  const away = new WeakSet<Connection>()

  data.users.onChange((_action, user, before) => {
    if (before && user.status === before.status && user.statusText === before.statusText) return
    const status = statuses.indexOf(user.status ?? 'offline')
    server.notifyLogged('user-status', [user._id, user.username, status, user.statusText])
  })

  // One active connection is enough for 'online'; if all are away, the result is 'away'. A chosen
  // 'busy' replaces that in `status`, while `statusConnection` still says 'online' or 'away'.
  // Without connections the user is 'offline' whatever they chose.
  const updateStatus = (userId: string) => {
    const user = data.users.findOne(userId)
    if (!user) return
    const connections = [...server.connections].filter((connection) => connection.userId === userId)
    const active = connections.some((connection) => !away.has(connection))
    const statusConnection: Status = connections.length === 0 ? 'offline' : active ? 'online' : 'away'
    const chosen = user.statusDefault ?? 'online'
    const status = connections.length === 0 || chosen === 'online' ? statusConnection : chosen
    if (status !== user.status || statusConnection !== user.statusConnection) {
      data.users.update(userId, { $set: { status, statusConnection } })
    }
  }
  server.hooks.on('userConnectionsChanged', updateStatus)
  server.hooks.on('loggedIn', (user, connection) => {
    // `delete` is true only if the connection was marked away, so other logins cause no update
    // here.
    if (away.delete(connection)) updateStatus(user._id)
  })

  // Marks the calling connection, not the user, so a second active one keeps them online. The mark
  // must change before `updateStatus` reads it.
  const report = (activity: 'online' | 'away') =>
    function (this: Connection) {
      const user = this.requireUser()
      if (activity === 'away') away.add(this)
      else away.delete(this)
      updateStatus(user._id)
    }
  server.method('getUserStatusText', function (userId) {
    this.requireUser()
    check(userId, 'string')
    return data.users.findOne(userId)?.statusText
  })

  server.method('UserPresence:online', report('online'))
  server.method('UserPresence:away', report('away'))

  server.method('setUserStatus', function (status, text) {
    const user = this.requireUser()
    checkOptional(text, 'string')
    if (typeof text === 'string') {
      const statusText = text.trim()
      if (statusText.length > 120) throw new ServerError('error-status-too-long', 'The status text is too long')
      // The setting matters only if the text differs, so a client may send the old text along with
      // a new status.
      if (statusText !== (user.statusText ?? '')) {
        if (!data.setting('Accounts_AllowUserStatusMessageChange')) throw notAllowed()
        data.users.update(user._id, { $set: { statusText } })
      }
    }
    if (!status) return
    if (!statuses.includes(status as Status)) throw new ServerError('error-status-not-allowed', 'Invalid status')
    // Written first, because `updateStatus` reads the user from the table again.
    data.users.update(user._id, { $set: { statusDefault: status } })
    updateStatus(user._id)
  })
}
