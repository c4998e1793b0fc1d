/*
 * Shows the federation's figures and the domains of its peers, and keeps both current by polling.
 * Two separate `refreshed` lists feed the view, so one can fail while the other goes on. The view
 * waits for the figures alone, and one retry button asks for both again.
 */
import { Index, onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { passing, record } from '../../platform/checks'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { Page, PageContent } from '../../shell/pages/Page'
import { Figures } from '../../shell/widgets/Figures'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import '../../shell/widgets/tags.css'
import './federation.css'

/** A list that is asked for every ten seconds while it is shown. Only a failure before its first answer is told. */
const refreshed = <Item,>(request: () => Promise<{ data: Item[] }>) => {
  const state = new ReactiveVar<{ items?: Item[]; error?: unknown }>({})
  // Each `set` replaces the whole state: an answer drops an earlier error, and an error is stored
  // only while there are no items. A rejected request is handled here, so a retry can await this
  // without catching.
  const refresh = () =>
    request().then(
      ({ data }) => state.set({ items: passing(record<Item>(), data) }),
      (error) => state.get().items || state.set({ error }),
    )
  refresh()
  const timer = setInterval(refresh, 10_000)
  // Without this the timer would go on asking after the screen has gone.
  onCleanup(() => clearInterval(timer))
  return { items: () => state.get().items, error: () => state.get().error, refresh }
}

export const FederationDashboard = template('federationDashboard', {
  setup: () => ({
    figures: refreshed(() => realtime.call('federation:getOverviewData')),
    peers: refreshed(() => realtime.call('federation:getServers')),
  }),
  view: ({ figures, peers }) => (
    <Page title={t('Federation_Dashboard')}>
      <PageContent>
        <Show when={!figures.items() && !figures.error()}>
          <Loading />
        </Show>
        <Figures of={figures.items()} />
        <ul class="pn-chips federation-peers">
          <Index each={peers.items()}>{(peer) => <li class="pn-tags__tag">{peer().domain}</li>}</Index>
        </ul>
        <Show when={figures.error() ?? peers.error()}>
          {(error) => <LoadFailed error={error()} onRetry={() => Promise.all([figures.refresh(), peers.refresh()])} />}
        </Show>
      </PageContent>
    </Page>
  ),
})
