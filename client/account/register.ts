import { settings } from '../foundation/settings'
import { hasAllPermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { capitalised } from '../platform/capitalised'
import { autorun, computed, session } from '../platform/reactivity'
import { router } from '../platform/router'
import { type TemplateName, templatesFrom } from '../platform/templates'
import { drawMain } from '../shell/document/page'
import { openSideMenu } from '../shell/drawer/SideNav'
import { sidebarMenus } from '../shell/drawer/sidebarMenus'
import { gate } from '../shell/gate'
import { goHome } from '../shell/layoutSwitch'
import { accountMenu } from './accountMenu'

const pageOf = (group: string) => (group === 'avatar' ? 'avatarPrompt' : `account${capitalised(group)}`) as TemplateName

const switches: Record<string, `Accounts_AllowUser${'Profile' | 'Avatar'}Change` | undefined> = {
  profile: 'Accounts_AllowUserProfileChange',
  avatar: 'Accounts_AllowUserAvatarChange',
}

/**
 * Draws a page with the account's menu beside it, or leaves one that the administrator has switched off. A visitor who
 * may read without a login has no account, and is asked to log in.
 */
export const openAccountPage = (group: string) => {
  drawMain(pageOf(group))
  const isOpen = computed(() => gate() === 'open')
  autorun(() => {
    if (!accounts.userId()) return session.set('forceLogin', true)
    if (!isOpen()) return
    const setting = switches[group]
    if (setting && !settings.get(setting)) goHome(true)
    else openSideMenu('accountFlex')
  })
}

const registerMenu = () => {
  accountMenu.add({ id: 'preferences', order: 10, name: 'Preferences', icon: 'customize' })
  accountMenu.add({
    id: 'profile',
    order: 20,
    name: 'Profile',
    icon: 'user',
    condition: () => settings.get('Accounts_AllowUserProfileChange') === true,
  })
  accountMenu.add({
    id: 'security',
    order: 30,
    name: 'Security',
    icon: 'lock',
    condition: () => settings.get('Accounts_TwoFactorAuthentication_Enabled') === true,
  })
  accountMenu.add({
    id: 'integrations',
    order: 50,
    name: 'Integrations',
    icon: 'code',
    condition: () => settings.get('Webdav_Integration_Enabled') === true,
  })
  accountMenu.add({
    id: 'tokens',
    order: 60,
    name: 'Personal_Access_Tokens',
    icon: 'key',
    condition: () => hasAllPermission('create-personal-access-tokens'),
  })
}

export const registerAccount = () => {
  templatesFrom(() => import('./AccountFlex'), ['accountFlex'])
  templatesFrom(() => import('./preferences/PreferencesPage'), ['accountPreferences'])
  templatesFrom(() => import('./profile/ProfilePage'), ['accountProfile'])
  templatesFrom(() => import('./profile/AvatarPrompt'), ['avatarPrompt'])
  templatesFrom(() => import('./IntegrationsPage'), ['accountIntegrations'])
  templatesFrom(() => import('./TokensPage'), ['accountTokens'])
  registerMenu()
  router.route('/account/:group?', {
    name: 'account',
    fallback: true,
    action: ({ group = 'preferences' }) => openAccountPage(group.toLowerCase()),
  })
  sidebarMenus.user.add({
    id: 'account',
    order: 20,
    name: 'My_Account',
    icon: 'user',
    action: () => router.go('account', { group: 'preferences' }),
  })
}
