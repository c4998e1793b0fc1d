/*
 * Starts the page keys and connects the overlays to the router and the accounts: Back or Forward
 * dismisses dialogs, and a logout closes the popover and the toasts.
 */
import { accounts } from '../platform/accounts'
import { router } from '../platform/router'
import { startPageKeys } from './document/pageKeys'
import { opening } from './overlays/keptKeys'
import { modal } from './overlays/modal'
import { popover } from './overlays/popover'
import { closeToasts } from './overlays/toasts'
import './pages/Home'

/** The part of the shell that the sign-in page doesn't need. */
export const registerChatShell = () => {
  startPageKeys()
  router.onBackOrForward(modal.dismissAll)
  router.onArrival(opening)
  accounts.onLogout(() => popover.close())
  accounts.onLogout(closeToasts)
}
