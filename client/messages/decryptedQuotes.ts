import { ChatMessage } from '../foundation/data/collections'
import type { AttachmentRecord, MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { absoluteURL } from '../platform/host'
import { quoteLink } from '../rooms/permaLink'

/**
 * The server attaches quotes only to texts that it can read, so those of an encrypted message are looked up here. They
 * stay off the record, which may be sent back, and a missing one is only linked: fetching it would tell the server.
 */
export const decryptedQuotes = ({ cipherText, msg }: MessageRecord): AttachmentRecord[] => {
  if (!cipherText) return []
  const links = new Map([...msg.matchAll(quoteLink)].map(([, link, id]) => [id, link]))
  return [...links].flatMap(([id, link]) => {
    // The sender chose the address. A genuine quote must not vouch for another site.
    const message_link = link.startsWith(absoluteURL('.')) ? link : undefined
    const quoted = ChatMessage.findOne(id)
    if (!quoted || quoted.e2e === 'pending') return message_link ? { text: `[${t('Quote')}](${message_link})` } : []
    const { msg: text, u, ts, attachments } = quoted
    return { text, author_name: u.username, author_icon: `/avatar/${u.username}`, message_link, ts, attachments }
  })
}
