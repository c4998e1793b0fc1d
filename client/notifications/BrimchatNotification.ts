/*
 * Decides whether a notification or a sound reaches the user, and keeps the list of new rooms in
 * the session. The module that draws notifications is loaded on demand, once the browser has
 * granted permission. The sound for a new message is played here, while that for new rooms follows
 * from the session list, which other code watches.
 */
import { ChatSubscription, ownUser } from '../foundation/data/collections'
import { getUserPreference } from '../foundation/users/preferences'
import { accounts } from '../platform/accounts'
import { nonreactive, ReactiveVar, session } from '../platform/reactivity'
import { CustomSounds } from '../shell/sounds'
import type { NotificationEvent } from './desktop'

export const isBusy = () => ownUser()?.status === 'busy'

/** From 0 to 1. Reactive. */
export const soundVolume = () => {
  // `??` keeps a chosen 0 as silence; only a missing value becomes 100. A preference of 33 gives
  // 0.33, and 250 gives 2.5, which is cut to 1.
  const percent = getUserPreference(accounts.userId(), 'notificationsSoundVolume') ?? 100
  return Math.min(Math.max(Number((percent / 100).toPrecision(2)), 0), 1)
}

/**
 * Read without a dependency, so that a computation which adds or removes a room doesn't rerun
 * because of its own write.
 */
const newRooms = () => nonreactive(() => session.get('newRoomSound')) ?? []

const withDesktop = async (show: 'notify' | 'showDesktop', notification: NotificationEvent) => {
  if (window.Notification?.permission === 'granted') await (await import('./desktop'))[show](notification)
}

/** Desktop notifications, and the sounds for new messages and new rooms. */
export const BrimchatNotification = {
  /** The browser's last answer to the request for permission. */
  notificationStatus: new ReactiveVar<NotificationPermission | ''>(''),

  async getDesktopPermission() {
    if (!window.Notification || Notification.permission === 'granted') return
    BrimchatNotification.notificationStatus.set(await Notification.requestPermission())
  },

  notify: (notification: NotificationEvent) => withDesktop('notify', notification),

  /** Notifies unless the user is busy or is looking at the room. */
  async showDesktop(notification: NotificationEvent) {
    const isInSight = notification.payload.rid === session.get('shownRoom') && document.hasFocus()
    if (!isInSight && !isBusy()) await withDesktop('showDesktop', notification)
  },

  newMessage(rid: string) {
    const subscription = ChatSubscription.findOne({ rid })
    if (!subscription || isBusy()) return
    const own = subscription.audioNotificationValue
    // An empty value or '0' on the subscription means no choice for this room, so the user's
    // general preference applies. 'none' is a choice and is kept.
    const sound = own && own !== '0' ? own : getUserPreference(accounts.userId(), 'newMessageNotification')
    CustomSounds.play(sound ?? 'none', { volume: soundVolume() })
  },

  newRoom(rid: string) {
    if (!newRooms().includes(rid)) session.set('newRoomSound', [...newRooms(), rid])
  },

  removeRoomNotification(rid: string) {
    // Writes only if the room was listed. This runs for each saved message, and a needless write
    // could wake the code that rings.
    const others = newRooms().filter((other) => other !== rid)
    if (others.length < newRooms().length) session.set('newRoomSound', others)
  },
}
