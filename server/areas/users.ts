import { check } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_CustomFieldsToShowInUserInfo: '',
  }),
]

export const permissions = {
  'assign-admin-role': ['admin'],
  'bulk-register-user': ['admin'],
  'create-user': ['admin'],
  'delete-user': ['admin'],
  'edit-other-user-active-status': ['admin'],
  'edit-other-user-info': ['admin'],
  'edit-other-user-password': ['admin'],
  'view-full-other-user-info': ['admin'],
  'view-user-administration': ['admin'],
}

export const register = (server: Server) => {
  const { data } = server

  data.users.onChange((action, user, before) => {
    const { _id, username, name } = user
    if (action === 'removed') return server.notifyLogged('Users:Deleted', { userId: _id })
    if (!before) return
    const fields = Object.entries(user).filter(([field, value]) => value !== before[field as keyof typeof before])
    server.notifyUser(_id, 'userData', { type: 'updated', id: _id, diff: Object.fromEntries(fields) })
    if (username !== before.username || name !== before.name) {
      server.notifyLogged('Users:NameChanged', { _id, name, username })
    }
  })

  server.rest('GET', 'me', (request) => request.requireUser())

  server.rest('GET', 'users.presence', (request) => {
    request.requireUser()
    const ids = request.query.get('ids')?.split(',')
    const from = request.query.get('from')
    const found = data.users.find({
      ...(ids && { _id: { $in: ids } }),
      ...(from && { _updatedAt: { $gt: new Date(from) } }),
    })
    return {
      users: found.map(({ _id, username, name, status, statusText, utcOffset }) => {
        return { _id, username, name, status, statusText, utcOffset }
      }),
      full: !from,
    }
  })

  server.method('userSetUtcOffset', function (hours) {
    const user = this.requireUser()
    check(hours, 'number')
    if (Math.abs(hours) > 14) throw new ServerError('error-invalid-utc-offset', 'Invalid offset')
    data.users.update(user._id, { $set: { utcOffset: hours } })
  })
}
