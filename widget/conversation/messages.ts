import { api } from '../server/api'
import type { Message } from '../server/records'
import { showFailure } from '../state/alerts'
import { setState, state } from '../state/store'

const hiddenTypes = [
  'livechat_video_call',
  'livechat_navigation_history',
  'livechat_transfer_history',
  'au',
  'command',
  'livechat-close',
]

export const canRenderMessage = ({ t = '' }: Message) => !hiddenTypes.includes(t)

export const renderableMessages = () => state.messages.filter(canRenderMessage)

export const queueMessageId = 'LIVECHAT_QUEUE_MESSAGE'

/** Those that can be read or unread. The queue's greeting can't: each tab makes its own. */
export const countedMessages = () => renderableMessages().filter(({ _id }) => _id !== queueMessageId)

export const isOwn = ({ u }: Message) => !!state.user && u?._id === state.user._id

/** Puts a message in place of its older copy, or else where its time belongs. */
export const insertOrReplace = (list: Message[], message: Message) => {
  if (list.some(({ _id }) => _id === message._id)) return list.map((old) => (old._id === message._id ? message : old))
  const later = list.findIndex(({ ts }) => ts > message.ts)
  return later < 0 ? [...list, message] : [...list.slice(0, later), message, ...list.slice(later)]
}

export const addMessage = (message: Message) => setState({ messages: insertOrReplace(state.messages, message) })

/** A message from the server as the widget keeps it: a hidden agent has no name. */
export const normalizeMessage = (message: Message): Message => ({
  ...message,
  u: state.config.settings.agentHiddenInfo && !isOwn(message) ? { _id: message.u?._id } : message.u,
})

/** The first messages of threads, as far as the list does not hold them. */
export const parentMessages = new Map<string, Message>()

/** A reply in a thread with the message that it answers as a quote. Returns nothing if that one can't be had. */
export const withQuotedParent = async (reply: Message, tmid: string) => {
  try {
    const parent =
      state.messages.find(({ _id }) => _id === tmid) ?? parentMessages.get(tmid) ?? (await api.message(tmid, reply.rid))
    parentMessages.set(tmid, parent)
    return { ...reply, attachments: [{ tmid, text: parent.msg, attachments: parent.attachments ?? [] }] }
  } catch (failure) {
    showFailure(failure)
  }
}
