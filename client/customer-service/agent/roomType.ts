import { type RoomData, RoomSettingsEnum, type RoomTypeConfig, UiTextContext } from '../../foundation/chat/roomTypes'
import { ChatMessage, ChatRoom } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { getAvatarURL } from '../../foundation/users/avatars'
import { hasPermission } from '../../foundation/users/permissions'
import { afterFlush } from '../../platform/reactivity'
import { composerFor } from '../../rooms/composer/composers'
import type { LivechatRoom } from '../records'
import { LivechatInquiry } from './inquiries'

/** As much of a room as decides who may write in it, and the visitor. Reactive. */
export const roomState = (rid: string): LivechatRoom | undefined =>
  ChatRoom.findOne(rid, { fields: { open: 1, servedBy: 1, v: 1 } })

/** What the agent has written in a chat, but not sent. A chat that ends meanwhile stays open with it. */
export const unsentText = (rid: string) => composerFor(rid).unsent()

const roomName = ({ name, fname, label }: RoomData & { label?: string }) => name || fname || label

export const LivechatRoomType = {
  identifier: 'l',
  order: 5,
  icon: 'livechat',
  label: 'Livechat',
  route: { name: 'live', path: '/live/:id', link: ({ rid, _id }) => ({ id: rid ?? _id }) },
  customTemplate: 'livechat',
  notSubscribedTpl: 'livechatNotSubscribed',
  readOnlyTpl: 'livechatReadOnly',

  findRoom: (rid) => ChatRoom.findOne(rid),
  roomName,
  condition: () => settings.get('Livechat_enabled') === true && hasPermission('view-l-room'),
  membershipEnded(rid, isDeleted) {
    const room = ChatRoom.findOne(rid)
    if (!isDeleted && unsentText(rid) !== '') {
      // The room's record goes with the membership, and the server may refuse to send it again.
      afterFlush(() => ChatRoom.upsert(rid, { ...room, servedBy: undefined }))
      return true
    }
    // Its messages go with the room.
    const transfer = ChatMessage.findOne({ rid, t: 'livechat_transfer_history' }, { sort: { ts: -1 } })
    if (room) import('./explainEnd').then(({ explainEnd }) => explainEnd(room, transfer, isDeleted)).catch(console.warn)
    return false
  },
  canSendMessage: (rid) => roomState(rid)?.open === true,
  allowRoomSettingChange: (_room, setting) => setting !== RoomSettingsEnum.JOIN_CODE,
  getAvatarPath: (room) => getAvatarURL({ username: `@${roomName(room)}` }),

  getUserStatus(rid) {
    const status = (roomState(rid) ?? LivechatInquiry.findOne({ rid }))?.v?.status
    return (['online', 'away', 'busy', 'offline'] as const).find((known) => known === status)
  },

  getUiText: (context) =>
    context === UiTextContext.HIDE_WARNING || context === UiTextContext.LEAVE_WARNING ? 'Hide_Livechat_Warning' : '',

  readOnly(rid, user) {
    const room = roomState(rid)
    if (!room?.open || LivechatInquiry.findOne({ rid })?.status === 'queued') return true
    return !(user && room.servedBy?._id === user._id) && !hasPermission('view-livechat-rooms')
  },
} satisfies RoomTypeConfig
