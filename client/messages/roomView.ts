import type { Instance, Templates } from '../platform/templates'

/** The part of a room's view that its descendants use. */
export interface RoomView extends Instance {
  members: Pick<NonNullable<Templates['room']['members']>, 'rid' | 'tabBar' | 'panel'>
}

/** Finds the room view that contains a template instance. */
export const roomViewOf = (instance: Instance | undefined): RoomView | undefined =>
  instance?.name === 'room' ? (instance as RoomView) : instance && roomViewOf(instance.parent)
