/*
 * Registers the server methods for logging in and out, registering, confirming an address,
 * resetting a password and choosing a username. The password and letter routes meet in admit,
 * which checks the account and issues a token; enter then records the login and ties the
 * connection to the user. Resuming a session goes straight to enter with the token it already has.
 * Letters carry tokens issued for one purpose, which addressee looks up and spends. Passwords
 * reach the credentials as digests, made here or sent by the client.
 */
import type { UserRecord } from '../../client/foundation/data/records'
import { randomId } from '../../client/platform/random'
import { check, ServerError } from '../caller'
import type { Connection } from '../connection'
import { digest } from '../credentials'
import type { Server } from '../server'
import { joinDefaultRooms } from './rooms'

/** Opens the registration at /register/join-us where it needs a secret address. */
const secretURL = 'join-us'

const addressPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

export const accounts = (server: Server) => {
  const { data, credentials } = server

  const findByAddress = (address: unknown) => {
    check(address, 'text')
    // Registration stores addresses trimmed and in lower case, so the search has to do the same to
    // match them.
    return data.users.findOne({ 'emails.address': address.trim().toLowerCase() })
  }

  const byPassword = ({ user: selector, password }: Record<string, unknown>) => {
    check(selector, 'record')
    check(password, 'record')
    const { username, email } = selector
    // The username matters only when no email is given; findByAddress checks the email itself.
    if (email === undefined) check(username, 'text')
    const user = email === undefined ? data.users.findOne({ username }) : findByAddress(email)
    // An unknown user and a wrong password get the same error, so the answer doesn't tell which of
    // them it was.
    if (!user || !credentials.isPassword(user._id, String(password.digest))) {
      throw new ServerError(403, 'User not found or incorrect password')
    }
    return user
  }

  const enter = (connection: Connection, user: UserRecord, token: string, expires: Date) => {
    // Rooms that everybody is in wait for the first time that a person comes.
    if (user.username && !user.lastLogin) joinDefaultRooms(data, user)
    // Marks the first visit as over, so the next login skips the default rooms.
    data.users.update(user._id, { $set: { lastLogin: new Date() } })
    connection.identify(user._id, token)
    return { id: user._id, token, tokenExpires: expires }
  }

  // Lives as long as the server's memory; after a restart the next refusal counts as a first one
  // again.
  const refused = new Set<string>()

  const admit = (connection: Connection, user: UserRecord) => {
    // Both checks come before a token is issued, so a refused person is left without one.
    if (user.active === false) throw new ServerError('error-user-is-not-activated', 'User is not activated')
    // One verified address is enough. A user without addresses is refused too while the setting is
    // on.
    if (data.setting('Accounts_EmailVerification') && !user.emails?.some(({ verified }) => verified)) {
      // The first refusal follows the registration, whose letter is on its way; later ones offer another letter.
      const code = refused.has(user._id) ? 'no-valid-email' : 'error-invalid-email'
      refused.add(user._id)
      throw new ServerError(code, 'Invalid email')
    }
    const { token, expires } = credentials.issue(user._id)
    return enter(connection, user, token, expires)
  }

  server.method('login', function (record) {
    check(record, 'record')
    const { resume, totp } = record
    if (resume !== undefined) {
      check(resume, 'text')
      // Resuming keeps the same token and its expiry instead of issuing a new one.
      const kept = credentials.find(resume)
      const user = kept && data.users.findOne(kept.userId)
      if (!user || user.active === false)
        throw new ServerError(403, 'You have been logged out by the server. Please log in again.')
      return enter(this, user, resume, kept.expires)
    }
    if (totp !== undefined) {
      check(totp, 'record')
      check(totp.login, 'record')
      // The client sends the password again along with the code, and it is checked first.
      const user = byPassword(totp.login)
      if (!credentials.acceptsCode(user._id, String(totp.code))) throw new ServerError('totp-invalid', 'TOTP Invalid')
      return admit(this, user)
    }
    const user = byPassword(record)
    // Thrown once the password has proved right; the client then repeats the login with the totp
    // record.
    if (user.services?.totp?.enabled) throw new ServerError('totp-required', 'TOTP Required')
    return admit(this, user)
  })

  server.method('logout', function () {
    if (this.token) credentials.revoke(this.token)
    this.identify()
  })

  server.method('logoutCleanUp', (user) => check(user, 'record'))

  server.method('getNewToken', function () {
    const user = this.requireUser()
    const { token, expires } = credentials.issue(user._id)
    // From here on the connection counts as using the new token, so removeOtherTokens spares that
    // one and not its predecessor.
    this.token = token
    return { id: user._id, token, tokenExpires: expires }
  })

  server.method('removeOtherTokens', function () {
    credentials.revokeOthers(this.requireUser()._id, this.token)
    for (const connection of server.connections) {
      // Connections whose token no longer exists are closed. The caller's own token was spared, so
      // its connection stays, and those without a token are passed over.
      if (connection.token && !credentials.find(connection.token)) connection.close()
    }
  })

  // Needs a user with at least one address. The letter goes to the first, which is also the one
  // that verifyEmail marks as verified.
  const sendConfirmation = (user: UserRecord) => {
    const { token } = credentials.issue(user._id, 'verify', 2)
    server.mail(user.emails![0].address, `Confirm your address: ${server.url}/#/verify-email/${token}`)
  }

  /** Somebody who wants to write at once, without an account. */
  const letGuestIn = () => {
    const username = `guest-${randomId(5).toLowerCase()}`
    const user = data.users.insert({
      username,
      roles: ['user'],
      status: 'offline',
      active: true,
      createdAt: new Date(),
    })
    // A guest has neither address nor password, so this token is what they log in with, through
    // resume. A normal registration returns the user's id instead.
    return { token: credentials.issue(user._id).token }
  }

  server.method('registerUser', (form) => {
    check(form, 'record')
    // An empty form is the request for a guest account. With the setting off it falls through and
    // fails the checks below.
    if (Object.keys(form).length === 0 && data.setting('Accounts_AllowAnonymousWrite')) return letGuestIn()
    const { name = '', email, pass } = form
    check(name, 'text')
    check(email, 'text')
    check(pass, 'text')
    // A public form needs no secret; in any other mode isSecretURL must agree, which it does only
    // in the Secret URL mode.
    if (data.setting('Accounts_RegistrationForm') !== 'Public' && !isSecretURL(form.secretURL)) {
      throw new ServerError('error-user-registration-disabled', 'User registration is disabled')
    }
    const address = email.trim().toLowerCase()
    if (!addressPattern.test(address)) throw new ServerError('error-invalid-email', 'Invalid email')
    if (!pass) throw new ServerError('error-invalid-password', 'Invalid password')
    if (findByAddress(address)) throw new ServerError(403, 'Email already exists.')
    // Counted before the insert. The first user becomes an admin, needs no approval and starts the
    // setup wizard.
    const first = data.users.find().length === 0
    const approved = first || !data.setting('Accounts_ManuallyApproveNewUsers')
    const user = data.users.insert({
      name: name.trim(),
      emails: [{ address, verified: false }],
      roles: first ? ['user', 'admin'] : ['user'],
      status: 'offline',
      statusDefault: 'online',
      active: approved,
      type: 'user',
      createdAt: new Date(),
    })
    // The form holds the plain password, while setPassword is given a digest, as it is in
    // resetPassword.
    credentials.setPassword(user._id, digest(pass))
    if (first) data.settings.update('Show_Setup_Wizard', { $set: { value: 'in_progress' } })
    if (data.setting('Accounts_EmailVerification')) sendConfirmation(user)
    return user._id
  })

  const isSecretURL = (hash: unknown) =>
    data.setting('Accounts_RegistrationForm') === 'Secret URL' && hash === secretURL

  server.method('checkRegistrationSecretURL', isSecretURL)

  // Neither answer tells whether the address is known.
  server.method('sendForgotPasswordEmail', (address) => {
    const user = findByAddress(address)
    if (user) {
      const { token } = credentials.issue(user._id, 'reset', 2)
      server.mail(String(address), `Choose a new password: ${server.url}/reset-password/${token}`)
    }
    return true
  })

  server.method('sendConfirmationEmail', (address) => {
    const user = findByAddress(address)
    if (user) sendConfirmation(user)
    return true
  })

  /** The person that a letter was sent to, by the token in it, which serves once. */
  const addressee = (token: unknown, purpose: string) => {
    check(token, 'text')
    const letter = credentials.find(token, purpose)
    const user = letter && data.users.findOne(letter.userId)
    if (!user) throw new ServerError(403, 'Token expired')
    // Spent only after the user has been found. Callers have to check their other arguments before
    // this, or a malformed request would use the letter up.
    credentials.revoke(token)
    return user
  }

  server.method('verifyEmail', function (token) {
    const user = addressee(token, 'verify')
    data.users.update(user._id, { $set: { 'emails.0.verified': true } })
    // The user is read again so that admit sees the address as verified.
    return admit(this, data.users.findOne(user._id)!)
  })

  server.method('afterVerifyEmail', function () {
    this.requireUser()
  })

  server.method('resetPassword', function (token, password) {
    check(password, 'record')
    check(password.digest, 'text')
    const user = addressee(token, 'reset')
    credentials.setPassword(user._id, password.digest)
    // No token is named to be kept, unlike in removeOtherTokens.
    credentials.revokeOthers(user._id, undefined)
    // The new password is already stored at this point; the person logs in with it and a code.
    if (user.services?.totp?.enabled) throw new ServerError('totp-required', 'TOTP Required')
    return admit(this, user)
  })

  /** For those who must change it; everybody else confirms the old one in their profile. */
  server.method('setUserPassword', function (password) {
    const user = this.requireUser()
    check(password, 'text')
    if (!user.requirePasswordChange) throw new ServerError('error-not-allowed', 'Not allowed')
    if (!password.trim()) throw new ServerError('error-invalid-password', 'Invalid password')
    credentials.setPassword(user._id, digest(password))
    // Clearing the flag closes this route again until another change is demanded.
    data.users.update(user._id, { $set: { requirePasswordChange: false } })
    return true
  })

  // Case doesn't count: with Ann registered, ann is taken. Users who haven't chosen a name yet
  // match nothing.
  const isTaken = (username: string) =>
    data.users.find().some((user) => user.username?.toLowerCase() === username.toLowerCase())

  server.method('getUsernameSuggestion', function () {
    const { name, emails } = this.requireUser()
    // An empty name falls through to the part of the address before the @, and then to user.
    const wish = (name || emails?.[0].address.split('@')[0] || 'user').trim().toLowerCase()
    // NFD splits letters from their accents, which the last replacement drops: "zoë müller"
    // becomes zoe.muller. A name without Latin letters or digits may leave nothing, hence the
    // second fallback.
    const base =
      wish
        .normalize('NFD')
        .replace(/\s+/g, '.')
        .replace(/[^\w.-]/g, '') || 'user'
    // Tries the bare name first, then ann-1, ann-2 and so on. The users are finite, so a free name
    // turns up in the end.
    for (let number = 0; ; number++) {
      const username = number ? `${base}-${number}` : base
      if (!isTaken(username)) return username
    }
  })

  server.method('setUsername', function (username) {
    const user = this.requireUser()
    check(username, 'text')
    // A username can be chosen once; this method doesn't change an existing one.
    if (user.username) throw new ServerError('error-not-allowed', 'Not allowed')
    // The anchors make the pattern from the settings apply to the whole name and not to a part of
    // it.
    if (!new RegExp(`^${data.setting('UTF8_Names_Validation')}$`).test(username)) {
      throw new ServerError('username-invalid', `${username} is not a valid username`)
    }
    if (isTaken(username))
      throw new ServerError('error-field-unavailable', `${username} is already in use`, { field: username })
    data.users.update(user._id, { $set: { username } })
    // Someone who logged in before choosing a name was passed over by enter, so they join here.
    // The name is added to the record because it was read before the update.
    joinDefaultRooms(data, { ...user, username })
    return username
  })
}
