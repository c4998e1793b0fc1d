import { settings } from '../../foundation/settings'
import { router } from '../../platform/router'
import { whenDrawn } from '../../platform/templates'
import { openSideMenu } from '../../shell/drawer/SideNav'

/** Opens the account's menu beside a page, or leaves a page that the administrator has switched off. */
export const openPageIf = (setting: 'Accounts_AllowUserProfileChange' | 'Accounts_AllowUserAvatarChange') =>
  whenDrawn(() => (settings.get(setting) ? openSideMenu('accountFlex') : router.go('home', {}, {}, { replace: true })))
