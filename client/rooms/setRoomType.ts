import { ChatRoom } from '../foundation/data/collections'
import type { RoomRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { realtime } from '../platform/realtime'
import { toast } from '../shell/overlays/toasts'

/** Makes a channel of a private group, or the other way round. A channel is not encrypted: who joins has no key. */
export const setRoomType = async (room: RoomRecord, type: string) => {
  await realtime.call('saveRoomSettings', room._id, 'roomType', type)
  toast.success(t('Room_type_changed_successfully'))
  const { encrypted } = ChatRoom.findOne(room._id, { reactive: false }) ?? room
  if (type !== 'c' || !encrypted) return
  await realtime.call('saveRoomSettings', room._id, 'encrypted', false)
  toast.success(t('Encrypted_setting_changed_successfully'))
}
