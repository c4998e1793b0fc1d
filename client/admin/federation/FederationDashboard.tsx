import { Index, onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { Page, PageContent } from '../../shell/pages/Page'
import { Figures } from '../../shell/widgets/Figures'
import './federation.css'

/** A list that is asked for every ten seconds while the screen lasts. After a failure it stays as it was. */
const refreshed = <Item,>(request: () => Promise<{ data: Item[] }>) => {
  const items = new ReactiveVar<Item[]>([])
  const refresh = () =>
    request()
      .then(({ data }) => items.set(data))
      .catch(() => {})
  refresh()
  const timer = setInterval(refresh, 10_000)
  onCleanup(() => clearInterval(timer))
  return () => items.get()
}

export const FederationDashboard = template('federationDashboard', {
  setup: () => ({
    figures: refreshed(() => realtime.call('federation:getOverviewData')),
    peers: refreshed(() => realtime.call('federation:getServers')),
  }),
  view: ({ figures, peers }) => (
    <Page title={t('Federation_Dashboard')}>
      <PageContent>
        <Figures of={figures()} />
        <ul class="pn-chips federation-peers">
          <Index each={peers()}>{(peer) => <li class="pn-tags__tag">{peer().domain}</li>}</Index>
        </ul>
      </PageContent>
    </Page>
  ),
})
