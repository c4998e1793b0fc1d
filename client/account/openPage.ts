import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { autorun, session } from '../platform/reactivity'
import { router } from '../platform/router'
import { whenDrawn } from '../platform/templates'
import { openSideMenu } from '../shell/drawer/SideNav'

/**
 * Opens the account's menu beside a page, or leaves a page that the administrator has switched off. A visitor who may
 * read without a login has no account, and is asked to log in.
 */
export const openPage = (allowedBy?: 'Accounts_AllowUserProfileChange' | 'Accounts_AllowUserAvatarChange') => {
  // The login may also end while the page is open.
  autorun(() => {
    if (!accounts.userId()) session.set('forceLogin', true)
  })
  whenDrawn(() => {
    if (!accounts.userId()) return
    if (allowedBy && !settings.get(allowedBy)) router.go('home', {}, {}, { replace: true })
    else openSideMenu('accountFlex')
  })
}
