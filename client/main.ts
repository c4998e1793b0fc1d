import { registerSignIn } from './accounts/signIn'
import { followForceSSL } from './foundation/addresses'
import { registerRoomTypes } from './foundation/builtInRoomTypes'
import { CachedCollectionManager } from './foundation/cachedCollections'
import { registerCollections } from './foundation/collections'
import { startDates } from './foundation/dates'
import { registerLoginServices } from './foundation/loginServices'
import { registerOwnUser } from './foundation/ownUser'
import { startPeople } from './foundation/people'
import { startRoles } from './foundation/permissions'
import { startTexts } from './foundation/texts'
import { accounts } from './platform/accounts'
import { insist } from './platform/insist'
import { autorun } from './platform/reactivity'
import { realtime } from './platform/realtime'
import { router } from './platform/router'
import { followUpgrades } from './platform/upgrades'
import { startCustomScripts } from './shell/embedding/customScripts'
import { fireGlobalEvent } from './shell/embedding/embedding'
import { startExternalCommands } from './shell/embedding/externalCommands'
import { gate } from './shell/gate'
import { takeAddressLogin } from './shell/login/addressLogin'
import { startAnonymousReading } from './shell/login/anonymousReading'
import './shell/Layout'
import { startLanguage } from './shell/language'
import { startLoggedInUser } from './shell/login/loggedInUser'
import { LoginPresence } from './shell/login/loginPresence'
import './shell/look/look.css'
import { startOverlays } from './shell/overlays/overlays'
import { startPage } from './shell/page'
import { startPageClicks } from './shell/pageClicks'
import { startPageKeys } from './shell/pageKeys'
import { registerRoutes } from './shell/routes'
import { startUnread } from './shell/unread'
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
  insist(() => import('./chat')).then((chat) => {
    chat!.startChat()
    // The page may be a room's, which nothing could open so far.
    router.repeat()
  })
})
