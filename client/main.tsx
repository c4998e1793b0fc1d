/*
 * Boots the whole client in one synchronous pass: take the login out of the address, register the
 * parts, start the services, and start the router last. Imports are evaluated before any statement
 * here, including takeAddressLogin(), so top-level code in an imported module must not read the
 * address either. No call is awaited, so a step that works asynchronously may be unfinished when
 * the next one runs, and an exception in one step stops all that follow.
 */
import { registerSignIn } from './accounts/signIn'
import { registerRoomTypes } from './foundation/builtInRoomTypes'
import { CachedCollectionManager } from './foundation/cachedCollections'
import { registerCollections } from './foundation/collections'
import { startDates } from './foundation/dates'
import { registerLoginServices } from './foundation/loginServices'
import { registerMessageTypes } from './foundation/messageTypes'
import { registerOwnUser } from './foundation/ownUser'
import { startPeople } from './foundation/people'
import { startRoles } from './foundation/permissions'
import { startPresence } from './foundation/presence'
import { startSlashCommands } from './foundation/slashCommands'
import { startTexts } from './foundation/texts'
import { startUserRoles } from './foundation/userRoles'
import { accounts } from './platform/accounts'
import { realtime } from './platform/realtime'
import { router } from './platform/router'
import { registerComposer } from './rooms/composer/composers'
import { registerMethods } from './rooms/methods'
import { startNotifications } from './rooms/notifications'
import { registerOpenRoom } from './rooms/openRoom'
import { registerRoomManager } from './rooms/RoomManager'
import './rooms/Room'
import { startReading } from './rooms/readMessage'
import { registerRoomMenu } from './rooms/roomMenu'
import { registerSendStub } from './rooms/sendStub'
import { takeAddressLogin } from './shell/addressLogin'
import { startAnonymousReading } from './shell/anonymousReading'
import { startCustomScripts } from './shell/customScripts'
import { fireGlobalEvent } from './shell/embedding'
import { startExternalCommands } from './shell/externalCommands'
import { startLanguage } from './shell/language'
import './shell/Layout'
import { startLoggedInUser } from './shell/loggedInUser'
import { LoginPresence } from './shell/loginPresence'
import './shell/look.css'
import { registerEmojiPicker } from './messages/emoji/EmojiPicker'
import { startOverlays } from './shell/overlays'
import { startPage } from './shell/page'
import { startPageClicks } from './shell/pageClicks'
import { startPageKeys } from './shell/pageKeys'
import { registerRoomTabs } from './shell/roomTabs'
import { registerRoutes } from './shell/routes'
import { startUnread } from './shell/unread'
import './messages/markdown/MarkdownText'
import { registerMessageActions } from './messages/defaultActions'
import './messages/Message'
import { startMessageActions } from './messages/MessageActions'
import { startMessageTexts } from './messages/renderChain'
import { registerRoomCopies } from './sidebar/roomCopies'
import './sidebar/Sidebar'
import { startUserStatuses } from './sidebar/status/userStatus'

// Nothing may read the address before this.
const logInFromAddress = takeAddressLogin()

// The register calls all come before the first start call, so whatever they set up is already in
// place when a service starts. Keep new registrations inside this block.
registerCollections()
registerOwnUser()
registerRoomTypes()
registerMessageTypes()
registerMessageActions()
registerRoomTabs()
registerOpenRoom()
registerRoomManager()
registerMethods()
registerSendStub()
registerComposer()
registerRoomMenu()
registerEmojiPicker()
registerRoomCopies()
registerRoutes()
registerSignIn()
registerLoginServices()

// Fires before any start function has run, so a handler of this event cannot count on texts,
// people, roles or the connection yet.
fireGlobalEvent('startup', true)
startTexts()
startDates()
startLanguage()
startPeople()
startPresence()
startRoles()
startUserRoles()
startUserStatuses()
startSlashCommands()
startMessageTexts()
startMessageActions()
CachedCollectionManager.start()
accounts.start()
realtime.connect()
// The login taken at the top is used only now, after accounts has started and the connection has
// been requested. Since connect() is not awaited, the connection need not be open at this point.
logInFromAddress()
startLoggedInUser()
startAnonymousReading()
LoginPresence.start()
startUnread()
startCustomScripts()
startExternalCommands()
startNotifications()
startReading()
startOverlays()
startPageKeys()
startPageClicks()
startPage()
// Comes last, so the routes from registerRoutes() exist and every start call above has been made
// before routing begins.
router.start()
