import { registerComposer } from './composer/composers'
import { registerSendStub } from './composer/sendStub'
import { registerMethods } from './methods'
import { startNotifications } from './notifications'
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
  registerRoomMenu()
  startNotifications()
  startReading()
}
