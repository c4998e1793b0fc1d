import { ChatRoom } from '../../foundation/data/collections'
import { ReactiveDict } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'

/** For how many more ms a room's conference counts as running, by the server's clock. Not positive if none runs. */
export const timeLeft = (rid = '') =>
  Number(ChatRoom.findOne(rid, { fields: { jitsiTimeout: 1 } })?.jitsiTimeout ?? 0) - realtime.serverTime()

/** By room id, whether the user takes part in its conference. */
export const takingPart = new ReactiveDict<Record<string, boolean>>()
