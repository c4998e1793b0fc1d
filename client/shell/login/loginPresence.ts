import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'

let timer: ReturnType<typeof setTimeout> | undefined

/** Disconnects a sign-in page that was left open, until the user returns to it. */
export const LoginPresence = {
  /** How long the window may be without focus, in ms. 0 means no limit. */
  awayTime: 600_000,

  start() {
    addEventListener('focus', () => {
      LoginPresence.stopTimer()
      LoginPresence.connect()
    })
    addEventListener('blur', LoginPresence.startTimer)
    if (!document.hasFocus()) LoginPresence.startTimer()
  },

  startTimer() {
    LoginPresence.stopTimer()
    if (LoginPresence.awayTime) timer = setTimeout(LoginPresence.disconnect, LoginPresence.awayTime)
  },

  stopTimer: () => clearTimeout(timer),

  disconnect() {
    if (!accounts.userId() && settings.get('Accounts_AllowAnonymousRead') !== true) realtime.disconnect()
  },

  connect() {
    if (realtime.status().status === 'offline') realtime.connect()
  },
}
