import { composerFor } from './composers'
import { Pending } from './outbox'

/** Gives back what an earlier page has sent in vain, also in rooms and threads that nobody opens now. */
export const recoverAll = async () => {
  for (const { entry } of Pending.of()) {
    const { isDeleted } = await import('./recover')
    const isLost = entry.tmid && (await isDeleted(entry.tmid))
    composerFor(entry.rid, isLost ? undefined : entry.tmid)
  }
}
