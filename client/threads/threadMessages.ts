import { createMemo } from 'solid-js'
import type { MessageRecord } from '../foundation/data/records'
import { messagePager } from '../messages/panel/messagePager'
import { realtime } from '../platform/realtime'
import { byTime } from '../rooms/history/byTime'

/** One thread, loaded whole and kept current. It doesn't depend on the stretch of history that the room shows. */
export const threadMessages = (rid: string, tmid: string, mainMessage: () => MessageRecord | undefined) => {
  const pager = messagePager({
    rid,
    selector: () => ({ $or: [{ _id: tmid }, { tmid }] }),
    includeLoaded: true,
    pageSize: Number.POSITIVE_INFINITY,
    async load() {
      const answers = await Promise.all([
        realtime.call('getMessages', [tmid]).catch((error) => {
          const known = pager.rows.findOne(tmid) ?? mainMessage()
          if (!known) throw error
          return [known]
        }),
        realtime.call('getThreadMessages', { tmid }),
      ])
      return { messages: answers.flat() }
    },
  })
  const isLoaded = createMemo(pager.ended)
  const parent = createMemo(() => pager.rows.findOne(tmid))

  return {
    isLoaded,
    error: pager.error,
    retry: pager.reload,
    parent,
    /** The parent, then the replies from the oldest. Empty until they are loaded. */
    messages: createMemo(() => {
      const first = isLoaded() && parent()
      return first ? [first, ...pager.rows.find({ tmid }, { sort: byTime }).fetch()] : []
    }),
  }
}
