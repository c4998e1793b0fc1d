import { typesOfKeys } from '../../foundation/chat/messageTypes'
import { ChatMessage, ChatRoom } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { getConfig } from '../../platform/config'
import { byTime } from './byTime'
import { RoomHistoryManager } from './RoomHistoryManager'

const ignoresReplies = getConfig('ignoreReplies') === 'true'

/** The system message types hidden by the room's setting, or else by the server's. */
const hiddenTypes = (rid: string) => {
  const own = ChatRoom.findOne(rid, { fields: { sysMes: 1 } })?.sysMes
  return typesOfKeys(Array.isArray(own) ? own : (settings.get('Hide_System_Messages') ?? []))
}

const listedKinds = (rid: string) => {
  const hidden = hiddenTypes(rid)
  const isCompact = getUserPreference(accounts.userId(), 'messageViewMode') === 2
  return {
    rid,
    _hidden: { $ne: true },
    ...((ignoresReplies || isCompact) && { tmid: { $exists: false } }),
    ...(hidden.length > 0 && { t: { $nin: hidden } }),
  }
}

/** Selects what a room's list shows. Reactive. */
export const shownMessages = (rid: string) => ({ ...RoomHistoryManager.getRoom(rid).selector(), ...listedKinds(rid) })

/**
 * Returns the shown messages, oldest first. The query omits the range's bounds, or each new page would force a full
 * sort.
 */
export const fetchShownMessages = (rid: string) =>
  RoomHistoryManager.getRoom(rid).within(ChatMessage.find(listedKinds(rid), { sort: byTime }).fetch())
