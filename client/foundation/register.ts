/*
 * Prepares the client in two steps. `registerFoundation` sets up what reacts to logins and server
 * data, and `startFoundation` then sets it going, ending with the stored login and the connection.
 * The first has to run before the second, so that the login handlers for the own record and the
 * drafts are in place when `accounts.start()` restores a login.
 */
import { accounts } from '../platform/accounts'
import { realtime } from '../platform/realtime'
import { registerRoomTypes } from './chat/builtInRoomTypes'
import { CachedCollectionManager } from './data/cachedCollections'
import { registerCollections } from './data/collections'
import { registerRoomCopies } from './data/roomCopies'
import { startTexts } from './language/texts'
import { followForceSSL } from './network/addresses'
import { startFileCookies } from './network/fileCookies'
import { registerDrafts } from './users/drafts'
import { registerLoginServices, startLoginServices } from './users/loginServices'
import { registerOwnUser } from './users/ownUser'
import { startPeople } from './users/people'
import { startRoles } from './users/permissions'

export const registerFoundation = () => {
  registerCollections()
  registerOwnUser()
  registerDrafts()
  registerRoomTypes()
  registerRoomCopies()
  registerLoginServices()
}

/** Restores the stored login, connects, and begins to mirror the server. */
export const startFoundation = () => {
  followForceSSL()
  startFileCookies()
  startTexts()
  startPeople()
  startRoles()
  startLoginServices()
  CachedCollectionManager.start()
  accounts.start()
  realtime.connect()
}
