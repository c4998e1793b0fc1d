import { router } from '../platform/router'
import { drawPage } from '../shell/page'
import './AccountSecurity'
import './ChooseUsername'
import './LoginForm'
import './LoginLayout'
import './ResetPassword'
import { registerTwoFactorLogin } from './twoFactorLogin'

/** The way in: its screens, which the main layout shows by name, and the page that a letter leads to. */
export const registerSignIn = () => {
  registerTwoFactorLogin()
  router.route('/reset-password/:token', {
    name: 'resetPassword',
    action: () => drawPage('loginLayout', { center: 'resetPassword' }),
  })
}
