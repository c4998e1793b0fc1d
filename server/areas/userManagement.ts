import type { UserRecord } from '../../client/foundation/data/records'
import { deleteUser } from '../chat/deleteUser'
import { joinDefaultRooms } from '../chat/rooms'
import { createUser, emailPattern, findUserByEmail, isUsernameTaken, isValidName } from '../chat/users'
import type { Caller } from '../core/caller'
import { check, checkArrayOf, checkOptional } from '../core/check'
import { digest } from '../core/credentials'
import { notAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'

/** What administrators do to the accounts of others. The stand-in sends no email, so no random password either. */
export const register = (server: Server) => {
  const { data, credentials } = server

  const requireAccount = (id: unknown) => {
    check(id, 'string')
    const user = data.users.findOne(id)
    if (!user) throw new ServerError('error-invalid-user', 'Invalid user')
    return user
  }

  const keepLastAdmin = ({ roles }: UserRecord) => {
    if (roles?.includes('admin') && data.users.find({ roles: 'admin', active: true }).length === 1) {
      throw new ServerError('error-action-not-allowed', 'Not allowed', { action: 'Remove_last_admin' })
    }
  }

  const checkUsername = (username: string, user?: UserRecord) => {
    if (!isValidName(server, username)) throw new ServerError('error-invalid-username', 'Invalid username')
    if (username.toLowerCase() !== user?.username?.toLowerCase() && isUsernameTaken(server, username)) {
      throw new ServerError('error-field-unavailable', 'Already in use', { field: username })
    }
  }

  const checkEmail = (email: string, user?: UserRecord) => {
    if (!emailPattern.test(email)) throw new ServerError('error-invalid-email', 'Invalid email', { email })
    const holder = findUserByEmail(server, email)
    if (holder && holder._id !== user?._id) {
      throw new ServerError('error-field-unavailable', 'Already in use', { field: email })
    }
  }

  const checkRoles = (caller: Caller, roles: string[], user?: UserRecord) => {
    if (roles.some((role) => data.roles.findOne(role)?.scope !== 'Users')) throw notAllowed()
    if (roles.includes('admin') === Boolean(user?.roles?.includes('admin'))) return
    caller.requirePermission('assign-admin-role')
    if (user) keepLastAdmin(user)
  }

  server.method('insertOrUpdateUser', function (form) {
    check(form, 'object')
    this.requirePermission(form._id ? 'edit-other-user-info' : 'create-user')
    const known = form._id ? requireAccount(form._id) : undefined
    const { name, username = known?.username, statusText, email, password, requirePasswordChange, roles } = form
    checkOptional(name, 'string')
    checkOptional(statusText, 'string')
    checkOptional(password, 'string')
    checkOptional(requirePasswordChange, 'boolean')
    check(username, 'string')
    check(email, 'string')
    checkArrayOf(roles, 'string')
    checkUsername(username, known)
    checkEmail(email, known)
    checkRoles(this, roles, known)
    if (known && password) this.requirePermission('edit-other-user-password')
    if (!known && !password && !form.setRandomPassword) {
      throw new ServerError('error-the-field-is-required', 'The field is required', { field: 'Password' })
    }
    const emails = [{ address: email.toLowerCase(), verified: form.verified === true }]
    const given = Object.entries({ name, username, statusText, requirePasswordChange, roles, emails })
    const fields = Object.fromEntries(given.filter(([, value]) => value != null))
    const user = known ?? createUser(server, fields)
    if (known) data.users.update(known._id, { $set: fields })
    else if (form.joinDefaultChannels) joinDefaultRooms(server, user)
    if (password) credentials.setPassword(user._id, digest(password))
  })

  server.method('deleteUser', function (userId) {
    this.requirePermission('delete-user')
    const user = requireAccount(userId)
    keepLastAdmin(user)
    deleteUser(server, user._id)
    return true
  })

  server.method('setAdminStatus', function (userId, admin) {
    this.requirePermission('assign-admin-role')
    check(admin, 'boolean')
    const user = requireAccount(userId)
    if (!admin) keepLastAdmin(user)
    data.users.update(user._id, { [admin ? '$addToSet' : '$pull']: { roles: 'admin' } })
    return true
  })

  server.method('setUserActiveStatus', function (userId, active) {
    this.requirePermission('edit-other-user-active-status')
    check(active, 'boolean')
    const user = requireAccount(userId)
    if (!active) {
      keepLastAdmin(user)
      credentials.revokeOthers(user._id, undefined)
    }
    data.users.update(user._id, { $set: { active } })
    return true
  })
}
