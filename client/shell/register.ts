import { accounts } from '../platform/accounts'
import { until } from '../platform/reactivity'
import { retry } from '../platform/retry'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { followUpgrades } from '../platform/upgrades'
import { startCustomScripts } from './embedding/customScripts'
import { fireGlobalEvent } from './embedding/embedding'
import { startExternalCommands } from './embedding/externalCommands'
import { putRoomFirst } from './firstRoom'
import { gate } from './gate'
import './Layout'
import { startAnonymousReading } from './login/anonymousReading'
import { startLoggedInUser } from './login/loggedInUser'
import { LoginPresence } from './login/loginPresence'
import { loadIcons } from './look/Icon'
import './look/look.css'
import { startLanguage } from './document/language'
import { drawPage, startPage } from './document/page'
import { startUnread } from './document/unread'
import { startTheme } from './look/theme'
import { startOverlays } from './overlays/overlays'
import { PageNotFound } from './pages/PageNotFound'
import { registerRoutes } from './routes'

/** `loadChat` fetches the features that the sign-in page doesn't need, and returns the function that registers them. */
export const registerShell = (loadChat: () => Promise<() => void>) => {
  loadIcons()
  let loading: Promise<void> | undefined
  const openChat = () =>
    (loading ??= retry(loadChat).then((registerChat) => {
      registerChat()
      // The URL may match one of their routes.
      router.repeat()
    }))

  registerRoutes()
  templatesFrom(openChat, ['home', 'roomNotFound'])
  templatesFrom(() => import('./pages/containers'), ['pageContainer', 'pageCustomContainer'])
  // Only once every feature has registered its routes is a path known to be wrong.
  router.notFound({ load: openChat, action: () => drawPage(PageNotFound.templateName) })
  until(() => accounts.userId() || gate() === 'open').then(openChat)
  putRoomFirst(openChat)
}

/** Draws the page for the current URL. */
export const startShell = () => {
  fireGlobalEvent('startup', true)
  followUpgrades()
  startLanguage()
  startTheme()
  startLoggedInUser()
  startAnonymousReading()
  LoginPresence.start()
  startUnread()
  startCustomScripts()
  startExternalCommands()
  startOverlays()
  startPage()
  router.start()
}
