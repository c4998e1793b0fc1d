import { ownUser } from '../foundation/data/collections'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { router } from '../platform/router'
import { hasTemplate } from '../platform/templates'
import { AccountBox } from '../shell/drawer/accountBox'
import { logOut } from '../shell/login/logOut'
import { modal } from '../shell/overlays/modal'
import type { MenuItem } from '../shell/overlays/popover'
import { type Click, goTo, openBelow, openForm, openSideMenu } from './headerMenus'
import './status/EditStatus'
import { type StatusChoice, userStatus } from './status/userStatus'

/** A status that an administrator has made is known by its name, the usual ones by their colour alone. */
const choose = async ({ name, localizeName, statusType }: StatusChoice) => {
  const type = statusType || ownUser()!.status!
  const text = localizeName ? '' : name
  await AccountBox.setStatus(type, settings.get('Accounts_AllowUserStatusMessageChange') ? text : undefined)
  callbacks.run('userStatusManuallySet', type)
}

const statusItems = (): MenuItem[] =>
  [...userStatus.list.values()].map((choice) => ({
    name: choice.localizeName ? t(choice.name) : choice.name,
    icon: 'circle',
    modifier: choice.statusType || ownUser()!.status,
    // Why it failed has been told.
    action: () => choose(choice).catch(() => {}),
  }))

const pages = (): (MenuItem | false)[] => [
  { id: 'home', name: t('Home'), icon: 'flag', action: () => goTo('home') },
  hasTemplate('accountFlex') && {
    id: 'account',
    name: t('My_Account'),
    icon: 'user',
    action() {
      openSideMenu('accountFlex')
      router.go('account')
    },
  },
  router.has('organization') && {
    id: 'organization',
    name: t('CHANGE_ORGANIZATION'),
    icon: 'discover',
    action: () => goTo('organization'),
  },
  { id: 'logout', name: t('Logout'), icon: 'sign-out', action: logOut },
  router.has('about') && { id: 'about', name: t('About'), icon: 'info-circled', action: () => goTo('about') },
]

/** Opens what people can do about themselves. */
export const openUserMenu = (event: Click) => {
  const { name, username, status = 'offline', statusText } = ownUser()!
  const now = { name: statusText || t(status), icon: 'circle', modifier: status }
  const edit = {
    id: 'edit-status',
    name: t('Edit_Status'),
    icon: 'edit',
    action: () => openForm('Edit_Status', 'editStatus', { onSave: modal.close }),
  }
  openBelow(event, {
    popoverClass: 'sidebar-header',
    columns: [
      {
        groups: [
          { title: name ?? username, items: [now] },
          { title: t('User'), items: [...statusItems(), edit] },
          { items: pages().filter((item) => item !== false) },
        ],
      },
    ],
  })
}
