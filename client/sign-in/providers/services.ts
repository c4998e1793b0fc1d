/*
 * Gathers the provider code into one module that `registerOtherLogins` imports on demand.
 * Importing it loads the buttons, but the login functions and the single logout hook are installed
 * only when `registerServices` runs.
 */
import { accounts } from '../../platform/accounts'
import { singleLogout } from '../../shell/login/logOut'
import { loginWithBlockstack } from './blockstack'
import { loginWithCas } from './cas'
import { registerOAuthServices } from './oauthServices'
import './ServiceButtons'
import { getSamlLogoutAddress, loginWithSaml } from './saml'

export { finishBlockstack } from './blockstack'
export { finishRedirect } from './oauthFlow'

export const registerServices = () => {
  Object.assign(accounts.loginFunctions, { loginWithCas, loginWithSaml, loginWithBlockstack })
  singleLogout.getAddress = getSamlLogoutAddress
  registerOAuthServices()
}
