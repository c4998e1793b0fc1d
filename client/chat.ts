import { registerMessageTypes } from './foundation/chat/messageTypes'
import { startSlashCommands } from './foundation/chat/slashCommands'
import { startPresence } from './foundation/users/presence'
import { startUserRoles } from './foundation/users/userRoles'
import './messages/attachments/Attachment'
import { registerMessageActions } from './messages/actions/defaultActions'
import { registerEmojiPicker } from './messages/emoji/EmojiPicker'
import './messages/text/markdown/MarkdownText'
import './messages/Message'
import { startMessageActions } from './messages/actions/MessageActions'
import { startMessageTexts } from './messages/text/renderChain'
import { registerComposer } from './rooms/composer/composers'
import { registerMethods } from './rooms/methods'
import { startNotifications } from './rooms/notifications'
import { registerOpenRoom } from './rooms/openRoom'
import './rooms/Room'
import { registerSendStub } from './rooms/composer/sendStub'
import { registerRoomManager } from './rooms/RoomManager'
import { registerRoomMenu } from './rooms/roomMenu'
import { startReading } from './rooms/unread/readMessage'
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
