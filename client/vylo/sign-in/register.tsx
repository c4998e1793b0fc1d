import { callbacks } from '../../foundation/hooks'
import { accounts } from '../../platform/accounts'
import { extend, Include, templatesFrom } from '../../platform/templates'
import { IS_VYLO_WIDGET } from '../device'
import { removePlatformCookies } from '../session/cookies'

const screen = () => import('./SignIn')

export const registerPlatformSignIn = () => {
  templatesFrom(screen, ['vyloLoginForm'])
  templatesFrom(() => import('./Chooser'), ['vyloOrganization'])
  if (!accounts.stored()) screen()
  extend('loginLayout', { view: () => <Include name="vyloLoginForm" /> })
  // A widget's cookies belong to the page around it. A login that merely expires leaves the platform's alone too.
  if (!IS_VYLO_WIDGET) callbacks.add('userLogsOut', removePlatformCookies)
}
