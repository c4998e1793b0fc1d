/*
 * Shows the calls of one outgoing webhook as a paged list, with a button that clears them.
 * createHistory supplies the records, the pager and the two actions, and the view hands them on to
 * the list and its entries. Without permission for outgoing webhooks a notice takes the list's
 * place.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { PagedList } from '../../shell/lists/PagedList'
import { BackLink } from '../../shell/pages/BackLink'
import { Page } from '../../shell/pages/Page'
import { mayManage } from '../permissions'
import { createHistory } from './createHistory'
import { Entry } from './Entry'

const HistoryPage = template('integrationsOutgoingHistory', {
  // The id goes in as a plain string, so this history cannot follow a changed id. The keyed Show
  // in History therefore builds a new page for each one.
  setup: (data: { id: string }) => createHistory(data.id),
  view: ({ pages, entries, clear, replay }, data) => (
    <Page
      title={t('Integration_Outgoing_WebHook_History')}
      actions={
        <button type="button" class="pn-button pn-button--danger" aria-disabled={clear.running()} onClick={clear.run}>
          {t('clear_history')}
        </button>
      }
    >
      <Show
        when={mayManage('outgoing')}
        fallback={<p class="pn-empty">{t('You_are_not_authorized_to_view_this_page')}</p>}
      >
        <BackLink route="admin-integrations-outgoing" params={{ id: data.id }} text={t('Back_to_integration_detail')} />
        <PagedList
          label={t('History')}
          pager={pages}
          rows={entries()}
          empty={t('Integration_Outgoing_WebHook_No_History')}
        >
          {(entry) => <Entry of={entry()} replay={replay} />}
        </PagedList>
      </Show>
    </Page>
  ),
})

/** Another webhook's history starts afresh. */
export const History = (props: { id?: string }) => (
  <Show when={props.id} keyed fallback={<HistoryPage id="" />}>
    {(id) => <HistoryPage id={id} />}
  </Show>
)
