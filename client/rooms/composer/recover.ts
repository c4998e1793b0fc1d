import { ChatMessage } from '../../foundation/data/collections'
import { receiveMessages } from '../history/upsertMessage'
import { type ChatMessages, editableText } from './ChatMessages'
import { fetchMessage } from './delivery'
import type { Pending } from './outbox'

/** Gives a text back to the box if the page that sent it has gone and the server does not have it. */
export const recover = async (composer: ChatMessages, pending: Pending) => {
  const { _id, text, isEdit } = pending.entry
  await pending.claim()
  const found = pending.isCurrent() && (await fetchMessage(_id))
  const [message] = await receiveMessages(found ? [found] : [])
  const hasArrived = message && (!isEdit || editableText(message) === text.trim())
  if (hasArrived || !pending.isCurrent()) return pending.release()
  // To be edited it must be here, also if it is older than the room's first page.
  if (message && !ChatMessage.findOne(_id)) ChatMessage.insert({ ...message, _hidden: true })
  await composer.giveBack({ text, caret: 0, reply: [], mentionUser: false, editing: isEdit ? _id : undefined }, pending)
}
