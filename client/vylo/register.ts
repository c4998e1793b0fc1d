import { phoneShell } from '../platform/host'
import { retry } from '../platform/retry'
import { router } from '../platform/router'
import { extend } from '../platform/templates'
import { isChatReady } from './chatReady'
import { fault } from './config'
import { followProfile, isCustomerView } from './currentRole'
import { registerCustomerApp } from './customer/register'
import { IS_VYLO_WIDGET } from './device'
import { reportUncaughtErrors } from './reporting/report'
import { registerRoutes } from './routes'
import { checkOnReturn, checkOnStart, cookieLogin } from './session/arrival'
import { noteLogins } from './session/whoseLogin'
import { registerPlatformSignIn } from './sign-in/register'
import { startWidgetMode } from './widgetMode'

/**
 * The organisation layer's way in, and its pages that stand without the main layout. `inChat.ts` holds the rest. Returns
 * whether the client can start.
 */
export const registerVylo = () => {
  if (fault) {
    document.body.textContent = `The "public-config" in this page is wrong. ${fault}`
    console.error(document.body.textContent)
    return false
  }
  reportUncaughtErrors()
  followProfile()
  registerRoutes()
  registerPlatformSignIn()
  registerCustomerApp()
  noteLogins()
  checkOnStart()
  checkOnReturn()
  // Here, since the main layout is drawn before the chat has loaded.
  extend('main', {
    members: (main) => ({
      gate: () => (cookieLogin.running() || (main.gate() === 'open' && !isChatReady.get()) ? 'loading' : main.gate()),
      removeSidenav: () => isCustomerView() || main.removeSidenav(),
    }),
  })
  // Without the mark in its address, a reloaded frame would no longer be a widget. No other page may get it from a link.
  router.keepInQuery({ isVyloWidget: IS_VYLO_WIDGET ? 1 : undefined })
  if (IS_VYLO_WIDGET) startWidgetMode()
  if (phoneShell) retry(() => import('./phone/phone')).then((phone) => phone.startPhone(phoneShell!))
  return true
}
