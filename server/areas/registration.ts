/*
 * Creates accounts and covers what surrounds them: confirming an address, replacing a password and
 * picking a username. Confirmation and reset run in two halves: one method issues a token of the
 * kind 'verify' or 'reset' and mails it as a link, and another redeems a token of that same kind
 * and then logs the caller in. Registering by form yields a user who still has no username, which
 * getUsernameSuggestion proposes and setUsername stores before it joins the default rooms.
 * Settings are read during each call, so a changed setting counts from the next call on.
 */
import type { UserRecord } from '../../client/foundation/data/records'
import { randomId } from '../../client/platform/random'
import { endLogins, logIn, redeemToken } from '../chat/login'
import { joinDefaultRooms } from '../chat/rooms'
import { createUser, emailPattern, findUserByEmail, isUsernameTaken, isValidName } from '../chat/users'
import { check } from '../core/check'
import { digest } from '../core/credentials'
import { invalid, notAllowed, ServerError, unavailable } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import { findUsableInvite } from './invites'

/**
 * Accounts_AllowAnonymousWrite, which registerUser reads as well, is declared with the room
 * settings instead.
 */
export const settings = [
  publicSettings('Accounts > Registration', {
    Accounts_ConfirmPasswordPlaceholder: '',
    Accounts_CustomFields: { value: '', type: 'code', code: 'application/json', multiline: true },
    Accounts_EmailVerification: false,
    Accounts_ManuallyApproveNewUsers: false,
    Accounts_PasswordReset: true,
    Accounts_RegistrationForm: { value: 'Public', values: ['Public', 'Disabled', 'Secret URL'] },
    Accounts_RegistrationForm_LinkReplacementText: '',
    Accounts_RequireNameForSignUp: true,
    Accounts_RequirePasswordConfirmation: true,
  }),
]

/** Opens the form at /register/join-us when registration needs a secret URL. */
const secretURL = 'join-us'

