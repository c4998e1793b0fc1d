/*
 * Hooks live chat into the client: a sidebar template behind a lazy import, then the message types
 * and the room type.
 */
import { roomTypes } from '../foundation/chat/roomTypes'
import { templatesFrom } from '../platform/templates'
import { registerMessageTypes } from './agent/messageTypes'
import { LivechatRoomType } from './agent/roomType'

export const registerCustomerService = () => {
  templatesFrom(() => import('./agent/SidebarSection'), ['livechat'])
  registerMessageTypes()
  roomTypes.add(LivechatRoomType)
}
