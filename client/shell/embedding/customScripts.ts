import { callbacks } from '../../foundation/hooks'
import { settings } from '../../foundation/settings'
import { autorun, computed } from '../../platform/reactivity'
import { gate } from '../gate'

declare global {
  interface Window {
    /** What the tag manager is to hear of. */
    dataLayer?: object[]
  }
}

/** A script that fails does so on its own. */
const run = (setting: `Custom_Script_${'Logged_In' | 'Logged_Out' | 'On_Logout'}`) => {
  const code = settings.get(setting)?.trim()
  if (!code) return
  const script = document.createElement('script')
  script.textContent = code
  document.head.append(script)
  script.remove()
}

/** Its container brings scripts of its own, so it is loaded once, whatever the setting says later. */
const loadTagManager = () => {
  autorun((waiting) => {
    const id = settings.get('GoogleTagManager_id')?.trim()
    if (!id) return
    waiting.stop()
    window.dataLayer ??= []
    window.dataLayer.push({ 'gtm.start': Date.now(), event: 'gtm.js' })
    const script = document.createElement('script')
    script.async = true
    script.src = `https://www.googletagmanager.com/gtm.js?id=${encodeURIComponent(id)}`
    document.head.append(script)
  })
}

/** Runs what the administrator wants to happen around logins, such as the code of a service that counts visits. */
export const startCustomScripts = () => {
  const side = computed(() => {
    const place = gate()
    if (place === 'loading' || place === 'setup') return undefined
    return place === 'login' ? 'Out' : 'In'
  })
  autorun(() => {
    const now = side()
    if (now) run(`Custom_Script_Logged_${now}`)
  })
  callbacks.add(
    'afterLogoutCleanUp',
    () => run('Custom_Script_On_Logout'),
    callbacks.priority.LOW,
    'custom-script-on-logout',
  )
  loadTagManager()
}
