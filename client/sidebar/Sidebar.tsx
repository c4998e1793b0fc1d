import { For, Show } from 'solid-js'
import { getUserPreference } from '../foundation/preferences'
import { roomTypes } from '../foundation/roomTypes'
import { t } from '../foundation/texts'
import { accounts } from '../platform/accounts'
import { hasTemplate, Include, template } from '../platform/templates'
import { Drawer } from '../shell/Drawer'
import { Icon } from '../shell/Icon'
import { SideNav, SidePanel } from '../shell/SideNav'
import { unreadAbove, unreadBelow, watchView } from './roomsInView'
import './sidebar.css'

/** What a section's template gets; `label` is the key of its heading. */
export interface SidebarSection {
  identifier: string
  header?: string
  label?: string
  /** The public rooms for somebody who isn't logged in. */
  anonymous?: boolean
  /** Draws the section in place of the usual list. */
  customTemplate?: string
}

const publicRooms: SidebarSection = { identifier: 'c', label: 'Channels', anonymous: true }

const preference = <T,>(name: string, fallback: T): T => getUserPreference(accounts.userId(), name) ?? fallback

template('sideNav', {
  setup: () => ({
    /** In their order; each type stays the same object, and its section in the page. */
    sections: (): SidebarSection[] => (accounts.userId() ? roomTypes.getTypes() : [publicRooms]),
    look: () => {
      const avatars = preference('sidebarHideAvatar', false) ? 'sidebar--hide-avatar' : ''
      return `sidebar--${preference('sidebarViewMode', 'condensed')} ${avatars}`
    },
  }),
  view: (sidebar) => (
    <Drawer class={sidebar.look()} label={t('Rooms')}>
      <div class="sidebar__content" inert={SideNav.flexStatus()}>
        <Include name="sidebarHeader" />
        <div class="sidebar__rooms">
          <div class="top-unread-rooms" classList={{ hidden: !unreadAbove() }}>
            <Icon name="sort-up" /> {t('More_unreads')}
          </div>
          <section ref={watchView} class="rooms-list" aria-label={t('Channels')}>
            <For each={sidebar.sections()}>
              {(section) => <Include name={section.customTemplate ?? 'roomList'} data={section} />}
            </For>
          </section>
          <div class="bottom-unread-rooms" classList={{ hidden: !unreadBelow() }}>
            <Icon name="sort-down" /> {t('More_unreads')}
          </div>
        </div>
        <Show when={hasTemplate('sideNavFooter')}>
          <footer class="sidebar__footer">
            <Include name="sideNavFooter" />
          </footer>
        </Show>
      </div>
      <SidePanel />
    </Drawer>
  ),
})
