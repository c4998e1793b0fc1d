import type { MessageRecord } from '../foundation/data/records'
import { t } from '../foundation/language/texts'
import { messagePager } from '../messages/panel/messagePager'
import { PagedMessages } from '../messages/panel/PagedMessages'
import { getNumberConfig } from '../platform/config'
import { realtime } from '../platform/realtime'
import { unreadThreads } from './unreadThreads'

const pageSize = getNumberConfig('threadsListSize', 50)

interface Props {
  rid: string
  /** While a thread lies over it. It stays drawn, and so keeps its scroll position. */
  covered: boolean
  /** Shows a thread over the list. */
  open(button: HTMLElement, parent: MessageRecord): void
}

/** The first messages of a room's threads, the most recently answered first. */
export const ThreadList = (props: Props) => {
  const { rid } = props
  const pager = messagePager({
    rid,
    selector: () => ({ tcount: { $gt: 0 } }),
    includeLoaded: true,
    sortBy: 'tlm',
    pageSize,
    // After a reconnection several pages are wanted, which a server need not give at once.
    async load({ skip, limit }) {
      const messages: MessageRecord[] = []
      for (let from = skip; from < limit; from += pageSize) {
        const page = await realtime.call('getThreadsList', { rid, limit: pageSize, skip: from })
        messages.push(...page)
        if (page.length < pageSize) break
      }
      return { messages }
    },
  })

  const marked = () => {
    const unread = unreadThreads(rid)
    return pager.messages().map((parent) => (unread.includes(parent._id) ? { ...parent, alert: 'Unread' } : parent))
  }

  return (
    <div class="thread-list" classList={{ covered: props.covered }}>
      <PagedMessages
        pager={pager}
        messages={marked()}
        label={t('Threads')}
        empty={t('No_Threads')}
        templatePrefix="threads-"
        customClass="thread-message"
        context="threads"
        openThread={props.open}
        showDateSeparator={false}
        ignored={false}
        hideRoles
        timeAgo
      />
    </div>
  )
}
