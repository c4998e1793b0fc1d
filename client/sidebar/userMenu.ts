/*
 * Fills and opens the popover of the logged-in user. The fixed entries are registered once in a
 * shared menu, while the user, the statuses and that menu are read anew at each opening, so a
 * status added in the meantime shows up the next time. Picking a status saves it first and then
 * tells the callbacks which type was set.
 */
import { ownUser } from '../foundation/data/collections'
import { callbacks } from '../foundation/hooks'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { AccountBox } from '../shell/drawer/accountBox'
import { type Click, goTo, openForm, sidebarMenus } from '../shell/drawer/sidebarMenus'
import { askToLogOut } from '../shell/login/logOut'
import type { MenuItem } from '../shell/overlays/popover'
import { itemsOf, openBelow } from './headerMenus'
import { presentStatus, type StatusChoice, userStatus } from './status/userStatus'

/** A custom status saves its name as the status text; a built-in one saves only its type. */
const choose = async ({ name, localizeName, statusType }: StatusChoice) => {
  // A custom status may come without a type. Then the present one is kept: a user who is "away"
  // stays "away", and one who counts as "offline" gets the default status.
  const type = statusType || presentStatus()
  const text = localizeName ? '' : name
  await AccountBox.setStatus(type, settings.get('Accounts_AllowUserStatusMessageChange') ? text : undefined)
  // A failed save leaves the function before this, so the callbacks hear only of statuses that
  // were saved.
  callbacks.run('userStatusManuallySet', type)
}

const statusItems = (): MenuItem[] =>
  [...userStatus.list.values()].map((choice) => ({
    name: choice.localizeName ? t(choice.name) : choice.name,
    icon: 'circle',
    modifier: choice.statusType || ownUser()!.status,
    // The error has already been shown.
    action: () => choose(choice).catch(() => {}),
  }))

export const registerUserMenu = () => {
  sidebarMenus.user.add({ id: 'home', order: 10, name: 'Home', icon: 'flag', action: () => goTo('home') })
  sidebarMenus.user.add({ id: 'logout', order: 40, name: 'Logout', icon: 'sign-out', action: askToLogOut })
}

/**
 * Needs a logged-in user, since the record is taken apart without a check.
 */
export const openUserMenu = (event: Click) => {
  const { name, username, status = 'offline', statusText } = ownUser()!
  const now: MenuItem = { name: statusText || t(status), icon: 'circle', modifier: status, note: true }
  const edit: MenuItem = {
    id: 'edit-status',
    name: t('Edit_Status'),
    icon: 'edit',
    action: () => openForm('Edit_Status', 'editStatus', (onSave) => ({ onSave })),
  }
  openBelow(event, {
    popoverClass: 'sidebar-header',
    columns: [
      {
        groups: [
          { title: name ?? username, items: [now] },
          { title: t('User'), items: [...statusItems(), edit] },
          { items: itemsOf(sidebarMenus.user) },
          { items: itemsOf(sidebarMenus.about) },
        ].filter(({ items }) => items.length > 0),
      },
    ],
  })
}
