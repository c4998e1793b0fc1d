/*
 * Lists the pages a visitor opened during the chat, as links that open in a new tab. Rows are
 * fetched page by page and pass through checkVisit before they are shown. Titles and addresses
 * originate from the visited page: the title is rendered as text and the address goes through
 * safeAddress.
 */
import { checkNavigation, record } from '../../../foundation/data/checks'
import type { MessageRecord } from '../../../foundation/data/records'
import { t } from '../../../foundation/language/texts'
import { safeAddress } from '../../../platform/markup'
import { pager } from '../../../platform/requests'
import { template } from '../../../platform/templates'
import { PagedList } from '../../../shell/lists/PagedList'
import { exactTime } from '../../exactTime'
import { fetchPage } from '../../fetchPage'

export type PageVisit = Pick<MessageRecord, 'navigation'> & { ts: string }

/**
 * Names the navigation field together with its own check, as the view reads several levels into
 * it.
 */
const checkVisit = record<PageVisit>([[checkNavigation, 'navigation']])

/** The pages that the visitor has opened during a chat. */
export const VisitorNavigation = template('visitorNavigation', {
  setup: ({ rid }: { rid: string }) => ({
    visits: pager((offset) => fetchPage(`livechat/visitors.pagesVisited/${rid}`, 'pages', offset, {}, checkVisit)),
  }),
  // Any level of the navigation may be absent, hence the chained question marks; a visit without a
  // title still gets a readable link.
  view: ({ visits }) => (
    <section class="livechat-card visitor-navigation">
      <h3>{t('Navigation_History')}</h3>
      <PagedList label={t('Navigation_History')} pager={visits}>
        {(visit) => (
          <a
            class="pn-line"
            href={safeAddress(visit().navigation?.page?.location?.href)}
            target="_blank"
            rel="noopener noreferrer"
            title={exactTime(visit().ts)}
          >
            {visit().navigation?.page?.title || t('Empty_title')}
          </a>
        )}
      </PagedList>
    </section>
  ),
})
