import { ChatRoom } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { ReactiveVar } from '../../platform/reactivity'
import type { CallRecord } from '../records'

/** The room whose call window is open in this client. */
export const currentCallRoomId = new ReactiveVar<string | null>(null)

/** A room's running or last call. Reactive. */
export const callOf = (rid: string) => ChatRoom.findOne(rid, { fields: { cvpCall: 1 } })?.cvpCall

export const includesMe = (users: CallRecord['activeUsers']) =>
  users?.some(({ _id }) => _id === accounts.userId()) ?? false
