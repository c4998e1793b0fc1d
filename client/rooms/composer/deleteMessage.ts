/*
 * Deletes a message once the user has confirmed it. A system message ends the process silently and
 * a missing permission ends it with a toast, both before the question is put. After a yes, the
 * composer is prepared, the server is called and the success toast is shown.
 */
import { MessageTypes } from '../../foundation/chat/messageTypes'
import { ChatRoom } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { canDeleteMessage } from '../../foundation/users/canDeleteMessage'
import { call } from '../../shell/call'
import { confirm } from '../../shell/overlays/confirm'
import { toast } from '../../shell/overlays/toasts'
import { quoteLink } from '../permaLink'
import { composerOf } from './composers'

const deleteMsg = async (message: MessageRecord) => {
  const composer = composerOf(message)
  // An edit of this very message is dropped first, as its target is about to go; an edit of
  // another message stays open.
  if (composer?.editing.get() === message._id) composer.clearEditing()
  composer?.requestInputFocus()
  await call('deleteMessage', { _id: message._id })
  toast.success(t('Your_entry_has_been_deleted'), t('Deleted'))
}

const hasDiscussion = ({ drid }: MessageRecord) => ChatRoom.findOne(drid, { reactive: false })?.prid !== undefined

/** What goes: a click may have met the wrong one, and the question covers it. */
const excerptOf = ({ e2e, msg, attachments }: MessageRecord) =>
  e2e === 'pending' ? '' : (msg.replace(quoteLink, '').trim() || attachments?.[0]?.title || '').slice(0, 140)

/** Asks for confirmation, then deletes the message. */
export const confirmDeleteMsg = async (message: MessageRecord) => {
  if (MessageTypes.isSystemMessage(message)) return
  if (!canDeleteMessage({ ...message, uid: message.u._id })) return toast.error(t('Message_deleting_blocked'))
  const warning = hasDiscussion(message)
    ? 'The_message_is_a_discussion_you_will_not_be_able_to_recover'
    : 'You_will_not_be_able_to_recover'
  const text = `${excerptOf(message)}\n${t(warning)}`.trim()
  // A failed call rejects before the success toast is reached, and the rejection ends here, so
  // callers cannot tell failure from cancelling.
  if (await confirm({ text, confirmButtonText: t('Yes_delete_it') })) await deleteMsg(message).catch(() => {})
}
