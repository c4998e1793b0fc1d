/*
 * Chooses the notice for an agent whose chat has gone. It works from the room and the last
 * transfer message as they were known before the removal, because both are gone from the client's
 * data by then. The server's present answer is weighed against them: first a closed room, then a
 * transfer, then plain loss of the chat.
 */
import { MessageTypes } from '../../foundation/chat/messageTypes'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { checkRoom } from '../../foundation/data/checks'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import { toast } from '../../shell/overlays/toasts'
import type { LivechatRoom } from '../records'

/** Says why a chat has left the screen, if somebody else has closed, forwarded or deleted it. */
export const explainEnd = async (known: LivechatRoom, transfer: MessageRecord | undefined, isDeleted: boolean) => {
  const rid = known._id
  // A chat that now belongs to another agent is refused.
  const found = isDeleted
    ? { ...known, open: false }
    : await realtime.call('getRoomByTypeAndName', 'l', rid).catch(() => undefined)
  const room: LivechatRoom | undefined = checkRoom(found)
  // Checked after the request: if the chat is on the screen by now, there is nothing to explain.
  if (router.param('id') === rid) return
  const own = accounts.userId()
  const { transferredBy, transferredTo } = transfer?.transferData ?? {}
  const name = escapeHTML(roomTypes.getRoomName('l', known) ?? '')
  if (room?.open === false) {
    // What agents did themselves needs no notice.
    if (room.closedBy?._id !== own) toast.info(t('This_conversation_is_already_closed'), name)
  } else if (transferredBy) {
    // Silent for the one who forwarded the chat and for the one who received it. A third agent is
    // told, in the words of the transfer message.
    if (transferredBy._id !== own && transferredTo?._id !== own) toast.info(MessageTypes.markupOf(transfer!)!)
  } else if (!room && known.open) toast.info(t('No_longer_in_room', name))
}
