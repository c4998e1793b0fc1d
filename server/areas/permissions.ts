/*
 * Turns changes to permissions, roles, users and subscriptions into notices for clients, and
 * answers reads of permissions and roles. Roles sit on the user record or, for a single room, on
 * the subscription. Both go through the same comparison of old and new lists. The methods here
 * change none of these tables.
 */
import type { RoleRecord, UserRef } from '../../client/foundation/data/records'
import { userRef } from '../chat/users'
import { check } from '../core/check'
import type { Server } from '../core/server'
import { toldAs } from '../core/table'

export const permissions = {
  'access-permissions': ['admin'],
  'access-setting-permissions': ['admin'],
}

export const roles: RoleRecord[] = [
  { _id: 'admin', name: 'admin', description: 'Admin', scope: 'Users', protected: true },
  { _id: 'user', name: 'user', description: '', scope: 'Users', protected: true },
  { _id: 'bot', name: 'bot', description: '', scope: 'Users', protected: true },
  { _id: 'owner', name: 'owner', description: 'Owner', scope: 'Subscriptions', protected: true },
  { _id: 'moderator', name: 'moderator', description: 'Moderator', scope: 'Subscriptions', protected: true },
  { _id: 'leader', name: 'leader', description: 'Leader', scope: 'Subscriptions', protected: true },
]

export const register = (server: Server) => {
  const { data } = server

  // Sends one notice per difference: from ['user'] to ['user', 'admin'] only 'admin' is told, as
  // 'added'. Missing lists count as empty, so a new record has all its roles told as added.
  // `scope` is the room id for a subscription and undefined for a user.
  const notifyRoleChanges = (u: UserRef, now: string[] = [], before: string[] = [], scope?: string) => {
    for (const _id of now) if (!before.includes(_id)) notifyRoleChange('added', _id, u, scope)
    for (const _id of before) if (!now.includes(_id)) notifyRoleChange('removed', _id, u, scope)
  }
  const notifyRoleChange = (type: string, _id: string, user: UserRef, scope?: string) =>
    server.notifyLogged('roles-change', { type, _id, u: userRef(user), scope })

  data.permissions.onChange((action, { _updatedAt, ...permission }) =>
    server.notifyLogged('permissions-changed', toldAs(action), permission),
  )
  data.roles.onChange((action, role) => server.emit('roles', 'roles', { ...role, type: toldAs(action) }))
  // On removal the current list counts as empty, whatever the record still holds, so that roles in
  // `before` are told as removed.
  data.users.onChange((action, user, before) =>
    notifyRoleChanges(user, action === 'removed' ? [] : user.roles, before?.roles),
  )
  data.subscriptions.onChange((action, { u, roles, rid }, before) =>
    notifyRoleChanges(u, action === 'removed' ? [] : roles, before?.roles, rid),
  )

  server.method('permissions/get', function (since) {
    this.requireUser()
    if (since === undefined) return data.permissions.find()
    check(since, 'date')
    return data.permissions.since(since)
  })

  /** Only the users with a role other than "user". */
  server.method('getUserRoles', function () {
    this.requireUser()
    // A user without a role list is dropped by the filter too, which is why `roles!` holds in the
    // `map`.
    return data.users
      .find()
      .filter(({ roles }) => roles?.some((role) => role !== 'user'))
      .map(({ _id, username, roles }) => ({ _id, username: username!, roles: roles! }))
  })

  server.rest('GET', 'roles.list', (request) => {
    request.requireUser()
    return { roles: data.roles.find() }
  })
}
