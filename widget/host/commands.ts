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

/** A page may tell of its guest first and name another one right after: then it was the newcomer that it told of. */
const waitForToken = () => pause(50)

/** What the page has told of its guest in that moment. */
let told: Guest = {}

const tellOfGuest = async (fields: Guest) => {
  const own = (told = { ...told, ...fields })
  await waitForToken()
  if (told !== own) return
  told = {}
  rememberGuest(own)
  await whenIdentified()
  // Another visitor may have come meanwhile, or the page have told something newer.
  const current = Object.entries(own).filter(([name, value]) => state.iframe.guest[name as keyof Guest] === value)
  if (!state.user || current.length === 0) return
  const guest: Guest = Object.fromEntries(current)
  if ('department' in guest) guest.department = departmentId(guest.department) ?? ''
  await grantVisitor({}, guest)
  await loadConfig()
}

const commands = {
  pageVisited({ change, title, location: { href } }: PageVisit) {
    if (change === 'url') processRequest(href)
    return api.sendVisitorNavigation(state.room?._id, { change, title, location: { href } })
  },
  async setCustomField(key: string, value: unknown, overwrite?: boolean) {
    await waitForToken()
    setCustomField(key, value, overwrite)
  },
  setTheme(theme?: Theme | null) {
    const { color, fontColor, iconColor } = theme ?? {}
    updateIframe({ theme: { color, fontColor, iconColor } })
  },
  setDepartment: (idOrName?: unknown) => tellOfGuest({ department: asText(idOrName) }),
  clearDepartment: () => tellOfGuest({ department: '' }),
  setExpanded: (expanded = false) => setState({ expanded }),
  setGuestToken(value?: unknown) {
    const token = asText(value)
    if (token && token !== state.token) return switchVisitor(token)
  },
  setGuestName: (name?: unknown) => tellOfGuest({ name: asText(name) }),
  setGuestEmail: (email?: unknown) => tellOfGuest({ email: asText(email) }),
  registerGuest(guest: Record<string, unknown> | null = {}) {
    if (!guest || typeof guest !== 'object') return
    const { token, ...fields }: Record<string, unknown> = { ...told, ...guest }
    told = {}
    for (const name of ['name', 'email', 'department']) if (name in fields) fields[name] = asText(fields[name])
    // Many a shop names its customer anew on each page. What he has typed himself doesn't count: it may be the next one.
    const isSame = fields.email && fields.email === state.iframe.guest.email
    return switchVisitor(asText(token) || (isSame ? state.token : createToken()), fields)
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

export const receiveHostCommands = () =>
  addEventListener('message', async ({ source, data }) => {
    if (source !== parent || source === window) return
    try {
      await dispatch(commands, data)
    } catch (failure) {
      // Commands have no reply. The console is the one place where the site's developer can learn of a failure.
      console.warn(`Parlonet: ${data.fn} failed`, failure)
    }
  })
