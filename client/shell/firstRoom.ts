import { AuthzCachedCollection, ChatMessage } from '../foundation/data/collections'
import { accounts } from '../platform/accounts'
import { afterFlush, until } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { router } from '../platform/router'
import { gate } from './gate'

/**
 * On a slow line the font and the permissions would each delay a first room by two round trips. So the system's font
 * stands in until the room's messages have arrived, and the permissions are asked for right behind them. Resolves when
 * the rest of the client may follow.
 */
export const putRoomFirst = async (chatLoaded: () => Promise<void>) => {
  if (!accounts.stored()) return
  const { classList } = document.documentElement
  classList.add('font-postponed')
  const opened = until(() => gate() !== 'loading')
  const roomAsked = opened.then(chatLoaded).then(() => new Promise<void>((resolve) => afterFlush(resolve)))
  // Other pages, direct messages among them, open only with the permissions.
  const isElsewhere = until(() => ![undefined, 'channel', 'group'].includes(router.name()))
  AuthzCachedCollection.postponed = Promise.race([roomAsked, isElsewhere])
  await opened
  const showFont = () => classList.remove('font-postponed')
  // Open before the connection is up: the data came from an earlier visit, which has also left all files in the cache.
  if (!realtime.status().connected) return showFont()
  await roomAsked
  // An empty room has no messages to wait for.
  await Promise.race([until(() => ChatMessage.find().count() > 0), realtime.whenIdle().then(showFont)])
}
