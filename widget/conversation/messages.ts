import { type LiveText, t } from '../languages/translate'
import { api } from '../server/api'
import type { Attachment, Message } from '../server/records'
import { showFailure } from '../state/alerts'
import { setState, state } from '../state/store'

/** What a system message of each type says. Any other type is no news for a visitor. */
export const systemTexts = new Map<string, LiveText>([
  ['r', () => t('Room name changed')],
  ['ru', () => t('User removed by')],
  ['uj', () => t('User joined')],
  ['ul', () => t('User left')],
  ['wm', () => t('Welcome')],
])

const isShown = (attachment: Attachment) =>
  (['audio_url', 'video_url', 'image_url', 'title_link', 'message_link', 'tmid', 'description'] as const).some(
    (field) => attachment[field],
  )

/** Whether it has anything to show. */
export const canRenderMessage = ({ t: type, msg, attachments }: Message) =>
  Boolean((type ? systemTexts.has(type) : msg?.trim()) || attachments?.some(isShown))

/** The id of the room whose messages are shown. The end of a chat can be read until the visitor goes on. */
export const shownRoom = () => state.room?._id ?? state.endedRoom

export const renderableMessages = () => state.messages.filter(canRenderMessage)

export const queueMessageId = 'LIVECHAT_QUEUE_MESSAGE'

/** Those that can be read or unread. The queue's greeting can't: each tab makes its own. */
export const countedMessages = () => renderableMessages().filter(({ _id }) => _id !== queueMessageId)

export const isOwn = ({ u }: Message) => !!state.user && u?._id === state.user._id

/**
 * Puts a message in place of its older copy, or else where its time belongs. What the widget itself has said, which is
 * in no room, moves for none: its time is the visitor's clock's, which may be wrong.
 */
export const insertOrReplace = (list: Message[], message: Message) => {
  if (list.some(({ _id }) => _id === message._id)) return list.map((old) => (old._id === message._id ? message : old))
  const later = list.findIndex(({ rid, ts }) => rid && ts > message.ts)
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
    const quote = { tmid, text: parent.msg, attachments: parent.attachments }
    return { ...reply, attachments: [quote, ...(reply.attachments ?? [])] }
  } catch (failure) {
    showFailure(failure)
  }
}
