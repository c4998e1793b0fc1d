import { call } from '../shell/call'
import { type MenuItem, popover } from '../shell/overlays/popover'
import { RoomManager } from './RoomManager'

interface MenuOfRoom {
  rid: string
  name: string
  /** The room's type. */
  template: string
}

const actions = () => import('./roomActions')

const choices: Record<string, (room: MenuOfRoom, item: MenuItem) => unknown> = {
  hide: async ({ template, rid, name }) => (await actions()).hide(template, rid, name),
  leave: async ({ template, rid, name }) => (await actions()).leave(template, rid, name),
  read: ({ rid }) => call('readMessages', rid),

  async unread({ rid }) {
    await call('unreadMessages', null, rid)
    // Leave the room, or it would be marked as read again immediately.
    RoomManager.lose(rid)
  },

  favorite: ({ rid }, { modifier }) => call('toggleFavorite', rid, modifier !== 'star-filled'),
}

/** Handles the actions of a room's sidebar menu. */
export const registerRoomMenu = () =>
  popover.onChoose('sidebar-item', async (item, _, { data }) => {
    try {
      await choices[item.id!]?.(data, item)
    } catch {
      // The error has already been shown.
    }
  })
