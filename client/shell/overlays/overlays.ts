import { accounts } from '../../platform/accounts'
import { alerts } from './alerts'
import { modal } from './modal'
import { closeErrorToasts } from './toasts'

/** How much of the page a phone's keyboard covers, for the styles. */
const measureKeyboard = ({ height, offsetTop, scale }: VisualViewport) => {
  // Whoever has zoomed in sees less of the page for another reason.
  const covered = scale > 1 ? 0 : Math.max(0, innerHeight - offsetTop - height)
  document.documentElement.style.setProperty('--keyboard', `${covered}px`)
}

/** Dialogs and notices go with the login that opened them, and dialogs stay above the keyboard of a phone. */
export const startOverlays = () => {
  // They are about the attempts before.
  accounts.onLogin(closeErrorToasts)
  accounts.onLogout(() => {
    modal.closeAll()
    alerts.close(false)
  })
  const { visualViewport } = window
  for (const event of ['resize', 'scroll']) {
    visualViewport?.addEventListener(event, () => measureKeyboard(visualViewport))
  }
}
