import { isSubscribed } from '../foundation/chat/roomTypes'
import { autorun, nonreactive } from '../platform/reactivity'

/** Runs `work` when the user leaves the room or is removed from it. Ends with the screen that calls it. */
export const whenMembershipEnds = (rid: string, work: () => void) => {
  let wasMember = false
  autorun(() => {
    const isMember = isSubscribed(rid)
    if (wasMember && !isMember) nonreactive(work)
    wasMember = isMember
  })
}
