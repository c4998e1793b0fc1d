/*
 * Answers queries about users and tells clients when a user changes. Updates to user records reach
 * the onChange handler, which sends the owner the changed fields and all who are logged in a
 * notice of a new name or a deletion. The REST routes shape what may be read: the own record,
 * presence, a profile or search results.
 */
import type { UserRecord } from '../../client/foundation/data/records'
import { renameInDirectRooms } from '../chat/rooms'
import { userRef } from '../chat/users'
import { check, checkArrayOf } from '../core/check'
import { invalid, ServerError } from '../core/errors'
import { jsonParameter } from '../core/paging'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_CustomFieldsToShowInUserInfo: '',
  }),
]

/**
 * Maps each permission to the roles that hold it. users.info asks for view-full-other-user-info;
 * the methods that administer accounts ask for several of the others.
 */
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

  /** The own record tells that there is a password. The hash itself stays here. */
  const ownServices = ({ _id, services }: UserRecord) =>
    server.credentials.hasPassword(_id) ? { ...services, password: { bcrypt: 'withheld' } } : services

  data.users.onChange((action, user, before) => {
    const { _id, username, name } = user
    if (action === 'removed') return server.notifyLogged('Users:Deleted', { userId: _id })
    if (!before) return
    // Compares by identity, so an object or array counts as changed when it was replaced, even by
    // one with equal contents.
    const fields = Object.entries(user).filter(([field, value]) => value !== before[field as keyof typeof before])
    const diff = Object.fromEntries(fields)
    if (diff.services) diff.services = ownServices(user)
    server.notifyUser(_id, 'userData', { type: 'updated', id: _id, diff })
    // A username set for the first time has no old name in direct rooms to replace.
    if (before.username && username !== before.username) renameInDirectRooms(server, before.username, username!)
    if (username !== before.username || name !== before.name) {
      server.notifyLogged('Users:NameChanged', { _id, name, username })
    }
  })

  server.rest('GET', 'me', (request) => {
    const user = request.requireUser()
    return { ...user, services: ownServices(user) }
  })

  server.rest('GET', 'users.presence', (request) => {
    request.requireUser()
    const ids = request.query.get('ids')?.split(',')
    const from = request.query.get('from')
    // Without ids all users are searched. With from, the answer holds those updated after that
    // time, and full: false tells the client that the list is partial.
    const found = data.users.find({
      ...(ids && { _id: { $in: ids } }),
      ...(from && { _updatedAt: { $gt: new Date(from) } }),
    })
    return {
      users: found.map(({ _id, username, status, statusText }) => ({ _id, username, status, statusText })),
      full: !from,
    }
  })

  server.rest('GET', 'users.info', (request) => {
    const asker = request.requireUser()
    const userId = request.query.get('userId')
    const user = data.users.findOne(userId ?? { username: request.query.get('username') ?? '' })
    if (!user) throw invalid('user')
    const { status, statusText, utcOffset, active, customFields } = user
    const open = { ...userRef(user), status, statusText, utcOffset, active, customFields }
    // The short form is for those who ask about someone else without the permission; one's own
    // record comes with the further fields.
    if (user._id !== asker._id && !request.hasPermission('view-full-other-user-info')) return { user: open }
    const { emails, phone, roles, createdAt, lastLogin, reason, requirePasswordChange } = user
    return { user: { ...open, emails, phone, roles, createdAt, lastLogin, reason, requirePasswordChange } }
  })

  server.rest('GET', 'users.autocomplete', (request) => {
    request.requireUser()
    const { term, exceptions = [], conditions = {} } = jsonParameter(request, 'selector') ?? {}
    // A request without a selector stops here, as term has no default.
    check(term, 'string')
    checkArrayOf(exceptions, 'string')
    check(conditions, 'object')
    // Conditions on other fields would give away what the caller may not read.
    if (Object.keys(conditions).some((field) => !['_id', 'roles', 'status', 'statusLivechat'].includes(field))) {
      throw new ServerError(400, 'Invalid conditions')
    }
    // Finds the term anywhere, in either case: 'NN' matches 'ann'. A user without a name is
    // compared as empty text.
    const matches = (text = '') => text.toLowerCase().includes(term.toLowerCase())
    const found = data.users
      .find({ ...conditions, active: true, username: { $nin: exceptions } }, { sort: { username: 1 } })
      .filter(({ username, name }) => username && (matches(username) || matches(name)))
    // Cut after filtering, so up to ten matches come, in order of username.
    return { items: found.slice(0, 10).map((user) => ({ ...userRef(user), status: user.status })) }
  })

  server.method('userSetUtcOffset', function (hours) {
    const user = this.requireUser()
    check(hours, 'number')
    // -14 and 14 themselves are accepted.
    if (Math.abs(hours) > 14) throw new ServerError('error-invalid-utc-offset', 'Invalid offset')
    data.users.update(user._id, { $set: { utcOffset: hours } })
  })
}
