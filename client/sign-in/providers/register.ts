/*
 * Puts login functions on the shared `accounts.loginFunctions` and connects the flows whose code
 * sits in one lazily imported module. LDAP, Crowd and token logins merely pass their arguments to
 * `login`, so they are ready at once. The rest waits for a login service record, a pending
 * redirect or the Blockstack route before it asks for that module.
 */
import { LoginServices } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { until } from '../../platform/reactivity'
import { retry } from '../../platform/retry'
import { router } from '../../platform/router'
import { sessionStore } from '../../platform/storage'
import { templatesFrom } from '../../platform/templates'
import { isArriving } from '../../shell/login/addressLogin'
import { startFrameLogin } from './frameLogin'
import { pendingKey } from './pendingKey'

/** Registers the login methods other than the password. A provider's code loads once the server offers it. */
export const registerOtherLogins = () => {
  const { login, loginFunctions } = accounts
  loginFunctions.loginWithLDAP = (username: string, ldapPass: string, ldapOptions = {}) =>
    login({ ldap: true, username, ldapPass, ldapOptions })
  loginFunctions.loginWithCrowd = (username: string, crowdPassword: string) =>
    login({ crowd: true, username, crowdPassword })
  loginFunctions.loginWithLoginToken = (loginToken: string) => login({ loginToken })

  const services = () => import('./services')
  templatesFrom(services, ['loginServices'])
  until(() => LoginServices.findOne({})).then(async () => (await retry(services)).registerServices())
  startFrameLogin()

  if (sessionStore.get(pendingKey)) {
    // Set before the import starts, so that it already holds while the module is loading.
    isArriving.set(true)
    retry(services).then((loaded) => loaded.finishRedirect())
  }

  router.route('/_blockstack/validate', {
    name: 'blockstackValidate',
    action: (_, query) => retry(services).then((loaded) => loaded.finishBlockstack(query.authResponse)),
  })
}
