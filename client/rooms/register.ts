/*
 * Sets up the client's room features in one synchronous call, in a fixed order; './Room' is
 * imported only for what loading it does.
 */
import { registerComposer } from './composer/composers'
import { registerSendStub } from './composer/sendStub'
import { registerOpenRoom } from './openRoom'
import './Room'
import { registerRoomManager } from './RoomManager'
import { startReading } from './unread/readMessage'
import { followWatchedRooms } from './watchedRooms'

export const registerRooms = () => {
  registerOpenRoom()
  registerRoomManager()
  registerSendStub()
  registerComposer()
  startReading()
  followWatchedRooms()
}
