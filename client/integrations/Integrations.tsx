/*
 * Shows the administration page that lists the webhooks, loaded page by page from the server. The
 * pager collects the fetched records, the template's `setup` sorts them by type, and the view
 * draws a row for each one, linking to its edit page. What a row says below the name depends on
 * whether the webhook is incoming or outgoing.
 */
import { Show } from 'solid-js'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { APIClient } from '../foundation/network/rest'
import { escapeHTML, Markup } from '../platform/markup'
import { pager } from '../platform/requests'
import { router } from '../platform/router'
import { template } from '../platform/templates'
import { PagedList } from '../shell/lists/PagedList'
import { Page } from '../shell/pages/Page'
import { WebhookLink } from './parts'
import { type Integration, outgoingEvent } from './records'

/**
 * `offset` is the number of rows to skip, so 50 asks for the second page. The total goes along
 * with the rows because one page doesn't tell how many there are.
 */
const fetchPage = async (offset: number) => {
  const page = await APIClient.v1.get('integrations.list', { count: 50, offset })
  return { rows: page.integrations, total: page.total }
}

/**
 * The translated text is inserted as HTML, so each value is escaped before it is filled in. A
 * missing value becomes an empty text instead of the word "undefined".
 */
const Note = (props: { text: string; values: unknown[] }) => (
  <Markup
    as="span"
    class="pn-row__note"
    html={t(props.text, ...props.values.map((value) => escapeHTML(String(value ?? ''))))}
  />
)

const Row = (props: { of: Integration }) => {
  // Every type other than `webhook-incoming` counts as outgoing. The result also picks the route,
  // so it has to match the ending of the route names.
  const kind = () => (props.of.type === 'webhook-incoming' ? 'incoming' : 'outgoing')
  // The order matters, as the values fill the text's placeholders in turn: first the date, then
  // the creator, whose name may be missing.
  const created = () => [DateFormat.format(new Date(props.of._createdAt), 'L LT'), props.of._createdBy?.username]
  // Read only in the fallback, so the event is looked up for outgoing webhooks alone.
  const event = () => t(outgoingEvent(props.of.event).label)
  return (
    <WebhookLink
      kind={kind()}
      name={props.of.name}
      href={router.path(`admin-integrations-${kind()}`, { id: props.of._id })}
    >
      <Show
        when={kind() === 'incoming'}
        fallback={<Note text="Created_at_s_by_s_triggered_by_s" values={[...created(), event()]} />}
      >
        <Note text="Post_to_s_as_s" values={[props.of.channel, props.of.username]} />
        <Note text="Created_at_s_by_s" values={created()} />
      </Show>
    </WebhookLink>
  )
}

const OtherWays = () => (
  <div class="integrations-other-ways">
    <section>
      <h2>Zapier</h2>
      <Markup as="p" html={t('additional_integrations_Zapier')} />
    </section>
    <section>
      <h2>Bots</h2>
      <Markup as="p" html={t('additional_integrations_Bots')} />
    </section>
  </div>
)

export const Integrations = template('integrations', {
  setup: () => {
    const integrations = pager(fetchPage)
    const ofType = (type: Integration['type']) => integrations.rows.find({ type }).fetch()
    // Incoming webhooks come first whatever order the server sends, so a page loaded later can add
    // rows above outgoing ones already listed. `rows` is a function so that the view reads the
    // current records.
    return { integrations, rows: () => [...ofType('webhook-incoming'), ...ofType('webhook-outgoing')] }
  },
  view: ({ integrations, rows }) => (
    <Page
      title={t('Integrations')}
      actions={
        <>
          <a class="pn-button" href={router.path('admin-integrations-additional-zapier')}>
            Zapier
          </a>
          <a class="pn-button pn-button--primary" href={router.path('admin-integrations-new')}>
            {t('New_integration')}
          </a>
        </>
      }
    >
      <PagedList
        label={t('Integrations')}
        pager={integrations}
        rows={rows()}
        toolbar={<OtherWays />}
        empty={t('There_are_no_integrations')}
      >
        {(integration) => <Row of={integration()} />}
      </PagedList>
    </Page>
  ),
})
