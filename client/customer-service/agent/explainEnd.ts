import { roomTypes } from '../../foundation/chat/roomTypes'
import { checkRoom } from '../../foundation/data/checks'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import { toast } from '../../shell/overlays/toasts'
import type { LivechatRoom } from '../records'

/** Says why a chat has left the screen, if somebody else has closed it. */
export const explainEnd = async (rid: string) => {
  const room: LivechatRoom | undefined = checkRoom(await realtime.call('getRoomByTypeAndName', 'l', rid))
  if (!room || room.open || room.closedBy?._id === accounts.userId() || router.param('id') === rid) return
  toast.info(t('This_conversation_is_already_closed'), escapeHTML(roomTypes.getRoomName('l', room) ?? ''))
}
