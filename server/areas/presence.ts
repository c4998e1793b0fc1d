import type { Status } from '../../client/foundation/data/records'
import { check, ServerError } from '../caller'
import type { Connection } from '../connection'
import type { Server } from '../server'

const statuses: Status[] = ['offline', 'online', 'away', 'busy']

/** Sample people keep the status that they were given until somebody signs in as them. */
export const presence = (server: Server) => {
  const { data } = server

  data.users.onChange((_action, user, before) => {
    if (before && user.status === before.status && user.statusText === before.statusText) return
    const status = statuses.indexOf(user.status ?? 'offline')
    server.notifyLogged('user-status', [user._id, user.username, status, user.statusText])
  })

  server.method('listCustomUserStatus', function () {
    this.requireUser()
    return data.customStatuses.find()
  })

  data.customStatuses.onChange((action, userStatusData) => {
    server.notifyLogged(action === 'removed' ? 'deleteCustomUserStatus' : 'updateCustomUserStatus', { userStatusData })
  })

  const settle = (userId: string) => {
    const user = data.users.findOne(userId)
    if (!user) return
    const here = [...server.connections].filter((connection) => connection.userId === userId)
    const active = here.some(({ activity }) => activity === 'online')
    const statusConnection: Status = here.length === 0 ? 'offline' : active ? 'online' : 'away'
    const chosen = user.statusDefault ?? 'online'
    const status = here.length === 0 || chosen === 'online' ? statusConnection : chosen
    if (status !== user.status || statusConnection !== user.statusConnection) {
      data.users.update(userId, { $set: { status, statusConnection } })
    }
  }
  server.onMoved(settle)

  const report = (activity: Connection['activity']) =>
    function (this: Connection) {
      const user = this.requireUser()
      this.activity = activity
      settle(user._id)
    }
  server.method('UserPresence:online', report('online'))
  server.method('UserPresence:away', report('away'))

  const choose = (userId: string, status: unknown) => {
    if (!statuses.includes(status as Status)) throw new ServerError('error-status-not-allowed', 'Invalid status')
    data.users.update(userId, { $set: { statusDefault: status } })
    settle(userId)
  }

  server.method('UserPresence:setDefaultStatus', function (status) {
    choose(this.requireUser()._id, status)
  })

  server.method('setUserStatus', function (status, text) {
    const user = this.requireUser()
    if (text !== undefined && text !== null) {
      check(text, 'text')
      const statusText = text.trim()
      if (statusText.length > 120) throw new ServerError('error-status-too-long', 'The status text is too long')
      if (statusText !== (user.statusText ?? '')) {
        if (!data.setting('Accounts_AllowUserStatusMessageChange')) {
          throw new ServerError('error-not-allowed', 'Not allowed')
        }
        data.users.update(user._id, { $set: { statusText } })
      }
    }
    if (status) choose(user._id, status)
  })
}