export const register = (server: Server) => {
  const { data, credentials } = server

  // The user must have an address, since the first one is used without a check. Both callers
  // ensure it: one has just created the user with an address, the other found him by one.
  const sendConfirmation = (user: UserRecord) => {
    const { token } = credentials.issue(user._id, 'verify', 2)
    server.mail(user.emails![0].address, `Confirm your address: ${server.url}/#/verify-email/${token}`)
  }

  // A guest has neither address nor password, so the returned token is his way in. The reply is an
  // object with a token, where an ordinary registration returns the bare user id.
  const createGuest = () => {
    const username = `guest-${randomId(5).toLowerCase()}`
    const user = createUser(server, { username })
    return { token: credentials.issue(user._id).token }
  }

  server.method('registerUser', (form) => {
    check(form, 'object')
    // Only a form without a single key asks for a guest. When guests are not allowed, the empty
    // form goes on and fails the check of its email.
    if (Object.keys(form).length === 0 && data.setting('Accounts_AllowAnonymousWrite')) return createGuest()
    const { name = '', email, pass } = form
    check(name, 'string')
    check(email, 'string')
    check(pass, 'string')
    const access = data.setting('Accounts_RegistrationForm')
    // Invites count only in the mode 'Secret URL'. Under 'Disabled' both this and isSecretURL are
    // false, so no value of form.secretURL opens the registration.
    const isInvited = access === 'Secret URL' && findUsableInvite(server, form.secretURL)
    if (access !== 'Public' && !isInvited && !isSecretURL(form.secretURL)) {
      throw new ServerError('error-user-registration-disabled', 'User registration is disabled')
    }
    // Trimmed and lowercased before the pattern test and the lookup, so that another spelling of a
    // known address is found as a duplicate.
    const address = email.trim().toLowerCase()
    if (!emailPattern.test(address)) throw invalid('email')
    if (!pass) throw invalid('password')
    if (findUserByEmail(server, address)) throw new ServerError(403, 'Email already exists.')
    // Must be read before createUser, after which the table is no longer empty. The first user
    // becomes an administrator and is active even when approval is required, as nobody exists yet
    // who could approve him.
    const first = data.users.find().length === 0
    const approved = first || !data.setting('Accounts_ManuallyApproveNewUsers')
    const user = createUser(server, {
      name: name.trim(),
      emails: [{ address, verified: false }],
      roles: first ? ['user', 'admin'] : ['user'],
      active: approved,
    })
    // The form carries the plain password while setPassword is given a digest. In resetPassword
    // the digest comes ready from the client.
    credentials.setPassword(user._id, digest(pass))
    if (first) data.setSetting('Show_Setup_Wizard', 'in_progress')
    if (data.setting('Accounts_EmailVerification')) sendConfirmation(user)
    return user._id
  })

  // Takes unknown input because clients call it directly as a method too. The strict comparison
  // turns any other type into false.
  const isSecretURL = (hash: unknown) =>
    data.setting('Accounts_RegistrationForm') === 'Secret URL' && hash === secretURL

  server.method('checkRegistrationSecretURL', isSecretURL)

  // Neither method reveals whether the address is known.
  server.method('sendForgotPasswordEmail', (address) => {
    const user = findUserByEmail(server, address)
    if (user) {
      const { token } = credentials.issue(user._id, 'reset', 2)
      server.mail(String(address), `Choose a new password: ${server.url}/reset-password/${token}`)
    }
    return true
  })

  server.method('sendConfirmationEmail', (address) => {
    const user = findUserByEmail(server, address)
    // The mail goes to the first address on the record, not to the argument.
    if (user) sendConfirmation(user)
    return true
  })

  server.method('verifyEmail', function (token) {
    const user = redeemToken(server, token, 'verify')
    // Index 0 is the address that sendConfirmation mails to, so the two must stay in step.
    data.users.update(user._id, { $set: { 'emails.0.verified': true } })
    // With two-factor login enabled the address stays confirmed, but the link alone logs nobody
    // in. Only a caller who is already this user gets past.
    if (user.services?.totp?.enabled && this.userId !== user._id)
      throw new ServerError('totp-required', 'TOTP Required')
    return logIn(server, this, data.users.findOne(user._id)!)
  })

  server.method('afterVerifyEmail', function () {
    this.requireUser()
  })

  server.method('resetPassword', function (token, password) {
    // The shape of the password is checked before the token is redeemed, so a malformed request
    // fails without touching the token.
    check(password, 'object')
    check(password.digest, 'string')
    const user = redeemToken(server, token, 'reset')
    credentials.setPassword(user._id, password.digest)
    // Ends the existing logins before the new one is made; the other way round, the login returned
    // below would be ended with them.
    endLogins(server, user._id)
    // By now the new password is stored and the old logins are over. The error only withholds the
    // automatic login.
    if (user.services?.totp?.enabled) throw new ServerError('totp-required', 'TOTP Required')
    return logIn(server, this, user)
  })

  /** Only for users who must change it. The others do so in their profile, with the old password. */
  server.method('setUserPassword', function (password) {
    const user = this.requireUser()
    check(password, 'string')
    if (!user.requirePasswordChange) throw notAllowed()
    if (!password.trim()) throw invalid('password')
    credentials.setPassword(user._id, digest(password))
    // Clearing the flag closes this method to the user until a change is demanded of him again.
    data.users.update(user._id, { $set: { requirePasswordChange: false } })
    return true
  })

  server.method('getUsernameSuggestion', function () {
    const { name, emails } = this.requireUser()
    const preferred = (name || emails?.[0].address.split('@')[0] || 'user').trim().toLowerCase()
    // Splits accented letters into letter and mark, joins words with dots and drops whatever is
    // not a letter from a to z, digit, underscore, dot or hyphen. "José da Silva" becomes
    // "jose.da.silva". A name in which nothing survives, such as one in Chinese characters,
    // becomes "user".
    const base =
      preferred
        .normalize('NFD')
        .replace(/\s+/g, '.')
        .replace(/[^\w.-]/g, '') || 'user'
    // Tries "ann", then "ann-1", "ann-2" and so on until one is free. Nothing is reserved, so
    // setUsername tests the name again.
    for (let number = 0; ; number++) {
      const username = number ? `${base}-${number}` : base
      if (!isUsernameTaken(server, username)) return username
    }
  })

  server.method('setUsername', function (username) {
    const user = this.requireUser()
    check(username, 'string')
    // A username can be chosen here only once.
    if (user.username) throw notAllowed()
    if (!isValidName(server, username)) {
      throw new ServerError('username-invalid', `${username} is not a valid username`)
    }
    if (isUsernameTaken(server, username)) throw unavailable(username)
    data.users.update(user._id, { $set: { username } })
    // The record at hand was read before the update and lacks the username, so it is added for the
    // rooms to be joined.
    joinDefaultRooms(server, { ...user, username })
    return username
  })
}
