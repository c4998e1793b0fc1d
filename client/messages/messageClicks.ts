import type { MessageRecord } from '../foundation/data/records'
import { isURL } from '../foundation/network/addresses'
import { accounts } from '../platform/accounts'
import { phoneShell } from '../platform/host'
import { router } from '../platform/router'
import { instanceOf } from '../platform/templates'
import { fireGlobalEvent } from '../shell/embedding/embedding'
import { goToRoomById } from '../shell/goToRoom'
import { Layout } from '../shell/layoutSwitch'
import { roomViewOf } from './roomView'

/** Opens the panel of the thread that a message starts or replies to. `source` is an element in the room's view. */
export const openThread = (source: Element, msg: MessageRecord) => {
  const room = roomViewOf(instanceOf(source))?.members
  if (!room) return
  const { _id, rid, tmid: mid = _id } = msg
  // A search result may be from another room. This room's panel would post replies to the wrong place.
  if (rid !== room.rid) return goToRoomById(rid, { msg: _id })
  room.panel.showThread(mid, mid === _id ? undefined : _id)
}

const openMentionedRoom = (channel: string) => {
  if (Layout.isEmbedded())
    fireGlobalEvent('click-mention-link', { path: router.path('channel', { name: channel }), channel })
  goToRoomById(channel)
}

/** Links in a message's text are markup, without handlers of their own. */
const followLink = (event: MouseEvent) => {
  const link = event.target instanceof Element && event.target.closest('a')
  if (!link || event.defaultPrevented) return
  const { channel } = link.dataset
  if (channel && link.matches('.mention-link') && accounts.userId()) openMentionedRoom(channel)
  else if (phoneShell && link.matches('.message [target="_blank"]') && isURL(link.href)) {
    // The app's web view would show the page in place of the client.
    event.preventDefault()
    open(link.href, '_system')
  }
}

// Listens on the window, so that all other handlers run first.
export const startMessageClicks = () => addEventListener('click', followLink)
