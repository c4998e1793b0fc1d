import { onCleanup } from 'solid-js'
import { ChatMessage } from '../../foundation/data/collections'
import { session } from '../../platform/reactivity'
import { shownMessages } from '../history/shownMessages'

/** The room's messages between two ids, given in either order. */
const between = (rid: string, ...ids: string[]) => {
  const times = ids.map((id) => ChatMessage.findOne(id)?.ts.getTime())
  if (!times.every((time) => time !== undefined)) return []
  const ts = { $gte: new Date(Math.min(...times)), $lte: new Date(Math.max(...times)) }
  const messages = ChatMessage.find({ ...shownMessages(rid), ts }, { sort: { ts: 1 } }).fetch()
  return messages.map(({ _id }) => _id)
}

/**
 * Lets the user select messages of a room, for as long as the screen that calls this is drawn. A click or the space bar
 * toggles one message; with Shift, all from the one that was toggled last.
 */
export const createMessageSelection = (rid: string) => {
  const key = `selectedMessages_${rid}` as const
  /** What was selected before the range, which the next Shift-click replaces. */
  let settled: string[] = []
  let pointer: string | undefined

  const getSelectedMessages = () => session.get(key) ?? []

  const selectMessages = (id: string, extend: boolean) => {
    if (!extend || pointer === undefined) {
      settled = getSelectedMessages()
      pointer = id
    }
    const range = pointer === id ? [id] : between(rid, pointer, id)
    const adds = range.some((one) => !settled.includes(one))
    session.set(key, adds ? [...new Set([...settled, ...range])] : settled.filter((one) => !range.includes(one)))
  }

  const replaceSelection = (ids: string[]) => {
    pointer = undefined
    session.set(key, ids)
  }
  const resetSelection = () => replaceSelection([])
  const deselect = (ids: string[]) => replaceSelection(getSelectedMessages().filter((id) => !ids.includes(id)))

  const choose = (event: MouseEvent | KeyboardEvent) => {
    const target = event.target as Element
    const row = target.closest<HTMLElement>(`#chat-window-${CSS.escape(rid)} .messages-box .message`)
    if (!row || target.closest('.message-actions')) return
    if (event instanceof KeyboardEvent && (event.key !== ' ' || target !== row)) return
    // A link or a name in the message would lead away from the panel that is selecting.
    event.preventDefault()
    // Its form keeps the focus, and no text is selected.
    if (event.type === 'mousedown') return
    event.stopPropagation()
    selectMessages(row.dataset.id!, event.shiftKey)
  }

  const listening = new AbortController()
  // On the window, which hears a click before those who open pictures or links with it.
  for (const type of ['mousedown', 'click', 'keydown'] as const) {
    addEventListener(type, choose, { capture: true, signal: listening.signal })
  }
  resetSelection()
  onCleanup(() => {
    listening.abort()
    session.delete(key)
  })

  return { getSelectedMessages, deselect, resetSelection }
}
