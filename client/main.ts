import { registerRoomTypes } from './foundation/chat/builtInRoomTypes'
import { CachedCollectionManager } from './foundation/data/cachedCollections'
import { registerCollections } from './foundation/data/collections'
import { startDates } from './foundation/language/dates'
import { startTexts } from './foundation/language/texts'
import { followForceSSL } from './foundation/network/addresses'
import { registerLoginServices } from './foundation/users/loginServices'
import { registerOwnUser } from './foundation/users/ownUser'
import { startPeople } from './foundation/users/people'
import { startRoles } from './foundation/users/permissions'
import { accounts } from './platform/accounts'
import { autorun } from './platform/reactivity'
import { realtime } from './platform/realtime'
import { retry } from './platform/retry'
import { router } from './platform/router'
import { followUpgrades } from './platform/upgrades'
import { startCustomScripts } from './shell/embedding/customScripts'
import { fireGlobalEvent } from './shell/embedding/embedding'
import { startExternalCommands } from './shell/embedding/externalCommands'
import { gate } from './shell/gate'
import { takeAddressLogin } from './shell/login/addressLogin'
import { startAnonymousReading } from './shell/login/anonymousReading'
import { registerSignIn } from './sign-in/signIn'
import './shell/Layout'
import { startLoggedInUser } from './shell/login/loggedInUser'
import { LoginPresence } from './shell/login/loginPresence'
import { startLanguage } from './shell/page/language'
import './shell/look/look.css'
import { startOverlays } from './shell/overlays/overlays'
import { startPage } from './shell/page/page'
import { startPageClicks } from './shell/page/pageClicks'
import { startPageKeys } from './shell/page/pageKeys'
import { startUnread } from './shell/page/unread'
import { registerRoutes } from './shell/routes'
import { registerRoomCopies } from './sidebar/roomCopies'

// Nothing may read the address before this.
const logInFromAddress = takeAddressLogin()

registerCollections()
registerOwnUser()
registerRoomTypes()
registerRoomCopies()
registerRoutes()
registerSignIn()
registerLoginServices()

fireGlobalEvent('startup', true)
followUpgrades()
followForceSSL()
startTexts()
startDates()
startLanguage()
startPeople()
startRoles()
CachedCollectionManager.start()
accounts.start()
realtime.connect()
logInFromAddress()
startLoggedInUser()
startAnonymousReading()
LoginPresence.start()
startUnread()
startCustomScripts()
startExternalCommands()
startOverlays()
startPageKeys()
startPageClicks()
startPage()
router.start()

autorun((waiting) => {
  if (!accounts.userId() && gate() !== 'open') return
  waiting.stop()
  retry(() => import('./chat')).then((chat) => {
    chat!.startChat()
    // The page may be a room's, which nothing could open so far.
    router.repeat()
  })
})
