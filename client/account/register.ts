/*
 * Connects the account area to the rest of the client: its templates, the entries of its own menu,
 * its route, and the entry in the user's sidebar menu that leads to it. The pages are named here
 * but imported through functions, so registering them doesn't load their code.
 */
import { settings } from '../foundation/settings'
import { hasAllPermission } from '../foundation/users/permissions'
import { router } from '../platform/router'
import { templatesFrom } from '../platform/templates'
import { sidebarMenus } from '../shell/drawer/sidebarMenus'
import { accountMenu } from './accountMenu'
import { openAccountPage } from './openAccountPage'

/**
 * The conditions are functions, so they read settings and permissions when asked rather than at
 * registration, when these may not have arrived.
 */
const registerMenu = () => {
  accountMenu.add({ id: 'preferences', order: 10, name: 'Preferences', icon: 'customize' })
  accountMenu.add({
    id: 'profile',
    order: 20,
    name: 'Profile',
    icon: 'user',
    // The strict comparison treats a setting that isn't loaded as switched off.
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
  // "/account" alone opens the preferences, and "/account/Profile" the same page as
  // "/account/profile", because the group is put in lower case.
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
