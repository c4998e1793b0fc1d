import { registerMessageTypes } from './foundation/messageTypes'
import { startPresence } from './foundation/presence'
import { startSlashCommands } from './foundation/slashCommands'
import { startUserRoles } from './foundation/userRoles'
import './messages/attachments/Attachment'
import { registerMessageActions } from './messages/defaultActions'
import { registerEmojiPicker } from './messages/emoji/EmojiPicker'
import './messages/text/markdown/MarkdownText'
import './messages/Message'
import { startMessageActions } from './messages/MessageActions'
import { startMessageTexts } from './messages/text/renderChain'
import { registerComposer } from './rooms/composer/composers'
import { registerMethods } from './rooms/methods'
import { startNotifications } from './rooms/notifications'
import { registerOpenRoom } from './rooms/openRoom'
import './rooms/Room'
import { registerRoomManager } from './rooms/RoomManager'
import { startReading } from './rooms/readMessage'
import { registerRoomMenu } from './rooms/roomMenu'
import { registerSendStub } from './rooms/sendStub'
import { registerRoomTabs } from './shell/roomTabs'
import './sidebar/Sidebar'
import { startUserStatuses } from './sidebar/status/userStatus'

/** Rooms and what belongs to them: all that nobody needs on the way in. */
export const startChat = () => {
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

  startPresence()
  startUserRoles()
  startUserStatuses()
  startSlashCommands()
  startMessageTexts()
  startMessageActions()
  startNotifications()
  startReading()
}
