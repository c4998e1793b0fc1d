/*
 * Turns the user's notifications and the status set by hand into global events, and tells with
 * each notification whether its room is the opened one.
 */
import { roomTypes } from '../foundation/chat/roomTypes'
import { callbacks } from '../foundation/hooks'
import { Notifications } from '../foundation/network/streams'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import { router } from '../platform/router'
import { fireGlobalEvent } from '../shell/embedding/embedding'
import { readMessage } from './unread/readMessage'

interface Notification {
  payload: { rid: string }
}

const notified = (notification: Notification) => {
  // `openedRoom` counts only while the route is a room's. On another page the comparison below
  // fails, even if the session still holds an id.
  const room = roomTypes.isRoomRoute(router.name()) && session.get('openedRoom')
  fireGlobalEvent('notification', {
    notification,
    fromOpenedRoom: notification.payload.rid === room,
    hasFocus: readMessage.isEnable(),
  })
}

/** Passes on what concerns this person to the page around the client. */
export const startNotifications = () => {
  accounts.onLogin(() => Notifications.onUser('notification', notified))
  callbacks.add('userStatusManuallySet', (status) => fireGlobalEvent('user-status-manually-set', status))
}
