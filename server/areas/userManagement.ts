/*
 * Creates, changes, deletes and disables accounts on behalf of another user. Each method asks for
 * a permission before it looks up the account, and keepLastAdmin stands before the steps that
 * would take an administrator away. Writes come last, so a call refused by these checks leaves the
 * account as it was.
 */
import type { UserRecord } from '../../client/foundation/data/records'
import { deleteUser } from '../chat/deleteUser'
import { endLogins } from '../chat/login'
import { joinDefaultRooms } from '../chat/rooms'
import { checkEmail, checkUsername, createUser, keepLastAdmin } from '../chat/users'
import type { Caller } from '../core/caller'
import { check, checkArrayOf, checkOptional } from '../core/check'
import { digest } from '../core/credentials'
import { notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'

/** What administrators do to the accounts of others. The stand-in sends no email, so no random password either. */
export const register = (server: Server) => {
  const { data, credentials } = server

  const requireAccount = (id: unknown) => data.users.require('user', id)

  const checkRoles = (caller: Caller, roles: string[], user?: UserRecord) => {
    // An unknown role has no scope and is refused like one of another scope.
    if (roles.some((role) => data.roles.findOne(role)?.scope !== 'Users')) throw notAllowed()
    // The permission is needed only when being an administrator changes. An administrator saved
    // with roles ['user'] gives false against true and goes on to the checks; a new account
    // without 'admin' returns here.
    if (roles.includes('admin') === Boolean(user?.roles?.includes('admin'))) return
    caller.requirePermission('assign-admin-role')
    if (user) keepLastAdmin(server, user)
  }

  server.method('insertOrUpdateUser', function (form) {
    check(form, 'object')
    this.requirePermission(form._id ? 'edit-other-user-info' : 'create-user')
    const known = form._id ? requireAccount(form._id) : undefined
    // An edit may leave the username out; the account's own then takes its place and passes
    // through the same checks.
    const { name, username = known?.username, statusText, email, password, requirePasswordChange, roles } = form
    checkOptional(name, 'string')
    checkOptional(statusText, 'string')
    checkOptional(password, 'string')
    checkOptional(requirePasswordChange, 'boolean')
    check(username, 'string')
    check(email, 'string')
    checkArrayOf(roles, 'string')
    checkUsername(server, username, known)
    checkEmail(server, email, known)
    checkRoles(this, roles, known)
    if (known && password) this.requirePermission('edit-other-user-password')
    if (!known && !password && !form.setRandomPassword) {
      throw new ServerError('error-the-field-is-required', 'The field is required', { field: 'Password' })
    }
    const emails = [{ address: email.toLowerCase(), verified: form.verified === true }]
    const given = Object.entries({ name, username, statusText, requirePasswordChange, roles, emails })
    // Null and undefined are dropped, so an edit keeps what is stored for them. An empty string or
    // false stays in, which lets a status text be cleared.
    const fields = Object.fromEntries(given.filter(([, value]) => value != null))
    const user = known ?? createUser(server, fields)
    if (known) data.users.update(known._id, { $set: fields })
    else if (form.joinDefaultChannels) joinDefaultRooms(server, user)
    if (password) credentials.setPassword(user._id, digest(password))
  })

  server.method('deleteUser', function (userId) {
    this.requirePermission('delete-user')
    const user = requireAccount(userId)
    keepLastAdmin(server, user)
    deleteUser(server, user._id)
    return true
  })

  server.method('setAdminStatus', function (userId, admin) {
    this.requirePermission('assign-admin-role')
    check(admin, 'boolean')
    const user = requireAccount(userId)
    if (!admin) keepLastAdmin(server, user)
    // $addToSet adds nothing when the role is there already, and $pull leaves the other roles.
    data.users.update(user._id, { [admin ? '$addToSet' : '$pull']: { roles: 'admin' } })
    return true
  })

  server.method('setUserActiveStatus', function (userId, active) {
    this.requirePermission('edit-other-user-active-status')
    check(active, 'boolean')
    const user = requireAccount(userId)
    if (!active) {
      keepLastAdmin(server, user)
      // Runs after keepLastAdmin, so a refusal doesn't log the last administrator out.
      endLogins(server, user._id)
    }
    data.users.update(user._id, { $set: { active } })
    return true
  })
}
