import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { capitalised } from '../platform/capitalised'
import { autorun, computed, session } from '../platform/reactivity'
import type { TemplateName } from '../platform/templates'
import { drawMain } from '../shell/document/page'
import { openSideMenu } from '../shell/drawer/SideNav'
import { gate } from '../shell/gate'
import { goHome } from '../shell/layoutSwitch'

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
