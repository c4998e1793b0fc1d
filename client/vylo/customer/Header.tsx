/*
 * Draws the bar at the top: the user's avatar, which opens the account menu, and the title of the
 * open tab. The menu is built at each press, so its texts are in the language of that moment.
 */
import { ownUser } from '../../foundation/data/collections'
import type { Status } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { router } from '../../platform/router'
import { AccountBox } from '../../shell/drawer/accountBox'
import type { Click } from '../../shell/drawer/sidebarMenus'
import { askToLogOut } from '../../shell/login/logOut'
import type { MenuItem } from '../../shell/overlays/popover'
import { openBelow } from '../../sidebar/headerMenus'
import { changeOrganization } from '../navigation'
import type { Tab } from './names'
import { Person } from './Person'

/**
 * Keys of texts, which the heading translates as it draws, so that it can follow a change of
 * language.
 */
const titles = { home: 'FIDUCIARY', discussions: 'DISCUSSIONS', discover: 'DISCOVER', news: 'NEWS' }

/**
 * The name is a text key, by default the status itself. "offline" is shown as "invisible", while
 * the status that is sent and the colour of the circle stay "offline".
 */
const statusItem = (status: Status, name: string = status): MenuItem => ({
  name: t(name),
  icon: 'circle',
  modifier: status,
  // The hook runs only after the status has been set. A failure ends in the empty handler, without
  // which the rejection would go unhandled.
  action: () =>
    AccountBox.setStatus(status).then(
      () => callbacks.run('userStatusManuallySet', status),
      // The error has been shown.
      () => {},
    ),
})

const openAccountMenu = (event: Click) => {
  const statuses = [statusItem('online'), statusItem('away'), statusItem('busy'), statusItem('offline', 'invisible')]
  const items: MenuItem[] = [
    { id: 'account', name: t('My_Account'), icon: 'user', action: () => router.go('account') },
    { id: 'organization', name: t('CHANGE_ORGANIZATION'), icon: 'discover', action: changeOrganization },
    { id: 'logout', name: t('Logout'), icon: 'sign-out', action: askToLogOut },
  ]
  openBelow(event, {
    popoverClass: 'sidebar-header',
    columns: [{ groups: [{ title: t('User'), items: statuses }, { items }] }],
  })
}

export const Header = (props: { currentTab: Tab }) => (
  <header class="customer-bar">
    <button type="button" aria-label={t('My_Account')} aria-haspopup="menu" onClick={openAccountMenu}>
      <Person username={ownUser()?.username} userId={ownUser()?._id} />
    </button>
    <h1 class="pn-line">{t(titles[props.currentTab])}</h1>
  </header>
)
