import { ChatSubscription } from '../foundation/data/collections'

/** The ids of a room's threads with replies that the user has not read. Only the server changes them. Reactive. */
export const unreadThreads = (rid: string) =>
  ChatSubscription.findOne({ rid }, { fields: { tunread: 1 } })?.tunread ?? []
