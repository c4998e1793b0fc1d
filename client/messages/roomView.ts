import type { Instance } from '../platform/templates'
import type { RoomPanel } from '../rooms/roomPanel'
import type { ParlonetTabBar } from '../shell/TabBar'

/** The part of a room's view that its descendants use. */
export interface RoomView extends Instance {
  members: { rid: string; tabBar: ParlonetTabBar; panel: RoomPanel }
}

/** Finds the room view that contains a template instance. */
export const roomViewOf = (instance: Instance | undefined): RoomView | undefined =>
  instance?.name === 'room' ? (instance as RoomView) : instance && roomViewOf(instance.parent)
