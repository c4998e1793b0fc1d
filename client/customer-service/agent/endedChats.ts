/*
 * Watches the agent's subscriptions for the removal of the chat on the screen, then asks the
 * server for that room and shows a notice if another user closed it. The callbacks start the
 * request without waiting for it, and a failure ends up in the console.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import { checkRoom } from '../../foundation/data/checks'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import { RoomManager } from '../../rooms/RoomManager'
import { toast } from '../../shell/overlays/toasts'
import type { LivechatRoom } from '../records'

const explain = async (rid: string) => {
  // Taken before the request, as the answer may come when the router has already moved on.
  const stays = router.stays()
  const room = checkRoom(await realtime.call('getRoomByTypeAndName', 'l', rid)) as LivechatRoom | undefined
  // Compared with `false`, so that a room that wasn't returned doesn't count as closed.
  const isEndedByOther = room?.open === false && room.closedBy?._id !== accounts.userId()
  if (isEndedByOther && !stays())
    toast.info(t('This_conversation_is_already_closed'), escapeHTML(roomTypes.getRoomName('l', room) ?? ''))
}

/** Says why a chat has gone from the screen, if it was somebody else who has closed it. */
export const explainEndedChats = () => {
  // A removal can be reported through either callback, so both get the same check.
  for (const source of ['received', 'sync'] as const)
    callbacks.add(
      `cachedCollection-${source}-subscriptions`,
      ({ rid, t: type }, action) => {
        if (action === 'removed' && type === 'l' && RoomManager.shownRoom() === rid) explain(rid).catch(console.warn)
      },
      // Before the room is left.
      callbacks.priority.HIGH,
      'explain-ended-chat',
    )
}
