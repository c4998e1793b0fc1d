/*
 * Fetches a room's tickets and lists them with links into the account's agent interface. The owner
 * of the list calls fetchTickets and passes the loaded result back in as data, so it can reload
 * the list from outside. The account's address travels with the tickets, because each link is
 * built from it. Errors aren't shown here: an expired connection goes to onConfigInvalid, and
 * others to the console.
 */
import { For, Show } from 'solid-js'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { withoutEndSlash } from '../../foundation/network/addresses'
import type { loaded } from '../../platform/loaded'
import { Markup, safeAddress } from '../../platform/markup'
import { autorun } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { Loading } from '../../shell/widgets/Loading'
import { fetchConnection } from './connection'
import { expired, isExpired } from './errors'
import type { Ticket } from './names'

const LISTED = 10

/**
 * Asks for the connection first. A missing one is thrown with the expired code, so isExpired
 * recognises it just like the server's own refusal, and no tickets are requested.
 */
export const fetchTickets = async (roomId: string) => {
  const connection = await fetchConnection(roomId)
  if (!connection) throw new Error(expired)
  const { results } = await realtime.call('getZendeskTickets', { roomId })
  return { url: connection.url, tickets: results.slice(0, LISTED) }
}

type TicketList = ReturnType<typeof loaded<Awaited<ReturnType<typeof fetchTickets>>>>

/**
 * The status "open" leads to the key ZENDESK_STATUS_OPEN_INITIAL. Only the first character of its
 * text is kept, as the badge holds a single letter.
 */
const initialOf = ({ status }: Ticket) => t(`ZENDESK_STATUS_${status.toUpperCase()}_INITIAL`).charAt(0)

export const Tickets = template('vyloZendeskTickets', {
  setup: (data: { list: TicketList; onConfigInvalid: () => void }) => {
    const { list, onConfigInvalid } = data
    autorun(() => {
      if (isExpired(list.error())) onConfigInvalid()
      else if (list.error()) console.error(list.error())
    })
    return {
      loading: list.loading,
      tickets: () => list.value()?.tickets ?? [],
      // Ticket 1043 with the page "/requester/requested_tickets" becomes
      // /agent/tickets/1043/requester/requested_tickets under the account. Dropping the account's
      // end slash avoids a double one. Where no address results, the anchor has no href.
      addressOf({ id }: Ticket, page = '') {
        const account = withoutEndSlash(list.value()?.url)
        return account ? safeAddress(`${account}/agent/tickets/${encodeURIComponent(id)}${page}`) : undefined
      },
    }
  },
  // The loading sign stands in only while there are no tickets; an empty list that has finished
  // loading shows nothing. The link to all tickets goes through the first one, since its path
  // starts from a ticket.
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
