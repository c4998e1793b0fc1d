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
export const explainEnd = async (rid: string, transfer?: MessageRecord, deleted?: LivechatRoom) => {
  // A chat that now belongs to another agent is refused.
  const found = deleted ?? (await realtime.call('getRoomByTypeAndName', 'l', rid).catch(() => undefined))
  const room: LivechatRoom | undefined = checkRoom(found)
  if (router.param('id') === rid) return
  const own = accounts.userId()
  const { transferredBy, transferredTo } = transfer?.transferData ?? {}
  if (room?.open === false) {
    const name = roomTypes.getRoomName('l', room) ?? ''
    if (room.closedBy?._id !== own) toast.info(t('This_conversation_is_already_closed'), escapeHTML(name))
  } else if (transferredBy && transferredBy._id !== own && transferredTo?._id !== own) {
    toast.info(MessageTypes.markupOf(transfer!)!)
  }
}
