import { settings } from '../../foundation/settings'
import { autorun, computed } from '../../platform/reactivity'
import { gate } from '../gate'

declare global {
  interface Window {
    /** The tag manager's event queue. */
    dataLayer?: object[]
  }
}

/** Runs the administrator's script for a moment. A failing script doesn't affect the client. */
export const runCustomScript = (moment: 'Logged_In' | 'Logged_Out' | 'On_Logout') => {
  const code = settings.get(`Custom_Script_${moment}`)?.trim()
  if (!code) return
  const script = document.createElement('script')
  script.textContent = code
  document.head.append(script)
  script.remove()
}

/** The container loads further scripts, so it is loaded only once, even if the setting changes. */
const loadTagManager = () => {
  autorun((waiting) => {
    const id = settings.get('GoogleTagManager_id')?.trim()
    if (!id) return
    waiting.stop()
    // A message's row may be the global of this name.
    if (!Array.isArray(window.dataLayer)) window.dataLayer = []
    window.dataLayer.push({ 'gtm.start': Date.now(), event: 'gtm.js' })
    const script = document.createElement('script')
    script.async = true
    script.src = `https://www.googletagmanager.com/gtm.js?id=${encodeURIComponent(id)}`
    document.head.append(script)
  })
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
  loadTagManager()
}
