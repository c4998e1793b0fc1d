import { createRoot } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { getURL } from '../../foundation/network/addresses'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { until } from '../../platform/reactivity'
import { isPassing, realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'
import { decryptedCopy } from '../history/decryptedCopy'
import { receiveMessages } from '../history/upsertMessage'
import { RoomManager } from '../RoomManager'
import { type ChatMessages, editableText, emptyDraft } from './ChatMessages'
import { fetchMessage } from './delivery'
import { isTooLong } from './messageProperties'
import { fromStored, type Pending } from './outbox'

/** Waits indefinitely for the room's key. */
const decryptOwn = (rid: string, msg: string) =>
  createRoot(async (dispose) => {
    const message: Partial<MessageRecord> = { rid, msg, t: 'e2e', u: { _id: accounts.userId()! } }
    const copy = decryptedCopy(() => message)
    await until(() => copy().e2e === 'done')
    const text = copy().msg
    dispose()
    return text
  })

export const isDeleted = (id: string) =>
  realtime.call('getSingleMessage', id).then(
    (message) => !message,
    (error) => !isPassing(error),
  )

/** A text that was too long may have been posted as a file, which has another id. */
const isPostedAsFile = async ({ rid, text = '', at }: Pending['entry']) => {
  if (!isTooLong(text)) return false
  // A minute early, in case the clocks differ.
  const posted = (await realtime.call('loadMissedMessages', rid, new Date(at - 60_000))) || []
  const own = posted.filter(({ u, file }) => u._id === accounts.userId() && file?.type === 'text/plain')
  const texts = own.map(async ({ attachments }) =>
    (await fetch(getURL(attachments?.[0]?.title_link ?? '', { cdn: false }))).text(),
  )
  return (await Promise.all(texts)).includes(text.trim())
}

/** Leads to a text that is back in a box out of sight. */
export const leadTo = ({ rid, tmid, input }: ChatMessages) => {
  const room = ChatSubscription.findOne({ rid }, { reactive: false })
  if (!room || (input && RoomManager.shownRoom() === rid)) return
  const address = roomTypes.getRouteLink(room.t, room, tmid ? { msg: tmid } : {})
  const name = escapeHTML(roomTypes.getRoomName(room.t, room) ?? '')
  const link = `<a href="${escapeHTML(address ?? '')}">${name}</a>`
  toast.warning(t(tmid ? 'Reply_waits_in_thread' : 'Message_waits_in_box', { room: link }))
}

/** Restores a text to the box if the page that sent it has closed and the server does not have it. */
export const recover = async (composer: ChatMessages, pending: Pending, options?: LockOptions) => {
  const { entry } = pending
  const { _id, rid, tmid, cipherText, isEdit } = entry
  // A begun edit opens by itself, so only a new page takes it, and at once: later it would get the user's next words.
  if (entry.isBegun && options?.ifAvailable) return
  // A thread's own box takes its texts back, unless the thread is gone.
  if (tmid && tmid !== composer.tmid && !(await isDeleted(tmid))) return
  if (!(await pending.claim(entry.isBegun ? { ifAvailable: true } : options))) return
  const found = pending.isCurrent() ? await fetchMessage(_id) : undefined
  if (found && (!isEdit || editableText(found) === (cipherText ?? entry.text?.trim()))) return pending.release()
  if (!found && (await isPostedAsFile(entry).catch(console.warn))) return pending.release()
  if (cipherText) entry.text = await decryptOwn(rid, cipherText)
  const [message] = await receiveMessages(found ? [found] : [])
  const { text } = entry
  const isSecret = pending.isSecret()
  if (text === undefined || !pending.isCurrent()) return pending.release()
  // Editing needs the message in the collection, even if it is older than the room's first page.
  if (message && !ChatMessage.findOne(_id)) ChatMessage.insert({ ...message, _hidden: true })
  // An encrypted text begins with the links to what it quotes.
  const answered = cipherText && !entry.mentionUser ? emptyDraft : fromStored(entry)
  const written = { ...emptyDraft, ...answered, text, isSecret, editing: isEdit ? _id : undefined }
  const holder = await composer.giveBack(written, pending)
  if (holder && !entry.isBegun) leadTo(holder)
}
