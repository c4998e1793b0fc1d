import { accounts } from '../platform/accounts'
import { startKeepingFocus } from '../platform/keepFocus'
import { router } from '../platform/router'
import { startPageClicks } from './document/pageClicks'
import { startPageKeys } from './document/pageKeys'
import { modal } from './overlays/modal'
import { popover } from './overlays/popover'
import { closeToasts } from './overlays/toasts'
import './pages/Home'
import './pages/RoomNotFound'

/** The part of the shell that the sign-in page doesn't need. */
export const registerChatShell = () => {
  startPageKeys()
  startPageClicks()
  startKeepingFocus()
  router.onBackOrForward(modal.dismissAll)
  accounts.onLogout(() => popover.close())
  accounts.onLogout(closeToasts)
}
