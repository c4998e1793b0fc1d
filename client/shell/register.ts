import { accounts } from '../platform/accounts'
import { refuseStrayClicks } from '../platform/doubleClicks'
import { until } from '../platform/reactivity'
import { retry } from '../platform/retry'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { followUpgrades } from '../platform/upgrades'
import { startCustomScripts } from './embedding/customScripts'
import { fireGlobalEvent, startExternalCommands } from './embedding/embedding'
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
import { registerRoutes } from './routes'

/** Fetches a part of the client, and returns the function that registers it. */
type Part = () => Promise<() => void>

/** The sign-in page does without `chat`, and a first room without `rest`. */
export const registerShell = (chat: Part, rest: Part) => {
  loadIcons()
  let chatOpened: Promise<void> | undefined
  const openChat = () =>
    (chatOpened ??= retry(chat).then((registerChat) => {
      registerChat()
      // The URL may match one of its routes.
      router.repeat()
    }))
  let allOpened: Promise<void> | undefined
  const openAll = () =>
    (allOpened ??= Promise.all([retry(rest), openChat()]).then(([registerRest]) => {
      registerRest()
      if (!router.pattern()) router.repeat()
    }))

  registerRoutes()
  templatesFrom(openChat, ['home'])
  templatesFrom(() => import('./pages/PageNotFound'), ['PageNotFound'])
  templatesFrom(() => import('./pages/RoomNotFound'), ['roomNotFound'])
  templatesFrom(() => import('./pages/containers'), ['pageContainer', 'pageCustomContainer'])
  // Only once every feature has registered its routes is a path known to be wrong.
  router.notFound({ load: openAll, action: () => drawPage('PageNotFound') })
  const isIn = until(() => accounts.userId() || gate() === 'open')
  isIn.then(openChat)
  Promise.all([isIn, putRoomFirst(openChat)]).then(openAll)
}

/** Draws the page for the current URL. */
export const startShell = () => {
  fireGlobalEvent('startup', true)
  followUpgrades()
  refuseStrayClicks()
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
