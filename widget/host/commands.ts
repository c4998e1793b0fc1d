import { setCustomField } from '../conversation/customFields'
import { processRequest } from '../conversation/triggers'
import { chooseLocale } from '../languages/translate'
import { api } from '../server/api'
import { grantVisitor, identify, loadConfig, whenIdentified } from '../server/config'
import { pause } from '../state/pause'
import { type State, setState, state } from '../state/store'
import { createToken } from '../state/token'
import { departmentId, nextVisitor } from '../state/visitor'
import { parentCall } from './bridge'
import { dispatch, type Guest, type PageVisit, type Theme } from './protocol'
import { maximize, minimize } from './window'

const updateIframe = (changes: Partial<State['iframe']>) => setState({ iframe: { ...state.iframe, ...changes } })

const rememberGuest = (fields: Guest) => updateIframe({ guest: { ...state.iframe.guest, ...fields } })

/** Whatever the page's own records hold, the server takes texts only. */
const asText = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : undefined)

/** With `fields`, the visitor is registered too. */
const switchVisitor = (token: string, fields?: Guest) => {
  if (token !== state.token) nextVisitor(token)
  if (fields) rememberGuest(fields)
  return identify(fields)
}

const updateGuest = async (fields: Guest) => {
  rememberGuest(fields)
  await whenIdentified()
  // Another visitor may have come meanwhile, or the page have told something newer.
  const isCurrent = Object.entries(fields).every(([name, value]) => state.iframe.guest[name as keyof Guest] === value)
  if (!state.user || !isCurrent) return
  if ('department' in fields) fields = { department: departmentId(fields.department) ?? '' }
  await grantVisitor(fields)
  await loadConfig()
}

const commands = {
  pageVisited({ change, title, location: { href } }: PageVisit) {
    if (change === 'url') processRequest(href)
    return api.sendVisitorNavigation(state.room?._id, { change, title, location: { href } })
  },
  setCustomField,
  setTheme(theme?: Theme | null) {
    const { color, fontColor, iconColor } = theme ?? {}
    updateIframe({ theme: { color, fontColor, iconColor } })
  },
  setDepartment: (idOrName?: unknown) => updateGuest({ department: asText(idOrName) }),
  clearDepartment: () => updateGuest({ department: '' }),
  setExpanded: (expanded = false) => setState({ expanded }),
  setGuestToken(value?: unknown) {
    const token = asText(value)
    if (token && token !== state.token) return switchVisitor(token)
  },
  setGuestName: (name?: unknown) => updateGuest({ name: asText(name) }),
  setGuestEmail: (email?: unknown) => updateGuest({ email: asText(email) }),
  registerGuest(guest: Record<string, unknown> | null = {}) {
    if (!guest || typeof guest !== 'object') return
    const { token, ...fields } = guest
    for (const name of ['name', 'email', 'department']) if (name in fields) fields[name] = asText(fields[name])
    return switchVisitor(asText(token) || createToken(), fields)
  },
  setLanguage(language?: string) {
    updateIframe({ language })
    // Also if it is the last wish again, whose table may have failed to load.
    return chooseLocale()
  },
  showWidget() {
    updateIframe({ visible: true })
    parentCall('showWidget')
  },
  hideWidget() {
    updateIframe({ visible: false })
    parentCall('hideWidget')
  },
  minimizeWidget: minimize,
  maximizeWidget: maximize,
}

export type HostCommand = keyof typeof commands

/**
 * A page may tell of its guest first and give the token right after. These commands let it overtake them, or what they
 * tell of the newcomer would go to the last visitor's record.
 */
const patient = ['setGuestName', 'setGuestEmail', 'setDepartment', 'clearDepartment', 'setCustomField']

export const receiveHostCommands = () =>
  addEventListener('message', async ({ source, data }) => {
    if (source !== parent || source === window) return
    try {
      if (patient.includes(data?.fn)) await pause(50)
      await dispatch(commands, data)
    } catch (failure) {
      // Commands have no reply. The console is the one place where the site's developer can learn of a failure.
      console.warn(`Parlonet: ${data.fn} failed`, failure)
    }
  })
