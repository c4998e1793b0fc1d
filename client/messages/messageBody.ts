import { MessageTypes } from '../foundation/chat/messageTypes'
import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { cleaned, type OwnMarkup, parsed } from '../platform/markup'
import { mapValues } from '../platform/store/values'
import { asTyped, renderMarkup, renderMessageBody } from './text/renderChain'

const writesMarkup = ({ u }: MessageRecord) => {
  const chatops = settings.get('Chatops_Username')
  return Boolean(chatops) && u?.username === chatops
}

/** Returns a message's rendered text, or the text that its type defines. Reactive. */
export const messageBody = (message: MessageRecord): string | OwnMarkup => {
  if (message.e2e === 'pending') return '******'
  // Only the two devices that have agreed on a key can read it. An empty row would look like a fault.
  if (message.t === 'otr' && !message.msg) return t('Encrypted_message')
  const markup = MessageTypes.markupOf(message)
  if (markup !== undefined) return markup
  if (writesMarkup(message)) return renderMarkup(message.msg, ['mentions-message'], message)
  return renderMessageBody(message)
}

const onOneLine = (text: unknown) => String(text ?? '').replace(/\s+/g, ' ')

/** A one-line version of the body. Falls back to the attachment's description or title, as it was typed. */
export const messagePreview = (message: MessageRecord) => {
  const isFile = !message.msg && !MessageTypes.getType(message)
  const described = isFile && message.attachments?.find(({ title, description }) => title || description)
  if (described) return asTyped(onOneLine(described.description || described.title))
  const translations = mapValues(message.translations ?? {}, onOneLine)
  return messageBody({ ...message, msg: onOneLine(message.msg), translations })
}

/** What drawn markup reads as, without the marks that only a copy of it brings along. */
export const wordsOf = (markup: string | OwnMarkup) => {
  const body = parsed(cleaned(markup))
  for (const mark of body.querySelectorAll('.copyonly')) mark.remove()
  return body.textContent
}
