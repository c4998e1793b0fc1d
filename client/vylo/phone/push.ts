/*
 * Registers the phone app for push notifications and opens the room of a notification that was
 * tapped. Registration waits for the setting and runs again when it changes, while the tap
 * listener is added once. A tap leads to a room in this client or, for another server that the app
 * knows, to the app's own change of server.
 */
import { withoutEndSlash } from '../../foundation/network/addresses'
import { settings } from '../../foundation/settings'
import { absoluteURL, type PhoneShell } from '../../platform/host'
import { autorun } from '../../platform/reactivity'
import { goToRoom } from '../../shell/goToRoom'
import { config } from '../config'
import type { PushPayload } from './shell'

const channel = {
  id: 'PushPluginChannel',
  description: 'Channel Name Shown To Users',
  importance: 3,
  sound: 'fasal',
  vibration: true,
}

/**
 * Maps the type of a room to the first part of its path. Other types have no entry, and a tap
 * can't open their room.
 */
const routes: Record<string, string | undefined> = { c: 'channel', p: 'group', d: 'direct' }

/**
 * A tap without a room id is ignored. With type "d" and sender "ben" the room is named "ben";
 * other types use the payload's name. End slashes are cut on both sides before servers are
 * compared. For a known other server, type "c" and name "news" give "channel/news", and a type
 * without a route gives an empty path.
 */
const openTapped = ({ servers }: PhoneShell, { rid, host = '', type = '', name, sender }: PushPayload = {}) => {
  if (!rid) return
  const route = routes[type]
  const room = { name: type === 'd' ? sender?.username : name }
  const server = withoutEndSlash(host)
  if (server === withoutEndSlash(absoluteURL())) {
    if (route) goToRoom(type, room)
  } else if (servers?.serverExists(server) === true) {
    const path = route ? `${route}/${encodeURIComponent(room.name ?? '')}` : ''
    servers.startServer(server, path, (error) => error && console.error(error))
  }
}

export const startPush = (shell: PhoneShell) => {
  const { Push } = shell
  if (!Push) return
  autorun(() => {
    if (settings.get('Push_enable') !== true) return
    Push.createChannel(
      () => console.log('Channel Created!'),
      () => console.log('Channel not created :('),
      channel,
    )
    const both = { badge: true, clearBadge: true, sound: true }
    Push.Configure({
      android: { ...both, senderID: config.GCM_PROJECT_NUMBER, vibrate: true, clearNotifications: true },
      ios: { ...both, alert: true },
    })
  })
  // Outside the autorun, or each new run would add a further listener and one tap would be handled
  // several times.
  Push.addListener('startup', ({ payload }) => openTapped(shell, payload))
}
