/*
 * Lets users edit their own profile, ask whether a username is free, and delete their account.
 * `saveUserProfile` finishes its checks of settings, types, password, username and email before it
 * writes, so a request that fails one of them changes nothing.
 */
import { deleteUser } from '../chat/deleteUser'
import { checkEmail, checkUsername, isUsernameTaken } from '../chat/users'
import { check, checkOptional } from '../core/check'
import { digest } from '../core/credentials'
import { invalid, notAllowed } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_AllowDeleteOwnAccount: false,
    Accounts_AllowEmailChange: true,
    Accounts_AllowEmailNotifications: true,
    Accounts_AllowPasswordChange: true,
    Accounts_AllowRealNameChange: true,
    Accounts_AllowUserAvatarChange: true,
    Accounts_AllowUserProfileChange: true,
    Accounts_AllowUsernameChange: true,
  }),
]

/**
 * `saveUserProfile` walks through this table, so a field missing here is not tied to a setting of
 * its own.
 */
const allowedBy = {
  realname: 'Accounts_AllowRealNameChange',
  statusText: 'Accounts_AllowUserStatusMessageChange',
  username: 'Accounts_AllowUsernameChange',
  email: 'Accounts_AllowEmailChange',
  newPassword: 'Accounts_AllowPasswordChange',
} as const

export const register = (server: Server) => {
  const { data, credentials } = server

  server.method('checkUsernameAvailability', function (username) {
    check(username, 'string')
    return !isUsernameTaken(server, username, this.requireUser())
  })

  server.method('saveUserProfile', function (profile, customFields) {
    const user = this.requireUser()
    check(profile, 'object')
    check(customFields, 'object')
    if (!data.setting('Accounts_AllowUserProfileChange')) throw notAllowed()
    // The cast on the next line relies on this check that the values are strings or absent.
    for (const value of [...Object.values(profile), ...Object.values(customFields)]) checkOptional(value, 'string')
    const { realname, statusText, username, email, newPassword, typedPassword = '' } = profile as Record<string, string>
    for (const [field, setting] of Object.entries(allowedBy)) {
      // Presence alone counts, even with an unchanged value, so a client must leave out the fields
      // that are switched off.
      if (field in profile && !data.setting(setting)) throw notAllowed()
    }
    // An empty `newPassword` means no change. An account without a password has nothing to confirm
    // with, so none is asked for.
    const needsPassword = (email !== undefined || newPassword) && credentials.hasPassword(user._id)
    if (needsPassword && !credentials.isPassword(user._id, typedPassword)) throw invalid('password')
    if (username !== undefined) checkUsername(server, username, user)
    if (email !== undefined) checkEmail(server, email, user)

    // Spreading `false` or `undefined` adds nothing, so only the fields sent are written: {
    // realname: 'Ann' } gives just { name: 'Ann' }. A sent email is stored in lower case and as
    // unverified.
    const changes = {
      ...(realname !== undefined && { name: realname }),
      ...(statusText !== undefined && { statusText }),
      ...(username !== undefined && { username }),
      ...(email !== undefined && { emails: [{ address: email.toLowerCase(), verified: false }] }),
      // Sent anew, the services tell the client that there is a password now.
      ...(newPassword && { services: { ...user.services } }),
    }
    // Comes before the update, since that update tells the client that a password exists.
    if (newPassword) credentials.setPassword(user._id, digest(newPassword))
    data.users.update(user._id, { $set: { ...changes, customFields: { ...user.customFields, ...customFields } } })
    return true
  })

  server.method('deleteUserOwnAccount', function (proof) {
    const { _id, username } = this.requireUser()
    check(proof, 'string')
    if (!data.setting('Accounts_AllowDeleteOwnAccount')) throw notAllowed()
    // An account without a password is confirmed by typing its username.
    if (!(credentials.hasPassword(_id) ? credentials.isPassword(_id, proof) : proof === username))
      throw invalid('password')
    deleteUser(server, _id)
  })
}
