/*
 * Draws the livechat block of the sidebar and rings for visitors who wait. Setup starts
 * `followInquiries`, which fills `LivechatInquiry`, and then reads that collection and
 * `ChatSubscription` through live queries. One condition, a queue in the routing and an available
 * agent, decides both whether the incoming list shows and whether waiting rooms are announced. The
 * view gets what setup returns and calls those functions while it renders, so the lists and the
 * link follow the data. The switch just sends a request: its look changes once the agent's own
 * user record does.
 */
import { Show } from 'solid-js'
import { ChatSubscription } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { prefers } from '../../foundation/users/preferences'
import { BrimchatNotification } from '../../notifications/BrimchatNotification'
import { autorun, computed, session } from '../../platform/reactivity'
import { oneAtATime } from '../../platform/requests'
import { router } from '../../platform/router'
import type { Selector } from '../../platform/store/selector'
import { Include, template } from '../../platform/templates'
import { call } from '../../shell/call'
import { Icon } from '../../shell/look/Icon'
import { live } from '../../sidebar/RoomList'
import { Rows } from '../../sidebar/Rows'
import { showsUnread, sortedBy } from '../../sidebar/sectionQuery'
import { steady } from '../../sidebar/steadyRows'
import { routingConfig } from '../routingConfig'
import { isAvailable, maySeeQueue } from './availability'
import { LivechatInquiry } from './inquiries'
import { followInquiries } from './inquiryFeed'
import './sidebarSection.css'

const openChats = (wanted: Selector) =>
  live(() => {
    // With the preference on, chats that match `showsUnread` are kept out of the result. With it
    // off, `false` is spread into the selector, which adds nothing.
    const notElsewhere = prefers('sidebarShowUnread') && { $nor: [showsUnread] }
    const byActivity = sortedBy() === 'activity'
    return ChatSubscription.find(
      { t: 'l', open: true, ...notElsewhere, ...wanted },
      { sort: byActivity ? { _updatedAt: -1 } : { fname: 1 } },
    )
  })

/** The agent's part of the sidebar: their availability, the waiting visitors, and their own chats. */
const SidebarSection = template('livechat', {
  setup: () => {
    followInquiries()
    // Ahead of the first chat. If it fails, the screens are fetched when they are opened.
    import('./screens').catch(console.warn)

    const routing = routingConfig()
    const showsIncoming = computed(() => Boolean(routing().showQueue) && isAvailable())
    const incoming = live(() => {
      // A setting of 0 becomes undefined, so that no limit is passed. With 3, the query finds the
      // three queued inquiries with the lowest `ts`, and a fourth is neither listed nor announced
      // until it moves up.
      const limit = settings.get('Livechat_guest_pool_max_number_incoming_livechats_displayed') || undefined
      return LivechatInquiry.find({ status: 'queued' }, { sort: { ts: 1 }, limit })
    })

    // The rooms that the last run found waiting. A plain variable, so that writing it at the end
    // of the effect doesn't run the effect again.
    let announced = new Set<string>()
    autorun(() => {
      // While the list is hidden, nobody counts as waiting. This empties the set, so those who
      // still wait are rung for anew when the agent becomes available again.
      const waiting = new Set(showsIncoming() ? incoming().map(({ rid }) => rid) : [])
      for (const rid of waiting) {
        if (announced.has(rid)) continue
        // A chat that comes back to the queue may still count as rung for.
        BrimchatNotification.removeRoomNotification(rid)
        BrimchatNotification.newRoom(rid)
      }
      // Replaced, not added to. With a and b announced and b and c now waiting, c alone rings.
      // Since a has dropped out of the set, it rings again if it returns.
      announced = waiting
    })

    return {
      routing,
      showsIncoming,
      incoming: steady(incoming, LivechatInquiry),
      rooms: steady(openChats({}), ChatSubscription),
      unread: openChats(showsUnread),
      // Why it failed has been told.
      toggle: oneAtATime(() => call('livechat:changeLivechatStatus').catch(() => {})),
      // Looks among the agent's open chats, so a room that is known just from its inquiry doesn't
      // mark the headings.
      isActive: () =>
        ChatSubscription.find({ rid: session.get('shownRoom') ?? '', t: 'l', open: true, f: { $ne: true } }).count() >
        0,
      queueLink: () => ({
        name: 'Queue',
        icon: 'queue' as const,
        pathSection: 'livechat-queue' as const,
        active: router.name() === 'livechat-queue',
      }),
    }
  },
  view: (section) => (
    <div class="livechat-section">
      <h3 class="rooms-list__type livechat-section__title" classList={{ active: section.isActive() }}>
        {t('Livechat')}
        <button
          type="button"
          role="switch"
          class="livechat-status"
          classList={{ 'status-online': isAvailable() }}
          aria-checked={isAvailable()}
          aria-label={t('Available')}
          title={t(isAvailable() ? 'Available' : 'Not_Available')}
          onClick={section.toggle.run}
        >
          {t(isAvailable() ? 'Available' : 'Not_Available')}
          <Icon name={isAvailable() ? 'toggle-on' : 'toggle-off'} />
        </button>
      </h3>
      <Show when={section.showsIncoming()}>
        <h4 class="rooms-list__type" classList={{ active: section.isActive() }}>
          {t('Incoming_Livechats')}
        </h4>
        <Rows each={section.incoming()} unread={[]} class="inquiries" label={t('Incoming_Livechats')}>
          {(inquiry) => <Include name="chatRoomItem" data={inquiry()} />}
        </Rows>
      </Show>
      <Show when={section.routing().showQueue}>
        <h4 class="rooms-list__type" classList={{ active: section.isActive() }}>
          {t('Open_Livechats')}
        </h4>
      </Show>
      <Show when={section.routing().showQueueLink && maySeeQueue()}>
        <ul>
          <Include name="sidebarItem" data={section.queueLink()} />
        </ul>
      </Show>
      <Rows each={section.rooms()} unread={section.unread()} class="type-l" label={t('Open_Livechats')}>
        {(room) => <Include name="chatRoomItem" data={room()} />}
      </Rows>
    </div>
  ),
})

/**
 * The key has to stay the same as the name given to `template` above, so a rename touches both.
 */
declare module '../../platform/templates' {
  interface Templates {
    livechat: typeof SidebarSection
  }
}
