import { ChatSubscription } from '../foundation/data/collections'
import { nonreactive, ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'

/** The thread whose end the user has in view. What comes there is read at once, before the server knows. */
export const threadInView = new ReactiveVar<{ tmid: string } | undefined>(undefined)

const toldUnread = (rid: string) => ChatSubscription.findOne({ rid }, { fields: { tunread: 1 } })?.tunread ?? []

/** The ids of a room's threads with replies that the user has not read. Reactive. */
export const unreadThreads = (rid: string) => toldUnread(rid).filter((tmid) => tmid !== threadInView.get()?.tmid)

/** Only loading a whole thread tells the server that it was read: too much to do for each reply. */
export const leaveView = async (rid: string, view: { tmid: string }) => {
  const { tmid } = view
  if (nonreactive(() => toldUnread(rid)).includes(tmid)) {
    await realtime.call('getThreadMessages', { tmid }).catch(console.warn)
  }
  if (nonreactive(() => threadInView.get()) === view) threadInView.set(undefined)
}
