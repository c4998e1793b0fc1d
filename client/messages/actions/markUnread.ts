/*
 * Offers to mark a chat as unread by way of a chosen message, and leaves the room once the server
 * has agreed.
 */
import { isSubscribed } from '../../foundation/chat/roomTypes'
import type { MessageRecord } from '../../foundation/data/records'
import { withCipherText } from '../../rooms/confidential'
import { RoomManager } from '../../rooms/RoomManager'
import { call } from '../../shell/call'
import { MessageAction } from './MessageAction'

/** Leave the room, or it would be marked as read again immediately. */
const leaveRoom = ({ rid }: MessageRecord) => {
  if (isSubscribed(rid)) RoomManager.lose(rid)
}

export const registerMarkUnread = () =>
  MessageAction.addButton({
    id: 'mark-message-as-unread',
    icon: 'flag',
    label: 'Mark_unread',
    context: ['message', 'message-mobile'],
    order: 10,
    // Only for other people's messages, and only in a room with a subscription.
    condition: ({ msg, u, subscription }) => subscription && msg.u._id !== u?._id,
    action() {
      const { msg } = this
      // If the call fails, the room stays open.
      call('unreadMessages', withCipherText(msg)).then(
        () => leaveRoom(msg),
        () => {},
      )
    },
  })
