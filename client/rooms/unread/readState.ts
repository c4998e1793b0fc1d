import { onCleanup } from 'solid-js'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import { autorun, nonreactive } from '../../platform/reactivity'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { RoomManager } from '../RoomManager'
import { readMessage } from './readMessage'

/** As long as it takes to see that something is new. */
const glance = 500

const isUnread = (rid: string) => {
  const { alert, unread } = ChatSubscription.findOne({ rid }, { fields: { alert: 1, unread: 1 } }) ?? {}
  return Boolean(alert || unread)
}

/** Whether the room shows an old stretch that ends before the first unread message. */
const isUnreadBeyond = (rid: string) => {
  const history = RoomHistoryManager.getRoom(rid)
  if (!history.hasMoreNext.get()) return false
  const ls = ChatSubscription.findOne({ rid }, { fields: { ls: 1 } })?.ls
  return ls !== undefined && !ChatMessage.findOne({ ...history.selector(), ts: { $gt: ls } })
}

/**
 * Reports a room as read while it is on the screen, and keeps the mark before its first unread message. `above` counts
 * the unread messages above what is in sight.
 */
export const keepReadState = (rid: string, above: () => number, isAtEnd: () => boolean) => {
  const isShown = () => RoomManager.shownRoom() === rid
  const isFollowed = () => isShown() && readMessage.isEnable() && isAtEnd()
  const isOutOfSight = () => above() > 0 || isUnreadBeyond(rid)
  RoomManager.getOpenedRoomByRid(rid)!.isUnreadOutOfSight = isOutOfSight
  let glancing: ReturnType<typeof setTimeout> | undefined
  onCleanup(() => clearTimeout(glancing))

  // With each page, for it may hold an earlier one; and on leaving, so that what has been read is marked no more.
  autorun(() => {
    RoomHistoryManager.getRoom(rid).isEmpty()
    if (!isShown() || nonreactive(() => isUnread(rid))) readMessage.refreshUnreadMark(rid)
  })

  // Who watches messages come needs no mark to find them, unless they come faster than the view can hold them.
  autorun(() => {
    if (!isUnread(rid) || (above() === 0 && nonreactive(isFollowed))) return
    readMessage.refreshUnreadMark(rid)
    // The server may tell that there are some before it brings them.
    ChatMessage.find({ rid }).count()
  })

  autorun(() => {
    clearTimeout(glancing)
    if (isUnread(rid) && isShown() && !isOutOfSight()) glancing = setTimeout(() => readMessage.read(rid), glance)
  })
}
