/*
 * Turns a user's second login step on and off and hands out backup codes. Setting it up takes two
 * calls: 2fa:enable gives out a secret, and 2fa:validateTempToken sets the flag once the user
 * sends a code that credentials accepts. Secrets and codes are kept by credentials; what is
 * written here is the flag services.totp.enabled.
 */
import { check } from '../core/check'
import { ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts > Two_Factor_Authentication', {
    Accounts_TwoFactorAuthentication_Enabled: true,
  }),
]

export const register = (server: Server) => {
  const { data, credentials } = server

  const enable = (userId: string, enabled: boolean) =>
    data.users.update(userId, { $set: { 'services.totp.enabled': enabled } })

  server.method('2fa:enable', function () {
    const { _id, username, services } = this.requireUser()
    if (services?.totp?.enabled) throw new ServerError('error-not-allowed', 'It is on already')
    // The flag stays as it was, so a setup that is broken off leaves the account without the
    // second step.
    const secret = credentials.newSecondFactor(_id)
    return {
      secret,
      url: `otpauth://totp/Parlonet:${encodeURIComponent(username ?? _id)}?secret=${secret}&issuer=Parlonet`,
    }
  })

  server.method('2fa:validateTempToken', function (code) {
    const { _id } = this.requireUser()
    check(code, 'string')
    // A wrong code is no error here: the caller gets undefined, where 2fa:disable answers false.
    if (!credentials.acceptsCode(_id, code)) return
    enable(_id, true)
    return { codes: credentials.newBackupCodes(_id) }
  })

  server.method('2fa:disable', function (code) {
    const { _id } = this.requireUser()
    check(code, 'string')
    if (!credentials.acceptsCode(_id, code)) return false
    enable(_id, false)
    return true
  })

  server.method('2fa:regenerateCodes', function (code) {
    const { _id } = this.requireUser()
    check(code, 'string')
    return credentials.acceptsCode(_id, code) ? { codes: credentials.newBackupCodes(_id) } : undefined
  })

  server.method('2fa:checkCodesRemaining', function () {
    return { remaining: credentials.backupCodesLeft(this.requireUser()._id) }
  })
}
