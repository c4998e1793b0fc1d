/*
 * Runs the registration of each feature folder in turn, and holds no logic of its own. The folders
 * are imported statically, so whatever they import statically loads along with this module. Heavy
 * parts belong behind a dynamic import within their folder, as the peer calls do with their video
 * view.
 */
import { registerBrowse } from './browse/register'
import { registerCalls } from './calls/register'
import { registerCustomerService } from './customer-service/register'
import { registerEncryption } from './encryption/register'
import { registerChatFoundation } from './foundation/chat/register'
import { registerMessageLists } from './message-lists/register'
import { registerMessages } from './messages/register'
import { registerRoomSettings } from './room-settings/register'
import { registerRooms } from './rooms/register'
import { registerChatShell } from './shell/inChat'
import { registerSidebar } from './sidebar/register'
import { registerThreads } from './threads/register'

/** What a first room shows, one line a folder. Every byte here delays its messages on a slow line. */
export const registerChat = () => {
  registerChatFoundation()
  registerChatShell()
  registerRooms()
  registerMessages()
  registerSidebar()
  registerCalls()
  registerBrowse()
  registerThreads()
  registerMessageLists()
  registerRoomSettings()
  registerCustomerService()
  registerEncryption()
}
