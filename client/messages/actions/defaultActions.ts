import { ChatMessage } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { canDeleteMessage } from '../../foundation/users/canDeleteMessage'
import { canEditMessage } from '../../foundation/users/permissions'
import { editableText } from '../../rooms/composer/ChatMessages'
import { composerOf } from '../../rooms/composer/composers'
import type { MessageData } from '../../rooms/list/Messages'
import { getPermaLink, quoteLink } from '../../rooms/permaLink'
import { copyText } from '../../shell/clipboard'
import { handleError } from '../../shell/errors'
import { opening } from '../../shell/overlays/keptKeys'
import { toast } from '../../shell/overlays/toasts'
import type { RoomView } from '../roomView'
import { MessageAction, type MessageActionButton } from './MessageAction'
import { replyDirectly } from './replyDirectly'

const copy = async (text: Promise<string> | string) => {
  try {
    await copyText(await text)
    toast.success(t('Copied'))
  } catch (error) {
    handleError(error)
  }
}

const roomBox = ({ rid }: MessageRecord) => composerOf({ rid })

/** In a thread's panel the parent message uses the panel's box too: on a phone the room's box is covered. */
const boxOf = ({ msg, thread }: MessageData) => composerOf({ rid: msg.rid, tmid: thread?._id ?? msg.tmid })

/** Quotes in the room's box, also from a thread. */
const quote = (message: MessageRecord, _: MessageData, view?: RoomView) => {
  const composer = roomBox(message)
  if (!composer) return
  view?.members.tabBar.closeIfCovering()
  const quoted = composer.reply.get()
  composer.answer(quoted.some(({ _id }) => _id === message._id) ? quoted : [...quoted, message])
  composer.input?.focus()
}

const edit = (message: MessageRecord, data: MessageData, view?: RoomView) => {
  const composer = boxOf(data)
  if (!composer) return
  if (!composer.tmid) view?.members.tabBar.closeIfCovering()
  // A panel's list may show a message that the room has not loaded.
  if (!composer.find(message._id)) ChatMessage.insert({ ...message, _hidden: true })
  composer.edit(message._id)
  composer.input?.focus()
}

// These dialogs load when they are asked for.
const report = (message: MessageRecord) =>
  opening(import('./reportMessage')).then(({ reportMessage }) => reportMessage(message), handleError)
const remove = (message: MessageRecord) =>
  opening(import('../../rooms/composer/deleteMessage')).then(
    ({ confirmDeleteMsg }) => confirmDeleteMsg(message),
    handleError,
  )

interface Action extends Omit<MessageActionButton, 'action'> {
  run(message: MessageRecord, data: MessageData, view?: RoomView): unknown
}

/** A customer's chat has only the agent and a visitor, who has no account to write to. */
const isAmongMany = ({ room }: MessageData) => room?.t !== 'd' && room?.t !== 'l'
/** A read-only room has no message box. */
const hasBox = (data: MessageData) => boxOf(data) !== undefined
const mayEdit = (data: MessageData) =>
  hasBox(data) && data.msg.e2e !== 'pending' && canEditMessage({ ...data.msg, uid: data.msg.u._id })
const mayDelete = ({ msg }: MessageData) => canDeleteMessage({ ...msg, uid: msg.u._id })
export const copyLink = ({ _id }: MessageRecord) => copy(getPermaLink(_id))

/** What is read in a message, without the links to what it quotes. */
const textOf = (message: MessageRecord) =>
  message.e2e === 'pending' ? '' : editableText(message).replace(quoteLink, '').trim()
const copyMessage = (message: MessageRecord) => copy(textOf(message))

const actions: Action[] = [
  {
    id: 'reply-directly',
    icon: 'reply-directly',
    label: 'Reply_in_direct_message',
    order: 2,
    condition: isAmongMany,
    run: replyDirectly,
  },
  { id: 'quote-message', icon: 'quote', label: 'Quote', order: 3, condition: ({ msg }) => roomBox(msg), run: quote },
  { id: 'permalink', icon: 'permalink', label: 'Get_link', order: 4, run: copyLink },
  { id: 'copy', icon: 'copy', label: 'Copy', order: 5, condition: ({ msg }) => textOf(msg), run: copyMessage },
  { id: 'edit-message', icon: 'edit', label: 'Edit', order: 6, condition: mayEdit, run: edit },
  { id: 'report-message', icon: 'report', label: 'Report', order: 17, color: 'alert', run: report },
  {
    id: 'delete-message',
    icon: 'trash',
    label: 'Delete',
    order: 18,
    color: 'alert',
    condition: mayDelete,
    run: remove,
  },
]

/** Registers the built-in message actions. */
export const registerMessageActions = () => {
  for (const { run, condition, ...button } of actions) {
    MessageAction.addButton({
      ...button,
      context: ['message', 'message-mobile', 'threads'],
      condition: (message) => message.subscription && (!condition || condition(message)),
      action(_, view) {
        run(this.msg, this, view)
      },
    })
  }
}
