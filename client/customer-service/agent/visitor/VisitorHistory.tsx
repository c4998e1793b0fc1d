/*
 * Lists a visitor's earlier conversations page by page, with a link to each. The panel knows just
 * the room, so the first page has to find the visitor through the room's record before it can ask
 * for the history.
 */
import { t } from '../../../foundation/language/texts'
import { pager } from '../../../platform/requests'
import { router } from '../../../platform/router'
import { template } from '../../../platform/templates'
import { PagedList } from '../../../shell/lists/PagedList'
import { Icon } from '../../../shell/look/Icon'
import { exactTime } from '../../exactTime'
import { fetchPage } from '../../fetchPage'
import { fetchRoom } from './details'

export interface PastChat {
  ts: string
  label?: string
}

/**
 * A chat without a label shows its time alone; one labelled Delivery shows the time followed by "
 * - Delivery".
 */
const titleOf = ({ ts, label }: PastChat) => exactTime(ts) + (label ? ` - ${label}` : '')

/** The conversations that a room's visitor has had. */
const VisitorHistory = template('visitorHistory', {
  setup: ({ rid }: { rid: string }) => {
    let visitorId: string | undefined
    return {
      chats: pager(async (offset) => {
        // Kept between pages, so later pages skip the room request. While no visitor is found it
        // stays undefined and the next page looks again.
        visitorId ??= (await fetchRoom(rid)).v?._id
        if (!visitorId) return { rows: [] }
        return fetchPage(`livechat/visitors.chatHistory/room/${rid}/visitor/${visitorId}`, 'history', offset)
      }),
    }
  },
  view: ({ chats }) => (
    <PagedList label={t('Past_Chats')} pager={chats}>
      {(chat) => (
        <a class="pn-row" href={router.path('live', { id: chat()._id })}>
          <Icon name="chat" />
          {titleOf(chat())}
        </a>
      )}
    </PagedList>
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    visitorHistory: typeof VisitorHistory
  }
}
