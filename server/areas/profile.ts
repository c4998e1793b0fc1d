import type { UserRecord } from '../../client/foundation/data/records'
import { deleteUser } from '../chat/deleteUser'
import { emailPattern, findUserByEmail, isUsernameTaken, isValidName } from '../chat/users'
import { check, checkOptional } from '../core/check'
import { digest } from '../core/credentials'
import { notAllowed, ServerError } from '../core/errors'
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

const allowedBy = {
  realname: 'Accounts_AllowRealNameChange',
  statusText: 'Accounts_AllowUserStatusMessageChange',
  username: 'Accounts_AllowUsernameChange',
  email: 'Accounts_AllowEmailChange',
  newPassword: 'Accounts_AllowPasswordChange',
} as const

const unavailable = (field: string) =>
  new ServerError('error-field-unavailable', `${field} is already in use`, { field })

const wrongPassword = () => new ServerError('error-invalid-password', 'Invalid password')

export const register = (server: Server) => {
  const { data, credentials } = server

  const isAvailable = (user: UserRecord, username: string) =>
    username.toLowerCase() === user.username?.toLowerCase() || !isUsernameTaken(server, username)

  const checkedUsername = (user: UserRecord, username: string) => {
    if (!isValidName(server, username)) throw new ServerError('error-invalid-username', 'Invalid username')
    if (!isAvailable(user, username)) throw unavailable(username)
    return username
  }

  const checkedEmail = (user: UserRecord, email: string) => {
    if (!emailPattern.test(email)) throw new ServerError('error-invalid-email', 'Invalid email', { email })
    const owner = findUserByEmail(server, email)
    if (owner && owner._id !== user._id) throw unavailable(email)
    return { address: email.toLowerCase(), verified: false }
  }

  server.method('checkUsernameAvailability', function (username) {
    check(username, 'string')
    return isAvailable(this.requireUser(), username)
  })

  server.method('saveUserProfile', function (profile, customFields) {
    const user = this.requireUser()
    check(profile, 'object')
    check(customFields, 'object')
    if (!data.setting('Accounts_AllowUserProfileChange')) throw notAllowed()
    for (const value of [...Object.values(profile), ...Object.values(customFields)]) checkOptional(value, 'string')
    const { realname, statusText, username, email, newPassword, typedPassword = '' } = profile as Record<string, string>
    for (const [field, setting] of Object.entries(allowedBy)) {
      if (field in profile && !data.setting(setting)) throw notAllowed()
    }
    const needsPassword = (email !== undefined || newPassword) && credentials.hasPassword(user._id)
    if (needsPassword && !credentials.isPassword(user._id, typedPassword)) throw wrongPassword()
    const changes = {
      ...(realname !== undefined && { name: realname }),
      ...(statusText !== undefined && { statusText }),
      ...(username !== undefined && { username: checkedUsername(user, username) }),
      ...(email !== undefined && { emails: [checkedEmail(user, email)] }),
      // Sent anew, the services tell the client that there is a password now.
      ...(newPassword && { services: { ...user.services } }),
    }
    if (newPassword) credentials.setPassword(user._id, digest(newPassword))
    data.users.update(user._id, { $set: { ...changes, customFields: { ...user.customFields, ...customFields } } })
    return true
  })

  server.method('deleteUserOwnAccount', function (proof) {
    const { _id, username } = this.requireUser()
    check(proof, 'string')
    if (!data.setting('Accounts_AllowDeleteOwnAccount')) throw notAllowed()
    if (!(credentials.hasPassword(_id) ? credentials.isPassword(_id, proof) : proof === username)) throw wrongPassword()
    deleteUser(server, _id)
    // After the answer has left.
    setTimeout(() => {
      for (const connection of server.connections) if (connection.userId === _id) connection.close()
    })
  })
}
