import { setCustomField } from '../conversation/customFields'
import { processRequest } from '../conversation/triggers'
import { api } from '../server/api'
import { grantVisitor, loadConfig, noRoom } from '../server/config'
import { type State, setState, state } from '../state/store'
import { createToken } from '../state/token'
import { parentCall } from './bridge'
import { dispatch, type Guest, type PageVisit, type Theme } from './protocol'
import { maximize, minimize } from './window'

const updateIframe = (changes: Partial<State['iframe']>) => setState({ iframe: { ...state.iframe, ...changes } })

const rememberGuest = (fields: Guest) => updateIframe({ guest: { ...state.iframe.guest, ...fields } })

const register = (guest: Guest) => grantVisitor(guest).then(loadConfig)

/** The last visitor's chat goes at once. Their record goes when the new one has been loaded, or could not be. */
const switchVisitor = async (token: string, load: () => Promise<void>) => {
  if (token === state.token) return load()
  setState({ token, presence: undefined, ...(state.room && noRoom) })
  try {
    await load()
  } catch (failure) {
    if (state.user?.token !== state.token) setState({ user: undefined })
    throw failure
  }
}

const updateGuest = (fields: Guest) => {
  rememberGuest(fields)
  return state.user && register(fields)
}

const departmentId = (idOrName?: string) =>
  state.config.departments.find(({ _id, name }) => _id === idOrName || name === idOrName)?._id ?? ''

const commands = {
  pageVisited({ change, title, location: { href } }: PageVisit) {
    if (change === 'url') processRequest(href)
    return api.sendVisitorNavigation(state.room?._id, { change, title, location: { href } })
  },
  setCustomField,
  setTheme: ({ color, fontColor, iconColor }: Theme = {}) => updateIframe({ theme: { color, fontColor, iconColor } }),
  setDepartment: (idOrName?: string) => updateGuest({ department: departmentId(idOrName) }),
  clearDepartment: () => updateGuest({ department: '' }),
  setExpanded: (expanded = false) => setState({ expanded }),
  setGuestToken(token?: string) {
    if (!token || token === state.token) return
    rememberGuest({ token })
    return switchVisitor(token, loadConfig)
  },
  setGuestName: (name?: string) => updateGuest({ name }),
  setGuestEmail: (email?: string) => updateGuest({ email }),
  registerGuest(guest: Guest = {}) {
    if (typeof guest !== 'object') return
    if (guest.department) rememberGuest({ department: departmentId(guest.department) })
    const token = guest.token || createToken()
    // The host's earlier token must not bring the earlier visitor back.
    if (state.iframe.guest.token) rememberGuest({ token })
    return switchVisitor(token, () => register({ ...guest, token }))
  },
  setLanguage: (language?: string) => updateIframe({ language }),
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
