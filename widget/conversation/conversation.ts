import { type Check, title } from '../../client/platform/checks'
import { Pauses } from '../../client/platform/pauses'
import { hostCallback } from '../host/bridge'
import { serverUrl } from '../server/address'
import { api } from '../server/api'
import { checkDeleted, checkMessage, checkRoomEvent } from '../server/checks'
import { liveSocket, onConnected } from '../server/connection'
import { modal } from '../state/dialogs'
import { route } from '../state/router'
import { onChange, setState, state } from '../state/store'
import { isNextVisitor } from '../state/visitor'
import { endChat, showEnd } from './endChat'
import { clearMessages, loadRoomMessages, removeMessage } from './history'
import { parentMessages, shownRoom } from './messages'
import { receiveMessage, receiveRoomEvent, receiveTyping } from './roomEvents'
import { countUnread } from './unread'

/** The server reads them to let the visitor see the files of their room. */
const setCookies = (rid: string, token: string) => {
  // Another host would never get them, and they would replace those of this one's visitor.
  if (new URL(serverUrl, location.href).hostname !== location.hostname) return
  // In a foreign frame, browsers accept no other kind of cookie. They do under https, and on this machine.
  const isSecure = location.protocol === 'https:' || isSecureContext
  const attributes = isSecure ? 'path=/; SameSite=None; Secure; Partitioned' : 'path=/'
  for (const [name, value] of Object.entries({ pn_rid: rid, pn_token: token, pn_room_type: 'l' })) {
    // biome-ignore lint/suspicious/noDocumentCookie: not all of our browsers have the Cookie Store API
    document.cookie = `${name}=${encodeURIComponent(value)}; ${attributes}`
  }
}

const pauses = new Pauses()

/** Subscribes to the room, and then loads its history: in this order no message falls between the two. */
const initRoom = async () => {
  const { room, token } = state
  const socket = liveSocket()
  socket?.unsubscribeAll()
  const rid = shownRoom()
  if (!rid) return
  setCookies(rid, token)
  if (!room) return loadRoomMessages(rid).catch(console.warn)
  if (state.queueInfo) hostCallback('queue-position-change', state.queueInfo)
  const listen = <T>(
    stream: string,
    event: string,
    check: Check<T>,
    receive: (value: T, detail?: boolean) => unknown,
  ) =>
    socket
      ?.subscribe(stream, event, token, (value: unknown, detail?: boolean) => {
        const checked = check(value)
        if (checked !== undefined) receive(checked, detail)
      })
      .catch((refusal) => {
        console.warn(refusal)
        // A server may limit its clients.
        if (liveSocket() === socket) pauses.later(() => liveSocket() && initRoom().catch(console.warn))
      })
  await Promise.all([
    listen('stream-notify-room', `${rid}/typing`, title, receiveTyping),
    listen('stream-notify-room', `${rid}/deleteMessage`, checkDeleted, removeMessage),
    listen('stream-room-messages', rid, checkMessage, receiveMessage),
    listen('stream-livechat-room', rid, checkRoomEvent, receiveRoomEvent),
  ])
  if (state.room?._id !== rid) return
  await loadRoomMessages(rid)
  // What became of the queue and the agent before the subscriptions stood was not heard.
  const held = state.agent
  const { agent, queueInfo } = await api.config()
  // An event that has come since is newer.
  if (state.agent !== held || state.room?._id !== rid) return
  const { status } = agent ?? {}
  if (agent && (!held || agent._id !== held._id)) receiveRoomEvent({ type: 'agentData', data: agent })
  else if (status && status !== held?.status) receiveRoomEvent({ type: 'agentStatus', status })
  else if (!agent && queueInfo && !state.queueInfo) receiveRoomEvent({ type: 'queueData', data: queueInfo })
}

/** Keeps the messages, the agent and the queue in step with whatever room the state holds. */
export const followConversation = () => {
  /** The room that this page had when it was last connected. */
  let followed: string | undefined

  onConnected(async () => {
    // The agent has closed the chat while the connection was down.
    if (followed && !state.room) endChat(followed)
    followed = state.room?._id
    // Whoever stopped typing meanwhile will not say so again.
    setState({ typing: [] })
    await initRoom()
  })

  onChange((previous, adopted) => {
    if (state.unread && state.lastReadMessageId !== previous.lastReadMessageId) countUnread()
    const isNext = isNextVisitor(previous)
    if (isNext) {
      // It was not the next visitor's to answer.
      modal()?.close(false)
      route('/')
    }
    if (state.room?._id === previous.room?._id && !isNext) return

    const socket = liveSocket()
    if (socket || state.room || isNext) followed = state.room?._id
    parentMessages.clear()
    setState({ typing: [] })
    if (state.room || isNext) {
      // A greeting, which is in no room, stays above the chat that it has led to.
      if (isNext || state.messages.some(({ rid }) => rid)) clearMessages()
    } else if (previous.room) {
      // Another tab has had the answer to its question about a transcript.
      if (adopted) modal()?.close(false)
      showEnd()
    }
    // Without a connection, the next one binds the room. After a failure, the same.
    if (socket) initRoom().catch(() => socket.close())
  })
}
