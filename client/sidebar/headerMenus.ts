import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { hasAtLeastOnePermission } from '../foundation/users/permissions'
import { router } from '../platform/router'
import { hasTemplate } from '../platform/templates'
import { call } from '../shell/call'
import { AccountBox } from '../shell/drawer/accountBox'
import { menu } from '../shell/drawer/menu'
import { SideNav } from '../shell/drawer/SideNav'
import { modal } from '../shell/overlays/modal'
import { type MenuItem, type PopoverOptions, popover } from '../shell/overlays/popover'
import { sidebarPreference } from './sectionQuery'

export type Click = MouseEvent & { currentTarget: HTMLElement }

/** Opens a menu under the button that was clicked. */
export const openBelow = ({ currentTarget }: Click, options: PopoverOptions) =>
  popover.open({ currentTarget, offsetVertical: currentTarget.offsetHeight + 10, ...options })

/** It shows at once, and is taken back if the server refuses it. */
export const savePreference = (preference: Record<string, unknown>) =>
  call('saveUserPreferences', preference).catch(() => {})

/** Goes to a page that needs the whole width of a phone. */
export const goTo = (page: string) => {
  menu.close()
  router.go(page)
}

/** Shows the menu of some area in the sidebar, in place of the rooms. */
export const openSideMenu = (name: string) => {
  SideNav.setFlex(name)
  SideNav.openFlex()
}

export const openForm = (title: string, content: string, data: object) =>
  modal.open({ title: t(title), content, data, showConfirmButton: false, confirmOnEnter: false })

const viewModes = { extended: 'th-list', medium: 'list', condensed: 'list-alt' }
type ViewMode = keyof typeof viewModes

const viewMode = () => sidebarPreference<ViewMode>('sidebarViewMode', 'condensed')
export const viewModeIcon = () => viewModes[viewMode()]

export const openViewMenu = (event: Click) => {
  const mode = (name: ViewMode, text: string): MenuItem => ({
    name: t(text),
    icon: viewModes[name],
    modifier: name === viewMode() ? 'bold' : undefined,
    action: () => savePreference({ sidebarViewMode: name }),
  })
  const sidebarHideAvatar = sidebarPreference('sidebarHideAvatar', false)
  const avatars = {
    name: t(sidebarHideAvatar ? 'Show_Avatars' : 'Hide_Avatars'),
    icon: 'user-rounded',
    action: () => savePreference({ sidebarHideAvatar: !sidebarHideAvatar }),
  }
  const modes = [mode('medium', 'Medium'), mode('condensed', 'Condensed')]
  // Only this one shows what was said last.
  if (settings.get('Store_Last_Message')) modes.unshift(mode('extended', 'Extended'))
  openBelow(event, { columns: [{ groups: [{ items: modes }, { items: [avatars] }] }] })
}

const creationForms = [
  { name: 'Direct_Messages', icon: 'lock', title: 'Direct_Messages', content: 'vyloCreateDirectMessages' },
  { name: 'Forum', icon: 'hashtag', title: 'CREATE_A_NEW_FORUM', content: 'createChannel' },
  { name: 'Discussion', icon: 'discussion', title: 'Discussion_title', content: 'CreateDiscussion' },
  { name: 'Service', icon: 'livechat', title: 'SERVICE_CREATE_NEW', content: 'vyloCreateService' },
]

const formsOnOffer = () =>
  creationForms.filter(
    ({ content }) => hasTemplate(content) && (settings.get('Discussion_enabled') || content === 'createChannel'),
  )

export const canCreate = () => hasAtLeastOnePermission(['create-c', 'create-p']) && formsOnOffer().length > 0

/** Where there is nothing to choose from, the form opens at once. */
export const openCreateMenu = (event: Click) => {
  const items = formsOnOffer().map(({ name, icon, title, content }) => ({
    name: t(name),
    icon,
    action: () => openForm(title, content, { onCreate: modal.close }),
  }))
  if (items.length === 1) items[0].action()
  else openBelow(event, { columns: [{ groups: [{ items }] }] })
}

export const openSortMenu = (event: Click) => openBelow(event, { template: 'sortlist' })

const administrationPermissions = [
  'manage-emoji',
  'manage-oauth-apps',
  'manage-outgoing-integrations',
  'manage-incoming-integrations',
  'manage-own-outgoing-integrations',
  'manage-own-incoming-integrations',
  'manage-selected-settings',
  'manage-sounds',
  'view-logs',
  'view-privileged-setting',
  'view-room-administration',
  'view-statistics',
  'view-user-administration',
  'access-setting-permissions',
]

const administration: MenuItem = {
  id: 'administration',
  icon: 'customize',
  action() {
    openSideMenu('adminFlex')
    router.go('admin', { group: 'info' })
  },
}

/** The menus of other areas that this person may use. */
export const optionItems = (): MenuItem[] => {
  const items = AccountBox.getItems().map(({ name, icon, href, sideNav }) => ({
    id: name,
    name: t(name),
    icon,
    action: () => (sideNav ? openSideMenu(sideNav) : router.go(href!)),
  }))
  const mayAdministrate = hasTemplate('adminFlex') && hasAtLeastOnePermission(administrationPermissions)
  return mayAdministrate ? [...items, { ...administration, name: t('Administration') }] : items
}

export const openOptionsMenu = (event: Click) =>
  openBelow(event, { popoverClass: 'sidebar-header', columns: [{ groups: [{ items: optionItems() }] }] })
