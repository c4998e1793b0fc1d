/*
 * Works out from the subscription, the room and the rules of its type whether the user is a
 * member, must join, is blocked or may write.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription, ownUser } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'

const subscriptionOf = (rid: string) =>
  ChatSubscription.findOne({ rid }, { fields: { t: 1, blocked: 1, blocker: 1, archived: 1 } })

/** What the user may do in a room. Reactive. */
export const accessTo = (rid: string) => {
  const subscription = subscriptionOf(rid)
  const isDirect = subscription?.t === 'd'
  // A function, so that the room is looked up only for a logged-in user without a subscription.
  const needsCode = () => ChatRoom.findOne(rid, { fields: { joinCodeRequired: 1 } })?.joinCodeRequired === true
  return {
    isMember: subscription !== undefined,
    mustJoinFirst: !accounts.userId() || (!subscription && needsCode()),
    isBlocked: isDirect && Boolean(subscription.blocked || subscription.blocker),
    isReadOnly:
      roomTypes.readOnly(rid, ownUser()) || roomTypes.archived(rid) || (isDirect && subscription.archived === true),
    canSend: roomTypes.verifyCanSendMessage(rid),
  }
}
