import { onCleanup } from 'solid-js'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { accounts } from '../../platform/accounts'
import { autorun, nonreactive } from '../../platform/reactivity'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { shownMessages } from '../history/shownMessages'
import { RoomManager } from '../RoomManager'
import { readMessage } from './readMessage'

/** Long enough for the user to notice a new message, in ms. */
const readDelay = 500

const isUnread = (rid: string) => {
  const { alert, unread } = ChatSubscription.findOne({ rid }, { fields: { alert: 1, unread: 1 } }) ?? {}
  return Boolean(alert || unread)
}

/** Whether the first unread message is still below the view, or to be loaded there. */
const isUnreadBelow = (rid: string, bottom: MessageRecord | undefined) => {
  const ls = ChatSubscription.findOne({ rid }, { fields: { ls: 1 } })?.ls
  if (!ls) return false
  const unread = { ...shownMessages(rid), 'u._id': { $ne: accounts.userId() }, ts: { $gt: ls } }
  const first = ChatMessage.findOne(unread, { sort: { ts: 1 } })
  if (!first) return RoomHistoryManager.getRoom(rid).hasMoreNext.get()
  return !bottom || first.ts > bottom.ts
}

/** Defined out here, where it holds on to no view. */
const never = () => false

/**
 * Marks a room as read while it is shown, and maintains its unread line. `above` counts the unread messages above the
 * viewport.
 */
export const keepReadState = (
  rid: string,
  above: () => number,
  list: { isAtEnd(): boolean; top(): unknown; bottom(): MessageRecord | undefined },
  isCovered: () => boolean,
) => {
  const isShown = () => RoomManager.shownRoom() === rid
  const isLookedAt = () => isShown() && readMessage.isEnable() && !isCovered()
  const isOutOfSight = () =>
    RoomHistoryManager.getRoom(rid).isEmpty() || above() > 0 || isUnreadBelow(rid, list.bottom())
  const opened = RoomManager.getOpenedRoomByRid(rid)!
  opened.isUnreadOutOfSight = isOutOfSight
  opened.isCovered = isCovered
  // Rooms that were opened later still refer to this entry, and would keep the whole view alive through it.
  onCleanup(() => {
    opened.isUnreadOutOfSight = never
    opened.isCovered = never
  })
  let readTimer: ReturnType<typeof setTimeout> | undefined
  const read = () => {
    readTimer = undefined
    readMessage.readNow(rid)
  }
  onCleanup(() => clearTimeout(readTimer))

  // Refresh on each new page, which may hold an earlier unread message, and on leaving, to clear the mark.
  autorun(() => {
    RoomHistoryManager.getRoom(rid).isEmpty()
    if (!isShown() || nonreactive(() => isUnread(rid))) readMessage.refreshUnreadMark(rid)
  })

  // The room may be read in the sidebar or on another device.
  autorun(() => {
    const history = RoomHistoryManager.getRoom(rid)
    const ls = ChatSubscription.findOne({ rid }, { fields: { ls: 1 } })?.ls
    if (ls && history.reachesBackTo(ls)) history.read()
  })

  // No mark is needed while the user watches messages arrive, unless they scroll out of view.
  autorun(() => {
    if (!isUnread(rid) || (above() === 0 && nonreactive(() => isLookedAt() && list.isAtEnd()))) return
    readMessage.refreshUnreadMark(rid)
    // The unread count may arrive before the messages do.
    ChatMessage.find({ rid }).count()
  })

  // Try again after a cut, in which the call may have been lost, and on scrolling.
  autorun(() => {
    RoomHistoryManager.getRoom(rid).caughtUp.depend()
    list.top()
    const hasNews = isUnread(rid) && isLookedAt()
    const isInSight = !isOutOfSight()
    // Whoever watches the end has seen what newer messages have pushed out of view since.
    if (!hasNews || !(isInSight || list.isAtEnd())) {
      clearTimeout(readTimer)
      readTimer = undefined
    } else if (isInSight) readTimer ??= setTimeout(read, readDelay)
  })
}
