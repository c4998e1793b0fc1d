import { createMemo, onCleanup } from 'solid-js'
import { afterFlush, autorun, nonreactive } from '../../platform/reactivity'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { fetchShownMessages } from '../history/shownMessages'
import { RoomManager } from '../RoomManager'
import { createMessageList } from './messageList'

/** The list of a room, which pages through the room's history. */
export const createRoomList = (rid: string) => {
  const history = RoomHistoryManager.getRoom(rid)
  const messages = createMemo(() => fetchShownMessages(rid))
  const isHidden = () => RoomManager.shownRoom() !== rid
  const list = createMessageList({
    messages,
    isHidden,
    hasMoreNext: () => history.hasMoreNext.get(),
    // After an error, wait for the user to retry.
    loadEarlier: () => history.error.get() || RoomHistoryManager.getMore(rid),
    loadLater: () => history.error.get() || RoomHistoryManager.getMoreNext(rid),
  })

  // A page may add too few rows to fill the view, or none at all.
  autorun(() => {
    if (!history.isLoading.get()) afterFlush(list.settle)
  })

  autorun(() => {
    const wanted = history.wanted.get()
    if (!wanted) return
    history.wanted.set(undefined)
    afterFlush(() => list.show(wanted._id))
  })

  autorun(() => {
    if (!isHidden()) return afterFlush(list.settle)
    // Delayed, so that switching quickly between rooms stays fast.
    const leaving = setTimeout(list.rest, 1000)
    onCleanup(() => clearTimeout(leaving))
  })

  return {
    ...list,
    /** All loaded messages that are not filtered out, whether drawn or not. */
    messages,
    /** Goes to the room's newest message, loading it if needed. */
    sendToBottom() {
      if (nonreactive(() => history.hasMoreNext.get())) history.recent()
      list.sendToBottom()
    },
  }
}
