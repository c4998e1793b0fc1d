import { settings } from '../../foundation/settings'
import { autorun, computed } from '../../platform/reactivity'
import { gate } from '../gate'

/** Runs the administrator's script for a moment. A failing script doesn't affect the client. */
export const runCustomScript = (moment: 'Logged_In' | 'Logged_Out' | 'On_Logout') => {
  const code = settings.get(`Custom_Script_${moment}`)?.trim()
  if (!code) return
  const script = document.createElement('script')
  script.textContent = code
  document.head.append(script)
  script.remove()
}

/** Runs the administrator's custom scripts for each side of the login, such as analytics code. */
export const startCustomScripts = () => {
  const side = computed(() => {
    const place = gate()
    if (place === 'loading' || place === 'setup') return undefined
    return place === 'login' ? 'Out' : 'In'
  })
  autorun(() => {
    const now = side()
    if (now) runCustomScript(`Logged_${now}`)
  })
}
