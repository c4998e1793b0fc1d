import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { type Registered, Registry } from '../../platform/registry'
import { type RouteName, router } from '../../platform/router'
import type { TemplateName } from '../../platform/templates'
import { guardText } from '../forms/guardText'
import { modal } from '../overlays/modal'
import { menu } from './menu'

export type Click = MouseEvent & { currentTarget: HTMLElement }

interface MenuEntry extends Registered {
  /** Its translation key. */
  name: string
  icon: IconName
  action: () => unknown
}

export interface HeaderButton extends Omit<MenuEntry, 'action'> {
  hasPopup?: boolean
  /** While this holds, the button is hidden, but has its place already. */
  isWaiting?: () => boolean
  action: (event: Click) => unknown
}

/** What features add to the sidebar's header. */
export const sidebarMenus = {
  /** The sidebar's own are Search at 10, View mode at 30, Sort at 40, Create new at 50 and Options at 70. */
  buttons: new Registry<HeaderButton>(),
  create: new Registry<MenuEntry>(),
  /** The user menu's group below the statuses, with Home at 10 and Logout at 40. */
  user: new Registry<MenuEntry>(),
  /** A last group of the user menu. */
  about: new Registry<MenuEntry>(),
  /** Below the items of `AccountBox`. */
  options: new Registry<MenuEntry>(),
}

/** Goes to a page that needs the whole width of a phone. */
export const goTo = (page: RouteName) => {
  menu.close()
  router.go(page)
}

/**
 * Opens a dialog whose content has its own buttons, and is given the function that closes it. Before a text that was
 * typed there goes, the user is asked.
 */
export const openForm = (title: string, content: TemplateName, dataFor: (close: () => void) => object) => {
  const dialog = modal.open({
    title: t(title),
    content,
    data: dataFor(() => dialog.close()),
    showConfirmButton: false,
    confirmOnEnter: false,
    mayClose() {
      guard.ask(() => dialog.close())
      return false
    },
    onClosed: () => guard.end(),
  })
  const guard = guardText(dialog)
  return dialog
}
