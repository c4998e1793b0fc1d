/*
 * Lets administrators define roles, attach them to permissions and hand them to users. A role's
 * scope decides where its holders are recorded: on the user, or on the subscription that links a
 * user to one room. The methods for granting, revoking, deleting and listing must therefore agree
 * on that distinction. Roles are referred to by _id throughout, which for roles saved here equals
 * the name.
 */
import { keepLastAdmin } from '../chat/users'
import type { Caller } from '../core/caller'
import { check, checkOptional } from '../core/check'
import { invalid, ServerError } from '../core/errors'
import { pagedRows } from '../core/paging'
import type { Server } from '../core/server'

/** Editing roles: their permissions, their properties and who holds them. */
export const register = (server: Server) => {
  const { data } = server

  const findRole = (name: unknown) => data.roles.require('role', name)

  // Builds both the granting and the revoking method, which differ only in the update operator.
  // The inner function is not an arrow because it needs the caller as this.
  const changePermission = (operator: '$addToSet' | '$pull') =>
    function (this: Caller, id: unknown, role: unknown) {
      check(id, 'string')
      const permission = data.permissions.findOne(id)
      // The permission is looked up first only to learn which right is needed, as those of the
      // level 'settings' need another one. An unknown id counts as ordinary here and is reported
      // after the check.
      this.requirePermission(permission?.level === 'settings' ? 'access-setting-permissions' : 'access-permissions')
      if (!permission) throw invalid('permission')
      data.permissions.update(id, { [operator]: { roles: findRole(role)._id } })
    }
  server.method('authorization:addPermissionToRole', changePermission('$addToSet'))
  server.method('authorization:removeRoleFromPermission', changePermission('$pull'))

  server.method('authorization:saveRole', function (role) {
    this.requirePermission('access-permissions')
    check(role, 'object')
    const { name, description, mandatory2fa } = role
    check(name, 'string')
    check(description, 'string')
    check(mandatory2fa, 'boolean')
    if (!name.trim()) throw new ServerError('error-role-name-required', 'Role name is required')
    // The name serves as the key, so saving under a new name creates another role and renames
    // nothing.
    const stored = data.roles.findOne(name)
    // Any scope other than 'Subscriptions' is taken as 'Users'. A protected role keeps its stored
    // scope whatever is sent, though its description and two-factor flag can change.
    const wanted = role.scope === 'Subscriptions' ? role.scope : 'Users'
    const fields = { description, mandatory2fa, scope: stored?.protected ? stored.scope : wanted } as const
    if (stored) data.roles.update(name, { $set: fields })
    else data.roles.insert({ _id: name, name, ...fields })
  })

  server.method('authorization:deleteRole', function (name) {
    this.requirePermission('access-permissions')
    const role = findRole(name)
    // Serves twice: as a selector it matches records whose roles contain this one, and as the
    // operand of $pull it names what to take out.
    const held = { roles: role._id }
    if (role.protected) throw new ServerError('error-delete-protected-role', 'Cannot delete a protected role')
    // Both tables are searched because a role may be held globally or in a single room.
    // Permissions do not count as use; the role is pulled from them below, so that none refers to
    // a removed role.
    if (data.users.findOne(held) || data.subscriptions.findOne(held)) {
      throw new ServerError('error-role-in-use', 'Cannot delete a role that is in use')
    }
    data.permissions.update(held, { $pull: held })
    data.roles.remove(role._id)
  })

  const changeHolder = (operator: '$addToSet' | '$pull') =>
    function (this: Caller, name: unknown, username: unknown, rid: unknown) {
      this.requirePermission('access-permissions')
      const role = findRole(name)
      checkOptional(rid, 'string')
      const user = data.users.require('user', username, 'username')
      // The admin role needs a second right to give or take. Taking it away also passes through
      // keepLastAdmin before anything is changed.
      if (role._id === 'admin') {
        this.requirePermission('assign-admin-role')
        if (operator === '$pull') keepLastAdmin(server, user)
      }
      const change = { [operator]: { roles: role._id } }
      // For a role held globally the room id is ignored.
      if (role.scope !== 'Subscriptions') return data.users.update(user._id, change)
      // A missing room id and a user who is not in the room end in the same error.
      const subscription = rid && data.subscriptions.findOne({ rid, 'u._id': user._id })
      if (!subscription) throw new ServerError('error-user-not-in-room', 'The user is not in this room')
      data.subscriptions.update(subscription._id, change)
    }
  server.method('authorization:addUserToRole', changeHolder('$addToSet'))
  server.method('authorization:removeUserFromRole', changeHolder('$pull'))

  server.rest('GET', 'roles.getUsersInRole', (request) => {
    request.requirePermission('access-permissions')
    const role = findRole(request.query.get('role'))
    const members = data.subscriptions.find({ rid: request.query.get('roomId') ?? '', roles: role._id })
    // The holders of a room role are found through the subscriptions of that room and then loaded
    // as users. Other roles are read directly from the users, and the room plays no part.
    const holders =
      role.scope === 'Subscriptions' ? { _id: { $in: members.map(({ u }) => u._id) } } : { roles: role._id }
    const users = data.users.find(holders, { fields: { name: 1, username: 1, emails: 1 } })
    return pagedRows(request, 'users', users, { username: 1, _id: 1 })
  })
}
