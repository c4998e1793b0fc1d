import { accounts } from '../platform/accounts'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { drawPage } from '../shell/page/page'
import { registerOtherLogins } from './providers/register'
import { registerTwoFactorLogin } from './twoFactorLogin'

const screens = () => import('./screens')

/** The way in: its screens, which the main layout shows by name, and the page that a reset email links to. */
export const registerSignIn = () => {
  registerTwoFactorLogin()
  registerOtherLogins()
  templatesFrom(screens, ['loginLayout', 'loginForm'])
  templatesFrom(() => import('./ResetPassword'), ['resetPassword'])
  templatesFrom(() => import('./ChooseUsername'), ['username'])
  templatesFrom(() => import('./AccountSecurity'), ['accountSecurity'])
  // Most people are logged in already. Who isn't will need them soon.
  if (!accounts.stored()) screens()
  router.route('/reset-password/:token', {
    name: 'resetPassword',
    action: () => drawPage('loginLayout', { center: 'resetPassword' }),
  })
}
