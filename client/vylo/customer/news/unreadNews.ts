/*
 * Counts, every ten minutes, the articles above the highest id reported through markSeen. The id
 * is a plain variable, so setting it starts no timer: that happens at the next move to a tab other
 * than news. Until an id is known, nothing is asked.
 */
import { onCleanup } from 'solid-js'
import { autorun, ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { latest } from '../../../platform/requests'
import { currentOrganization } from '../../currentRole'
import { primaryLanguage } from '../../language'
import type { Tab } from '../names'

const period = 600_000

const countNewer = async (id: number) => {
  const request = { lng: primaryLanguage(), id, communityId: currentOrganization()?.owner?.id }
  // A failed call gives no reply and so counts as 0.
  const reply = await realtime.apply('importCVPLastNews', [request], { repeatable: true }).catch(() => undefined)
  return reply?.data?.length ?? 0
}

/** Counts the articles newer than those that the feed has loaded. The period starts anew at a move to another tab. */
export const createUnreadNews = (currentTab: () => Tab) => {
  const count = new ReactiveVar(0)
  const request = latest(countNewer)
  let highestId = 0
  let timer: ReturnType<typeof setInterval> | undefined

  const check = async () => {
    if (highestId) count.set(await request.run(highestId))
  }

  autorun(() => {
    if (currentTab() === 'news' || !highestId) return
    clearInterval(timer)
    timer = setInterval(check, period)
  })
  onCleanup(() => clearInterval(timer))

  return {
    count: () => count.get(),

    markSeen(id: number) {
      highestId = id
      // A count still under way was asked for with an older id, and must not replace the zero set
      // next.
      request.drop()
      count.set(0)
    },
  }
}
