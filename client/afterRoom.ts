/*
 * Gathers the registration functions of 21 feature folders behind one function, which calls them
 * one after another. Loading this module also loads the modules imported here, so whoever wants to
 * put off that cost has to import it late as well. Nothing is registered here until the function
 * is called.
 */
import { registerAccount } from './account/register'
import { registerAdmin } from './admin/register'
import { registerApps } from './apps/register'
import { registerBrowseAfterRoom } from './browse/afterRoom'
import { registerCallsAfterRoom } from './calls/afterRoom'
import { registerCustomerServiceAfterRoom } from './customer-service/afterRoom'
import { registerEncryptionAfterRoom } from './encryption/afterRoom'
import { registerFiles } from './files/register'
import { registerIntegrations } from './integrations/register'
import { registerMembers } from './members/register'
import { registerMessageListsAfterRoom } from './message-lists/afterRoom'
import { registerMessagesAfterRoom } from './messages/afterRoom'
import { registerNotifications } from './notifications/register'
import { registerRoomSettingsAfterRoom } from './room-settings/afterRoom'
import { registerRoomsAfterRoom } from './rooms/afterRoom'
import { registerSearch } from './search/register'
import { registerShellAfterRoom } from './shell/afterRoom'
import { registerSidebarAfterRoom } from './sidebar/afterRoom'
import { registerTokenpass } from './sign-in/tokenpass/register'
import { registerThreadsAfterRoom } from './threads/afterRoom'
import { registerTranslation } from './translation/register'

/** What can follow behind the messages of a first room, one line a folder. */
export const registerAfterRoom = () => {
  // The calls run from top to bottom without waiting for anything they might return, and an
  // exception in one keeps those below it from running. A new folder needs both its import above
  // and a line here, as the import alone doesn't call its function.
  registerShellAfterRoom()
  registerRoomsAfterRoom()
  registerMessagesAfterRoom()
  registerSidebarAfterRoom()
  registerNotifications()
  registerFiles()
  registerCallsAfterRoom()
  registerSearch()
  registerTokenpass()
  registerBrowseAfterRoom()
  registerMembers()
  registerThreadsAfterRoom()
  registerAccount()
  registerAdmin()
  registerIntegrations()
  registerMessageListsAfterRoom()
  registerRoomSettingsAfterRoom()
  registerTranslation()
  registerApps()
  registerCustomerServiceAfterRoom()
  registerEncryptionAfterRoom()
}
