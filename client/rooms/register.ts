import { templatesFrom } from '../platform/templates'
import { registerClientCommands } from './composer/clientCommands'
import { registerComposer } from './composer/composers'
import { registerSendStub } from './composer/sendStub'
import { registerMethods } from './methods'
import { registerOpenRoom } from './openRoom'
import './Room'
import { registerRoomManager } from './RoomManager'
import { registerRoomMenu } from './roomMenu'
import { startReading } from './unread/readMessage'

export const registerRooms = () => {
  registerOpenRoom()
  registerRoomManager()
  registerMethods()
  registerSendStub()
  registerComposer()
  registerClientCommands()
  templatesFrom(() => import('./composer/suggestions/CommandPreviews'), ['messagePopupSlashCommandPreview'])
  registerRoomMenu()
  startReading()
}
