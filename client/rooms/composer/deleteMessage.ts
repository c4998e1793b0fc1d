import { MessageTypes } from '../../foundation/chat/messageTypes'
import { ChatRoom } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { canDeleteMessage } from '../../foundation/users/permissions'
import { call } from '../../shell/call'
import { confirm } from '../../shell/overlays/confirm'
import { toast } from '../../shell/overlays/toasts'
import { composerOf } from './composers'

const deleteMsg = async (message: MessageRecord) => {
  const composer = composerOf(message)
  if (composer?.editing.get() === message._id) composer.clearEditing()
  composer?.requestInputFocus()
  await call('deleteMessage', { _id: message._id })
  toast.success(t('Your_entry_has_been_deleted'), t('Deleted'))
}

const hasDiscussion = ({ drid }: MessageRecord) => ChatRoom.findOne(drid, { reactive: false })?.prid !== undefined

/** Asks for confirmation, then deletes the message. */
export const confirmDeleteMsg = async (message: MessageRecord) => {
  if (MessageTypes.isSystemMessage(message)) return
  if (!canDeleteMessage({ ...message, uid: message.u._id })) return toast.error(t('Message_deleting_blocked'))
  const warning = hasDiscussion(message)
    ? 'The_message_is_a_discussion_you_will_not_be_able_to_recover'
    : 'You_will_not_be_able_to_recover'
  if (await confirm({ text: t(warning), confirmButtonText: t('Yes_delete_it') }))
    await deleteMsg(message).catch(() => {})
}
