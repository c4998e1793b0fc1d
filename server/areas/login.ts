/*
 * Logs users in and out and manages the tokens of their sessions. A login record is tried as a
 * token to resume, then as a second-factor wrapper, then with the registered handlers, and last as
 * a name and password. Each way ends in a found user who is passed on to logIn or resumeLogin, or
 * in an error.
 */
import { endLogins, logIn, loginHandlers, resumeLogin } from '../chat/login'
import { findUserByEmail } from '../chat/users'
import { check } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_EmailOrUsernamePlaceholder: '',
    Accounts_PasswordPlaceholder: '',
    Accounts_ShowFormLogin: true,
  }),
]

export const register = (server: Server) => {
  const { data, credentials } = server

  // An email takes precedence, and the username is checked only without one. An unknown user and a
  // wrong password give the same message.
  const byPassword = ({ user: selector, password }: Record<string, unknown>) => {
    check(selector, 'object')
    check(password, 'object')
    const { username, email } = selector
    if (email === undefined) check(username, 'string')
    const user = email === undefined ? data.users.findOne({ username }) : findUserByEmail(server, email)
    if (!user || !credentials.isPassword(user._id, String(password.digest))) {
      throw new ServerError(403, 'User not found or incorrect password')
    }
    return user
  }

  // The first registered handler whose field is present in the record wins. Without a match the
  // result is undefined, and the callers fall back to byPassword.
  const handlerFor = (record: Record<string, unknown>) =>
    [...loginHandlers(server)].find(([field]) => record[field] !== undefined)?.[1]

  server.method('login', function (record) {
    check(record, 'object')
    const { resume, totp } = record
    if (resume !== undefined) {
      check(resume, 'string')
      const stored = credentials.find(resume)
      const user = stored && data.users.findOne(stored.userId)
      // Only an explicit false shuts a user out; a record without `active` counts as active.
      if (!user || user.active === false) {
        throw new ServerError(403, 'You have been logged out by the server. Please log in again.')
      }
      return resumeLogin(server, this, user, resume, stored.expires)
    }
    if (totp !== undefined) {
      check(totp, 'object')
      check(totp.login, 'object')
      // The inner record is a complete login of its own, so the password is checked again along
      // with the code.
      const user = (handlerFor(totp.login) ?? byPassword)(totp.login)
      if (!credentials.acceptsCode(user._id, String(totp.code))) throw new ServerError('totp-invalid', 'TOTP Invalid')
      return logIn(server, this, user)
    }
    const handler = handlerFor(record)
    if (handler) return logIn(server, this, handler(record))
    const user = byPassword(record)
    // Thrown only after the password was right. The client then repeats the login, wrapped in
    // `totp` with the code.
    if (user.services?.totp?.enabled) throw new ServerError('totp-required', 'TOTP Required')
    return logIn(server, this, user)
  })

  server.method('logout', function () {
    if (this.token) credentials.revoke(this.token)
    this.setUser()
  })

  server.method('logoutCleanUp', (user) => check(user, 'object'))

  server.method('getNewToken', function () {
    const user = this.requireUser()
    const { token, expires } = credentials.issue(user._id)
    // The connection has to remember the new token, because logout revokes this one and
    // removeOtherTokens spares it.
    this.token = token
    return { id: user._id, token, tokenExpires: expires }
  })

  server.method('removeOtherTokens', function () {
    endLogins(server, this.requireUser()._id, this.token)
  })
}
