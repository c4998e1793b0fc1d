import { hostCallback, normalizeAgent } from '../host/bridge'
import { hasOpenPopout } from '../host/popout'
import type { Message, RoomEvent } from '../server/records'
import { setState, state } from '../state/store'
import { endChat } from './endChat'
import { addMessage, canRenderMessage, isOwn, normalizeMessage, parentMessages, withQuotedParent } from './messages'
import { processUnread } from './unread'

const playSound = () => {
  const { src, enabled } = state.sound
  // Browsers refuse to play before the visitor has touched the widget.
  if (src && enabled && !hasOpenPopout()) new Audio(src).play().catch(() => {})
}

/** What a visitor sees of a message. */
const contentOf = ({ t, msg, attachments }: Message) => JSON.stringify([t, msg, attachments])

export const receiveMessage = async (received: Message) => {
  if (received.replies) parentMessages.set(received._id, received)
  const message = received.tmid ? await withQuotedParent(received, received.tmid) : received
  if (!message?.rid || message.rid !== state.room?._id) return
  const held = state.messages.find(({ _id }) => _id === message._id)
  if (message.replies && !held) return
  // One that only got a star, a reaction or a reply keeps its row, and so its playing video.
  if (!held || contentOf(held) !== contentOf(message)) addMessage(normalizeMessage(message))
  if (message.t === 'livechat-close') return endChat(message.rid, isOwn(message))
  if (held || message.editedAt || !canRenderMessage(message)) return
  processUnread()
  if (!isOwn(message)) playSound()
}

/** Whoever doesn't repeat it has gone. */
const typingExpiry = 15_000
const expiries = new Map<string, ReturnType<typeof setTimeout>>()

export const receiveTyping = (username: string, isTyping?: boolean) => {
  if (username === state.user?.username || state.agent?.hiddenInfo) return
  clearTimeout(expiries.get(username))
  if (isTyping) expiries.set(username, setTimeout(receiveTyping, typingExpiry, username))
  const others = state.typing.filter((name) => name !== username)
  setState({ typing: isTyping ? [...others, username] : others })
}

export const receiveRoomEvent = (event: RoomEvent) => {
  if (event.type === 'agentData') {
    setState({ agent: event.data, queueInfo: undefined })
    hostCallback('assign-agent', normalizeAgent(event.data))
  } else if (event.type === 'agentStatus') {
    setState({ agent: state.agent && { ...state.agent, status: event.status } })
    hostCallback('agent-status-change', normalizeAgent(state.agent))
  } else if (event.type === 'queueData') {
    // An agent may return the chat to the queue.
    setState({ agent: undefined, queueInfo: event.data })
    hostCallback('queue-position-change', event.data)
  }
}
