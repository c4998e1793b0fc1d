/*
 * Draws the customers' interface, a header, four tabs and a footer, into the slot "vyloCustomer".
 * The open tab lives in the session under "currentTab", so header, footer and tab bodies follow
 * one value, and a logout, which deletes it, leads back to the home tab. All four tabs are mounted
 * together, and those not open are inert.
 */
import { ErrorBoundary, type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { computed, session } from '../../platform/reactivity'
import { fillSlot } from '../../platform/templates'
import { gate } from '../../shell/gate'
import { Icon } from '../../shell/look/Icon'
import { isChatReady } from '../chatReady'
import { currentRole } from '../currentRole'
import { hasNoRoles } from '../organizations'
import { PageLoader } from '../PageLoader'
import { Discover } from './discover/Discover'
import { Discussions } from './discussions/Discussions'
import { Footer } from './Footer'
import { Header } from './Header'
import { Home } from './home/Home'
import type { Tab } from './names'
import { News } from './news/News'
import { createUnreadNews } from './news/unreadNews'
import './customer.css'

const currentTab = () => session.get('currentTab') ?? 'home'
const showTab = (tab: Tab) => session.set('currentTab', tab)

/** Links to rooms need the room types, which arrive with the chat. */
const isReady = () => gate() !== 'loading' && isChatReady.get() && Boolean(currentRole() || hasNoRoles())

/** A hidden tab stays laid out, and so keeps its scroll position. */
const TabBody = (props: { id: Tab; children: JSX.Element }) => (
  <div id={props.id} class="customer__tab" inert={currentTab() !== props.id}>
    {props.children}
  </div>
)

/**
 * Replaces all four tabs when one of them throws while it is drawn, as they share one boundary.
 * The button calls the boundary's reset, which builds the tabs anew.
 */
const Failure = (props: { onReload: () => void }) => (
  <div class="customer-empty" role="alert">
    <Icon name="warning" />
    <h2>{t('500')}</h2>
    <button type="button" class="pn-button pn-button--primary" onClick={() => props.onReload()}>
      {t('Reload')}
    </button>
  </div>
)

const Customer = () => {
  // Made outside the boundary, because the footer needs the count even while the tabs have given
  // way to the failure message.
  const unreadNews = createUnreadNews(computed(currentTab))
  return (
    <div class="customer">
      <Header currentTab={currentTab()} />
      <main class="customer__body">
        <ErrorBoundary fallback={(_, reload) => <Failure onReload={reload} />}>
          <TabBody id="home">
            <Home displayAllNews={() => showTab('news')} />
          </TabBody>
          <TabBody id="discussions">
            <Discussions />
          </TabBody>
          <TabBody id="discover">
            <Discover />
          </TabBody>
          <TabBody id="news">
            <News onSeen={unreadNews.markSeen} />
          </TabBody>
        </ErrorBoundary>
      </main>
      <Footer currentTab={currentTab()} onCurrentTabChange={showTab} numberArticle={unreadNews.count()} />
    </div>
  )
}

// The children of Show are created only when it opens, so no tab asks for data before the chat and
// the role are there.
fillSlot('vyloCustomer', {
  view: () => (
    <Show when={isReady()} fallback={<PageLoader />}>
      <div class="customer-frame">
        <Customer />
      </div>
    </Show>
  ),
})
