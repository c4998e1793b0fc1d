import { api } from '../server/api'
import type { Message } from '../server/records'
import { setState, state, whileLoading } from '../state/store'
import { countedMessages, insertOrReplace, normalizeMessage, parentMessages, shownRoom } from './messages'
import { clearUnread, countUnread, markAllRead, processUnread } from './unread'

const pageSize = 10

/**
 * Lays the newest messages of a room, oldest first, over those that are held. Held messages from before the page stay
 * only if it joins them: a list with a gap would look complete.
 */
export const mergeHistory = (held: Message[], page: Message[]) => {
  const oldest = page[0]
  const joins = !oldest || held.some(({ _id }) => _id === oldest._id)
  const kept = joins ? held : held.filter(({ ts, rid }) => !rid || ts >= oldest.ts)
  // A held message that has not been edited since stays the same record, and so keeps its row and its playing video.
  const isNews = (message: Message) => message.editedAt || !kept.some(({ _id }) => _id === message._id)
  return page.filter(isNews).reduce(insertOrReplace, kept)
}

export const clearMessages = () => {
  setState({ messages: [], noMoreMessages: false, endedRoom: undefined })
  clearUnread()
}

/** Takes a deleted message out of the list and out of the unread count. */
export const removeMessage = ({ _id }: Pick<Message, '_id'>) => {
  if (_id === state.lastReadMessageId) {
    const ids = countedMessages().map((message) => message._id)
    // Another tab may have read further than this one has loaded.
    if (ids.includes(_id)) setState({ lastReadMessageId: ids[ids.indexOf(_id) - 1] })
  }
  parentMessages.delete(_id)
  setState({ messages: state.messages.filter((message) => message._id !== _id) })
  if (state.unread) countUnread()
}

/** Returns how many messages came, or nothing if the room has changed meanwhile. */
const load = async (rid: string, limit?: number) => {
  const heldBefore = state.messages
  const { messages, count } = await whileLoading(() => api.loadMessages(rid, limit))
  if (shownRoom() !== rid) return
  const page = messages.map(normalizeMessage).reverse()
  // What the page ought to hold and doesn't was deleted while the connection was down.
  const expected = heldBefore.filter((message) => message.rid && message.ts > page[0]?.ts)
  for (const message of expected) if (!page.some(({ _id }) => _id === message._id)) removeMessage(message)
  setState({ messages: mergeHistory(state.messages, page) })
  return count
}

/** Loads until there are that many messages to show. Some are never shown, such as one for each page visited. */
const loadUntil = async (rid: string, wanted: number) => {
  while (!state.noMoreMessages && countedMessages().length < wanted) {
    const limit = state.messages.length + pageSize
    const count = await load(rid, limit)
    if (count === undefined) return
    setState({ noMoreMessages: count < limit })
  }
}

export const loadRoomMessages = async (rid: string) => {
  const newestBefore = countedMessages().at(-1)
  const count = await load(rid)
  if (count === undefined) return
  setState({ noMoreMessages: false })
  // A list that is too short to scroll could never ask for more.
  if (count >= pageSize) await loadUntil(rid, pageSize)
  if (!newestBefore && !state.lastReadMessageId) markAllRead()
  // What was said since the last page, or while the connection was down, is as new as what comes live.
  else if (countedMessages().at(-1)?._id !== newestBefore?._id) processUnread()
}

let loadingMore: Promise<void> | undefined

export const loadMoreRoomMessages = async () => {
  const rid = shownRoom()
  if (!rid) return
  loadingMore ??= loadUntil(rid, countedMessages().length + 1).finally(() => (loadingMore = undefined))
  await loadingMore
}
