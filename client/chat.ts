import { registerAccount } from './account/register'
import { registerAdmin } from './admin/register'
import { registerApps } from './apps/register'
import { registerBrowse } from './browse/register'
import { registerCalls } from './calls/register'
import { registerCustomerService } from './customer-service/register'
import { registerEncryption } from './encryption/register'
import { registerFiles } from './files/register'
import { registerChatFoundation } from './foundation/chat/register'
import { registerIntegrations } from './integrations/register'
import { registerMembers } from './members/register'
import { registerMessageLists } from './message-lists/register'
import { registerMessages } from './messages/register'
import { registerNotifications } from './notifications/register'
import { registerRoomSettings } from './room-settings/register'
import { registerRooms } from './rooms/register'
import { registerSearch } from './search/register'
import { registerChatShell } from './shell/inChat'
import { registerSidebar } from './sidebar/register'
import { registerTokenpass } from './sign-in/tokenpass/register'
import { registerThreads } from './threads/register'
import { registerTranslation } from './translation/register'

/** The features that the sign-in page does without, one line a folder. */
export const registerChat = () => {
  registerChatFoundation()
  registerChatShell()
  registerRooms()
  registerMessages()
  registerSidebar()
  registerNotifications()
  registerFiles()
  registerCalls()
  registerSearch()
  registerTokenpass()
  registerBrowse()
  registerMembers()
  registerThreads()
  registerAccount()
  registerAdmin()
  registerIntegrations()
  registerMessageLists()
  registerRoomSettings()
  registerTranslation()
  registerApps()
  registerCustomerService()
  registerEncryption()
}
