import type { Instance } from '../platform/templates'
import type { RoomPanel } from '../rooms/roomPanel'
import type { ParlonetTabBar } from '../shell/TabBar'

/** The view of a room, as far as those need it who are drawn in it. */
export interface RoomView extends Instance {
  members: { rid: string; tabBar: ParlonetTabBar; panel: RoomPanel }
}

/** The view of the room around something that is drawn. */
export const roomViewOf = (instance: Instance | undefined): RoomView | undefined =>
  instance?.name === 'room' ? (instance as RoomView) : instance && roomViewOf(instance.parent)
