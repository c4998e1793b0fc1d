import { createMemo, onCleanup } from 'solid-js'
import { ChatMessage } from '../../foundation/data/collections'
import { afterFlush, autorun, nonreactive } from '../../platform/reactivity'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { fetchShownMessages } from '../history/shownMessages'
import { RoomManager } from '../RoomManager'
import { createMessageList } from './messageList'

/** The list of a room, which pages through the room's history. Replies that it leaves out are shown by `showThread`. */
export const createRoomList = (rid: string, showThread: (mid: string, jump: string) => void) => {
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
    afterFlush(() => {
      const { _id, orNext } = wanted
      const { tmid, ts } = ChatMessage.findOne(_id, { reactive: false }) ?? {}
      const shown = messages().find((message) => message._id === _id || (orNext && ts && message.ts > ts))
      if (shown) list.show(shown._id)
      else if (tmid && !orNext) showThread(tmid, _id)
    })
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
