import { accounts } from '../../platform/accounts'
import { modal } from './modal'
import { closeErrorToasts } from './toasts'

/** How much of the page a phone's keyboard covers, for the styles. */
const measureKeyboard = ({ height, offsetTop, scale }: VisualViewport) => {
  // Pinch zoom also shrinks the viewport, and must not count as a keyboard.
  const covered = scale > 1 ? 0 : Math.max(0, innerHeight - offsetTop - height)
  document.documentElement.style.setProperty('--keyboard', `${covered}px`)
}

/** Closes dialogs and toasts at logout, and keeps dialogs above a phone's keyboard. */
export const startOverlays = () => {
  // They refer to earlier, failed login attempts.
  accounts.onLogin(closeErrorToasts)
  accounts.onLogout(modal.closeAll)
  const { visualViewport } = window
  for (const event of ['resize', 'scroll']) {
    visualViewport?.addEventListener(event, () => measureKeyboard(visualViewport))
  }
}
