import { For, onCleanup, Show } from 'solid-js'
import { ownUser } from '../foundation/data/collections'
import type { UserRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { router } from '../platform/router'
import { hasTemplate, Include, template } from '../platform/templates'
import { SideNav } from '../shell/drawer/SideNav'
import { Avatar } from '../shell/look/Avatar'
import { Icon } from '../shell/look/Icon'
import './header.css'
import {
  type Click,
  canCreate,
  goTo,
  openCreateMenu,
  openOptionsMenu,
  openSortMenu,
  openViewMenu,
  optionItems,
  viewModeIcon,
} from './headerMenus'
import './SortList'
import './search/Search'
import { toolbarSearch } from './search/toolbarSearch'
import { openUserMenu } from './userMenu'

interface ToolbarButton {
  /** Key of its text. */
  name: string
  icon: string
  hasPopup?: boolean
  condition?: () => boolean
  action: (event: Click) => void
}

const buttons: ToolbarButton[] = [
  { name: 'Search', icon: 'magnifier', action: () => toolbarSearch.show(false) },
  {
    name: 'Directory',
    icon: 'discover',
    condition: () => hasTemplate('directory'),
    action: () => goTo('directory'),
  },
  {
    name: 'View_mode',
    get icon() {
      return viewModeIcon()
    },
    hasPopup: true,
    action: openViewMenu,
  },
  { name: 'Sort', icon: 'sort', hasPopup: true, action: openSortMenu },
  { name: 'Create_new', icon: 'edit-rounded', hasPopup: true, condition: canCreate, action: openCreateMenu },
  { name: 'Service', icon: 'livechat', condition: () => router.has('services'), action: () => goTo('services') },
  {
    name: 'Options',
    icon: 'menu',
    hasPopup: true,
    condition: () => optionItems().length > 0,
    action: openOptionsMenu,
  },
]

const anonymous: Partial<UserRecord> = { username: 'anonymous', status: 'online' }

template('sidebarHeader', {
  setup: () => {
    // Under the menu of another area it could not be seen.
    const search = () => SideNav.flexStatus() || toolbarSearch.show(true)
    callbacks.add('search-shortcut', search, undefined, 'sidebar')
    onCleanup(() => {
      callbacks.remove('search-shortcut', 'sidebar')
      toolbarSearch.close()
    })
    return {
      myUserInfo: () => {
        if (accounts.userId()) return ownUser()
        return settings.get('Accounts_AllowAnonymousRead') ? anonymous : undefined
      },
      toolbarButtons: () => buttons.filter(({ condition }) => condition?.() ?? true),
      showToolbar: toolbarSearch.isOpen,
    }
  },
  view: (header) => (
    <>
      <div class="sidebar__header">
        <Show when={header.myUserInfo()}>
          {(user) => (
            <>
              <button
                type="button"
                class="sidebar__header-avatar"
                disabled={!accounts.userId()}
                aria-haspopup="menu"
                aria-label={`${user().name ?? user().username}, ${user().statusText || t(user().status ?? 'offline')}`}
                onClick={openUserMenu}
              >
                <Avatar username={user().username} />
                <span
                  class={`pn-bullet pn-bullet--${user().status} sidebar__header-status-bullet sidebar__header-status-bullet--${user().status}`}
                />
              </button>
              <For each={header.toolbarButtons()}>
                {(button) => (
                  <button
                    type="button"
                    class="pn-tool"
                    title={t(button.name)}
                    aria-label={t(button.name)}
                    aria-haspopup={button.hasPopup && 'menu'}
                    onClick={button.action}
                  >
                    <Icon name={button.icon} />
                  </button>
                )}
              </For>
            </>
          )}
        </Show>
      </div>
      <Show when={header.showToolbar()}>
        <Include name="toolbar" />
      </Show>
    </>
  ),
})
