import { accounts } from '../platform/accounts'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { drawPage } from '../shell/document/page'
import { registerOtherLogins } from './providers/register'
import { registerTwoFactorLogin } from './twoFactorLogin'

const screens = () => import('./screens')

/** Registers the sign-in screens, which the main layout shows by name, and the page that a reset email links to. */
export const registerSignIn = () => {
  registerTwoFactorLogin()
  registerOtherLogins()
  templatesFrom(screens, ['loginLayout', 'loginForm'])
  templatesFrom(() => import('./ResetPassword'), ['resetPassword'])
  templatesFrom(() => import('./ChooseUsername'), ['username'])
  templatesFrom(() => import('./AccountSecurity'), ['accountSecurity'])
  // Preload the screens only if there is no stored login.
  if (!accounts.stored()) screens()
  router.route('/reset-password/:token', {
    name: 'resetPassword',
    action: () => drawPage('loginLayout', { center: 'resetPassword' }),
  })
}
