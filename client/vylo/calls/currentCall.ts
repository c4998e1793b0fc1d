import { isSubscribed } from '../../foundation/chat/roomTypes'
import { ChatRoom } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { handleError } from '../../shell/errors'
import type { CallRecord } from '../records'

/** The room whose call window is open in this client. */
export const currentCallRoomId = new ReactiveVar<string | null>(null)

/** A room's running or last call. Reactive. */
export const callOf = (rid: string) => ChatRoom.findOne(rid, { fields: { cvpCall: 1 } })?.cvpCall

export const includesMe = (users: CallRecord['activeUsers']) =>
  users?.some(({ _id }) => _id === accounts.userId()) ?? false

/**
 * Nothing waits for the answer, so a slow one doesn't hold up the next call. A refusal is expected after a logout, and
 * from a room that the user is no longer in.
 */
export const leaveCall = (rid: string, callId: string) => {
  realtime
    .apply('hangupCall', [{ rid, callId }], { repeatable: true })
    .catch((error) => accounts.userId() && isSubscribed(rid) && handleError(error))
}
