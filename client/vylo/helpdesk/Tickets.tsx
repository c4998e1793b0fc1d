import { For, Show } from 'solid-js'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { withoutEndSlash } from '../../foundation/network/addresses'
import { Markup, safeAddress } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { template } from '../../platform/templates'
import { Loading } from '../../shell/widgets/Loading'
import { fetchConnection } from './connection'
import { isExpired } from './errors'
import type { Ticket } from './names'

const LISTED = 10

/** Returns nothing without a valid connection. */
const fetchTickets = async (roomId: string) => {
  const connection = await fetchConnection(roomId)
  if (!connection) return undefined
  const { results } = await realtime.call('getZendeskTickets', { roomId })
  return { url: connection.url, tickets: results.slice(0, LISTED) }
}

const initialOf = ({ status }: Ticket) => t(`ZENDESK_STATUS_${status.toUpperCase()}_INITIAL`).charAt(0)

export const Tickets = template('vyloZendeskTickets', {
  setup: (data: { roomId: string; onConfigInvalid: () => void }) => {
    const list = new ReactiveVar<{ url?: string; tickets: Ticket[] }>({ tickets: [] })
    const request = latest(fetchTickets)
    request.run(data.roomId).then(
      (answer) => (answer ? list.set(answer) : data.onConfigInvalid()),
      (failure) => (isExpired(failure) ? data.onConfigInvalid() : console.error(failure)),
    )
    return {
      loading: request.running,
      tickets: () => list.get().tickets,
      addressOf({ id }: Ticket, page = '') {
        const account = withoutEndSlash(list.get().url)
        return account ? safeAddress(`${account}/agent/tickets/${encodeURIComponent(id)}${page}`) : undefined
      },
    }
  },
  view: ({ loading, tickets, addressOf }) => (
    <Show when={tickets().length > 0} fallback={loading() && <Loading />}>
      <section class="helpdesk__tickets">
        <Markup as="h3" html={t('ZENDESK_EXISTING_CUSTOMER_TICKETS')} />
        <ul>
          <For each={tickets()}>
            {(ticket) => (
              <li>
                <a class="helpdesk-ticket" href={addressOf(ticket)} target="_blank" rel="noopener noreferrer">
                  <span class="helpdesk-ticket__status" data-status={ticket.status}>
                    {initialOf(ticket)}
                  </span>
                  <span class="pn-line" title={ticket.subject}>
                    {ticket.subject}
                  </span>
                  <small>
                    #{ticket.id} • {DateFormat.format(new Date(ticket.created_at), 'DD MMMM')}
                  </small>
                </a>
              </li>
            )}
          </For>
        </ul>
        <Show when={addressOf(tickets()[0], '/requester/requested_tickets')}>
          {(address) => (
            <a href={address()} target="_blank" rel="noopener noreferrer">
              {t('ZENDESK_VIEW_ALL_IN_ZENDESK')}
            </a>
          )}
        </Show>
      </section>
    </Show>
  ),
})
