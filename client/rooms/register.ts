import { registerComposer } from './composer/composers'
import { registerSendStub } from './composer/sendStub'
import { registerOpenRoom } from './openRoom'
import { registerStubs } from './stubs'
import './Room'
import { registerRoomManager } from './RoomManager'
import { registerRoomMenu } from './roomMenu'
import { startReading } from './unread/readMessage'

export const registerRooms = () => {
  registerOpenRoom()
  registerRoomManager()
  registerStubs()
  registerSendStub()
  registerComposer()
  registerRoomMenu()
  startReading()
}
