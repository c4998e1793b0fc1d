/*
 * Renders the top of the sidebar: the user's avatar, the tool buttons and, while it is open, the
 * search. The buttons live in a shared registry, so other features can add theirs beside the ones
 * defined here. Conditions are evaluated as the view reads the offered buttons, so the row follows
 * permissions and settings. While it exists, the header also answers the search shortcut, and it
 * gives that up when removed.
 */
import { For, onCleanup, Show } from 'solid-js'
import { ownUser } from '../foundation/data/collections'
import type { UserRecord } from '../foundation/data/records'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { hasAtLeastOnePermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { Include, template } from '../platform/templates'
import { SideNav } from '../shell/drawer/SideNav'
import { type HeaderButton, sidebarMenus } from '../shell/drawer/sidebarMenus'
import { Avatar } from '../shell/look/Avatar'
import { Icon } from '../shell/look/Icon'
import { PresenceDot } from '../shell/widgets/PresenceDot'
import './header.css'
import { openCreateMenu, openOptionsMenu, openSortMenu, openViewMenu, optionItems, viewModeIcon } from './headerMenus'
import { toolbarSearch } from './search/toolbarSearch'
import { openUserMenu } from './userMenu'

/** Preferences are saved on the server, which requires a login. */
const isLoggedIn = () => accounts.userId() !== null

/**
 * Names are text keys, translated only when drawn. The orders leave gaps, so a feature can put a
 * button between two others, such as 20 between Search and View Mode.
 */
const buttons: HeaderButton[] = [
  { id: 'search', order: 10, name: 'Search', icon: 'magnifier', action: () => toolbarSearch.show(false) },
  {
    id: 'view-mode',
    order: 30,
    name: 'View_mode',
    // A getter, so the icon is worked out at each read and follows the current view mode. A plain
    // value would be fixed when the module loads.
    get icon() {
      return viewModeIcon()
    },
    hasPopup: true,
    condition: isLoggedIn,
    action: openViewMenu,
  },
  { id: 'sort', order: 40, name: 'Sort', icon: 'sort', hasPopup: true, condition: isLoggedIn, action: openSortMenu },
  {
    id: 'create',
    order: 50,
    name: 'Create_new',
    icon: 'edit-rounded',
    hasPopup: true,
    // The user may create something, but no entry is on offer yet. The button is then laid out but
    // hidden, so its neighbours don't move when it appears.
    isWaiting: () => sidebarMenus.create.offered().length === 0,
    // Either permission is enough. Each entry in the menu can still have a condition of its own.
    condition: () => hasAtLeastOnePermission(['create-c', 'create-p']),
    action: openCreateMenu,
  },
  {
    id: 'options',
    order: 70,
    name: 'Options',
    icon: 'menu',
    hasPopup: true,
    // Uses the same list that the menu shows, so the button is never offered for an empty menu.
    condition: () => optionItems().length > 0,
    action: openOptionsMenu,
  },
]

/**
 * Kept apart from loading the module, so that importing it adds nothing to the shared registry
 * until the caller is ready.
 */
export const registerHeaderButtons = () => {
  for (const button of buttons) sidebarMenus.buttons.add(button)
}

/**
 * Has no `name`, so the avatar's label falls back to the username.
 */
const anonymous: Partial<UserRecord> = { username: 'anonymous', status: 'online' }

const SidebarHeader = template('sidebarHeader', {
  setup: () => {
    // The search would be hidden under an open side menu.
    const search = () => SideNav.flexStatus() || toolbarSearch.show(true)
    callbacks.add('search-shortcut', search, undefined, 'sidebar')
    // Both the callback and the search state outlive the header. Left alone, the shortcut would go
    // on calling the handler of a removed header, and the next header could start with its search
    // open.
    onCleanup(() => {
      callbacks.remove('search-shortcut', 'sidebar')
      toolbarSearch.close()
    })
    return {
      myUserInfo: () => {
        if (accounts.userId()) return ownUser()
        return settings.get('Accounts_AllowAnonymousRead') ? anonymous : undefined
      },
      toolbarButtons: () => sidebarMenus.buttons.offered(),
      showToolbar: toolbarSearch.isOpen,
    }
  },
  // A custom status text wins over the translated status in the avatar's label, and an empty one
  // counts as none: Ann with status `busy` and no text is read as "Ann Adams, Busy". A waiting
  // button is hidden by `visibility` rather than left out, because it must keep its space.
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
                <PresenceDot
                  status={user().status}
                  class={`sidebar__header-status-bullet sidebar__header-status-bullet--${user().status}`}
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
                    style={{ visibility: button.isWaiting?.() ? 'hidden' : undefined }}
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

/**
 * Lets `Include` check this template's name and data by type.
 */
declare module '../platform/templates' {
  interface Templates {
    sidebarHeader: typeof SidebarHeader
  }
}
