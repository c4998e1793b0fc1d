/*
 * Draws the sidebar: a drawer with a header, the scrolling list of sections, bars for unread rooms
 * out of view, and an optional footer. The sections come from the room types, and each is drawn by
 * its own template or by `roomList`. The bare imports load the modules whose templates are
 * included here by name. The scrolling element is handed to the watchers when it is created, and
 * the bars read `unreadAbove` and `unreadBelow`.
 */
import { For, Show } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import { t } from '../foundation/language/texts'
import { prefers } from '../foundation/users/preferences'
import { accounts } from '../platform/accounts'
import { hasTemplate, Include, type Slot, template, within } from '../platform/templates'
import { Drawer } from '../shell/drawer/Drawer'
import { SideNav, SidePanel } from '../shell/drawer/SideNav'
import { Icon } from '../shell/look/Icon'
import { openFirstChannel } from './firstChannel'
import { followKeys } from './listKeys'
import './RoomItem'
import './RoomList'
import type { SidebarSection } from './RoomList'
import { unreadAbove, unreadBelow, watchSize, watchView } from './roomsInView'
import { viewMode } from './sectionQuery'
import './SidebarHeader'
import './sidebar.css'
import { watchAim } from './steadyRows'

/**
 * The only section while nobody is signed in; `roomList` then reads `ChatRoom` instead of the
 * subscriptions.
 */
const publicRooms: SidebarSection = { identifier: 'c', label: 'Channels', anonymous: true }

/** Shows a truncated name in full as a tooltip. */
const showFullName = within<PointerEvent>('.sidebar-item__link', (_, link) => {
  const name = link.querySelector('.sidebar-item__ellipsis')
  // A name 180 pixels wide in a box of 150 is cut off and gets the tooltip. The empty title
  // removes an old one once the name fits.
  link.title = name && name.scrollWidth > name.clientWidth ? name.textContent : ''
})

/** Otherwise the browser would leave the page to open a file dropped here. */
const ignoreFiles = (event: DragEvent) => {
  // Used for `dragover` as well, since the browser sends `drop` only where that was cancelled.
  if (event.dataTransfer?.types.includes('Files')) event.preventDefault()
}

const Sidebar = template('sideNav', {
  setup: () => {
    openFirstChannel()
    return {
      /** Each type keeps its identity, so its section is not re-rendered. */
      sections: (): SidebarSection[] => (accounts.userId() ? roomTypes.getTypes() : [publicRooms]),
      // In the extended view with avatars hidden this gives `sidebar--extended
      // sidebar--hide-avatar`.
      look: () => {
        const avatars = prefers('sidebarHideAvatar') ? 'sidebar--hide-avatar' : ''
        return `sidebar--${viewMode()} ${avatars}`
      },
    }
  },
  // While `flexStatus()` is true, `inert` keeps clicks and focus out of the content. `SidePanel`
  // stands outside that element and stays usable.
  view: (sidebar) => (
    <Drawer class={sidebar.look()} label={t('Rooms')}>
      <div
        class="sidebar__content"
        inert={SideNav.flexStatus()}
        onPointerOver={showFullName}
        onDragOver={ignoreFiles}
        onDrop={ignoreFiles}
      >
        <Include name="sidebarHeader" />
        <div class="sidebar__rooms">
          <div class="top-unread-rooms" classList={{ hidden: !unreadAbove() }}>
            <Icon name="sort-up" /> {t('More_unreads')}
          </div>
          <section
            ref={(list) => {
              watchView(list)
              followKeys(list)
              watchAim(list)
            }}
            class="rooms-list"
            aria-label={t('Channels')}
          >
            <For each={sidebar.sections()}>
              {(section) => (
                <div ref={watchSize}>
                  <Include name={section.customTemplate ?? 'roomList'} data={section} />
                </div>
              )}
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

declare module '../platform/templates' {
  interface Templates {
    sideNav: typeof Sidebar
    sideNavFooter: Slot
  }
}
