import { CachedChatSubscription, ChatSubscription } from '../foundation/data/collections'
import type { SubscriptionRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { Notifications } from '../foundation/network/streams'
import { getUserPreference, prefers } from '../foundation/users/preferences'
import { accounts } from '../platform/accounts'
import { autorun, session } from '../platform/reactivity'
import { router } from '../platform/router'
import { RoomManager } from '../rooms/RoomManager'
import { readMessage } from '../rooms/unread/readMessage'
import { fireGlobalEvent } from '../shell/embedding/embedding'
import { Layout } from '../shell/layoutSwitch'
import { CustomSounds, startSounds } from '../shell/sounds'
import { BrimchatNotification, isBusy, soundVolume } from './BrimchatNotification'
import type { NotificationEvent } from './desktop'

const isShown = (rid: string | undefined) => rid !== undefined && rid === RoomManager.shownRoom()

/** Inside another page only the embedded room is announced, and only while the user looks elsewhere. */
const isWorthTelling = (fromOpenedRoom: boolean, evenInSight = false) => {
  const hasFocus = readMessage.isEnable()
  return Layout.isEmbedded() ? fromOpenedRoom && !hasFocus : evenInSight || !(fromOpenedRoom && hasFocus)
}

const onNotification = (event: NotificationEvent) => {
  const fromOpenedRoom = isShown(event.payload.rid)
  fireGlobalEvent('notification', { notification: event, fromOpenedRoom, hasFocus: readMessage.isEnable() })
  // Some phones grant the permission, and then refuse to show a notification.
  if (isWorthTelling(fromOpenedRoom)) BrimchatNotification.showDesktop(event).catch(console.warn)
}

const onAudioNotification = ({ payload: { rid } }: { payload: { rid: string } }) => {
  const evenInSight = !prefers('muteFocusedConversations')
  if (isWorthTelling(isShown(rid), evenInSight)) BrimchatNotification.newMessage(rid)
}

const onSubscription = ({ rid, name, ls, alert }: SubscriptionRecord, action: string) => {
  if (action === 'removed') BrimchatNotification.removeRoomNotification(rid)
  else if (alert && !ls && !isBusy() && router.param('name') !== name) BrimchatNotification.newRoom(rid)
}

/** Rings whenever the list of new rooms changes, and stops when the user has turned to the last of them. */
const ringForNewRooms = () => {
  autorun(() => {
    const sound = getUserPreference(accounts.userId(), 'newRoomNotification') ?? 'none'
    if (session.get('newRoomSound')?.length) CustomSounds.play(sound, { volume: soundVolume() })
    else CustomSounds.stop(sound)
  })
  for (const source of ['received', 'sync', 'loadFromServer'] as const) {
    callbacks.add(`cachedCollection-${source}-subscriptions`, onSubscription)
  }
  // At a login the first ones may have come before this code.
  if (CachedChatSubscription.synced.get()) {
    for (const room of ChatSubscription.find({ alert: true }).fetch()) onSubscription(room, 'changed')
  }
  callbacks.add('afterSaveMessage', ({ rid }) => BrimchatNotification.removeRoomNotification(rid))
  document.addEventListener('focusin', ({ target }) => {
    const rid = (target as Element).matches?.('.js-input-message') && RoomManager.shownRoom()
    if (rid) BrimchatNotification.removeRoomNotification(rid)
  })
  accounts.onLogout(() => session.delete('newRoomSound'))
}

export const registerNotifications = () => {
  startSounds()
  ringForNewRooms()
  accounts.onLogin(() => {
    Notifications.onUser('notification', onNotification)
    Notifications.onUser('audioNotification', onAudioNotification)
  })
  callbacks.add('userStatusManuallySet', (status) => fireGlobalEvent('user-status-manually-set', status))
  // Not a route hook: the home page may have been entered before this code arrived.
  autorun(() => {
    if (router.name() === 'home') BrimchatNotification.getDesktopPermission()
  })
}
