/*
 * Builds the menus of the header buttons and opens them below the button that was clicked. Items
 * are worked out at the time of the click from settings, preferences and the shared registries.
 * Choices about the view are saved as preferences, while the other entries run their own action,
 * open a side menu or go to a route.
 */
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { prefers } from '../foundation/users/preferences'
import { router } from '../platform/router'
import { AccountBox } from '../shell/drawer/accountBox'
import { openSideMenu } from '../shell/drawer/SideNav'
import { type Click, sidebarMenus } from '../shell/drawer/sidebarMenus'
import { handleError } from '../shell/errors'
import { type MenuItem, type PopoverOptions, popover } from '../shell/overlays/popover'
import { savePreference, viewMode } from './sectionQuery'

/** Opens a menu under the button that was clicked. */
export const openBelow = ({ currentTarget }: Pick<Click, 'currentTarget'>, options: PopoverOptions) =>
  popover.open({ currentTarget, offsetVertical: currentTarget.offsetHeight + 10, ...options })

/**
 * Maps each mode to its icon. The keys match the values of `sidebarViewMode` in `names.ts`, so a
 * new mode belongs in both places.
 */
const viewModes = { extended: 'th-list', medium: 'list', condensed: 'list-alt' } as const
type ViewMode = keyof typeof viewModes

export const viewModeIcon = () => viewModes[viewMode()]

export const openViewMenu = (event: Click) => {
  // The current mode is shown in bold, and choosing any mode saves it.
  const mode = (name: ViewMode, text: string): MenuItem => ({
    name: t(text),
    icon: viewModes[name],
    modifier: name === viewMode() ? 'bold' : undefined,
    action: () => savePreference({ sidebarViewMode: name }),
  })
  // Read once for both label and action, so they can't disagree: while avatars are hidden, the
  // item says "Show" and saves false.
  const sidebarHideAvatar = prefers('sidebarHideAvatar')
  const avatars: MenuItem = {
    name: t(sidebarHideAvatar ? 'Show_Avatars' : 'Hide_Avatars'),
    icon: 'user-rounded',
    action: () => savePreference({ sidebarHideAvatar: !sidebarHideAvatar }),
  }
  // Ordered from roomy to dense. The extended mode goes in front when it is available.
  const modes = [mode('medium', 'Medium'), mode('condensed', 'Condensed')]
  // Only this mode shows the last message.
  if (settings.get('Store_Last_Message')) modes.unshift(mode('extended', 'Extended'))
  openBelow(event, { columns: [{ groups: [{ items: modes }, { items: [avatars] }] }] })
}

/** Converts a menu's currently available entries to popover items. */
export const itemsOf = (entries: typeof sidebarMenus.create) =>
  entries.offered().map(({ id, name, icon, action }) => ({ id, name: t(name), icon, action: () => action() }))

/** With only one choice, opens its form directly. */
export const openCreateMenu = (event: Click) => {
  const items = itemsOf(sidebarMenus.create)
  // With only Forum on offer, its action runs straight away. With no entry the menu would be
  // empty, but the header hides the button in that case.
  if (items.length === 1) items[0].action()
  else openBelow(event, { columns: [{ groups: [{ items }] }] })
}

/** Few ever change the order, so the list loads now. */
export const openSortMenu = ({ currentTarget }: Click) =>
  import('./SortList').then(() => openBelow({ currentTarget }, { template: 'sortlist' }), handleError)

/** The side menus that the user may open. */
export const optionItems = (): MenuItem[] => {
  // Account box entries are reshaped into popover items here, with the name serving as the id as
  // well.
  const items = AccountBox.getItems().map(({ name, icon, href, sideNav }) => ({
    id: name,
    name: t(name),
    icon,
    // The `!` relies on every entry without a `sideNav` having an `href`.
    action: () => (sideNav ? openSideMenu(sideNav) : router.go(href!)),
  }))
  // The header also calls this to decide whether to offer the Options button, so the conditions
  // behind both lists decide that too.
  return [...items, ...itemsOf(sidebarMenus.options)]
}

export const openOptionsMenu = (event: Click) =>
  openBelow(event, { popoverClass: 'sidebar-header', columns: [{ groups: [{ items: optionItems() }] }] })
