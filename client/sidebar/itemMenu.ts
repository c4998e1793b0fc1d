/*
 * Builds the menu of a room in the sidebar from the room's state and the user's rights, then opens
 * it beside the button. The items have ids but no actions. Whoever handles them learns which room
 * is meant from the popover's `data`.
 */
import type { RoomData } from '../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription } from '../foundation/data/collections'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { hasPermission } from '../foundation/users/permissions'
import { nonreactive } from '../platform/reactivity'
import { type MenuItem, popover } from '../shell/overlays/popover'

type Room = Pick<RoomData, 'rid' | 't' | 'name' | 'alert'>

/**
 * A room that isn't found, one whose `cl` is exactly false, and types `d` and `l` can't be left.
 * Types `c` and `p` need the permission `leave-c` or `leave-p`, and any other type needs none.
 */
const mayLeave = (rid: string) => {
  const room = ChatRoom.findOne(rid)
  if (!room || room.cl === false || room.t === 'd' || room.t === 'l') return false
  return (room.t !== 'c' && room.t !== 'p') || hasPermission(`leave-${room.t}`)
}

const choices = ({ rid = '', alert }: Room): MenuItem[] => {
  // False when favourites are turned off and undefined when there is no subscription. Either way
  // the favourite item drops out below.
  const subscription = Boolean(settings.get('Favorite_Rooms')) && ChatSubscription.findOne({ rid })
  const items: (MenuItem | false | undefined)[] = [
    { id: 'hide', name: t('Hide_room'), icon: 'eye-off' },
    alert ? { id: 'read', name: t('Mark_read'), icon: 'flag' } : { id: 'unread', name: t('Mark_unread'), icon: 'flag' },
    subscription && {
      id: 'favorite',
      name: t(subscription.f ? 'Unfavorite' : 'Favorite'),
      icon: 'star',
      modifier: subscription.f ? 'star-filled' : 'star',
    },
    mayLeave(rid) && { id: 'leave', name: t('Leave_room'), icon: 'sign-out', modifier: 'error' },
  ]
  // Removes the places where a condition failed, which hold false or undefined, before the type is
  // added to the rest.
  return items.filter((item) => !!item).map((item) => ({ ...item, type: 'sidebar-item' }))
}

/** Opens a room's menu. `rooms/roomMenu.ts` handles the actions. */
export const openItemMenu = (room: Room, event: MouseEvent & { currentTarget: HTMLElement }) => {
  event.stopPropagation()
  const button = event.currentTarget
  // The items are a snapshot taken without tracking, so later changes to the room don't rebuild an
  // open menu.
  popover.open({
    popoverClass: 'sidebar-item',
    columns: [{ groups: [{ items: nonreactive(() => choices(room)) }] }],
    data: { template: room.t, rid: room.rid, name: room.name },
    currentTarget: button,
    activeElement: button,
    offsetHorizontal: button.offsetWidth,
  })
}
