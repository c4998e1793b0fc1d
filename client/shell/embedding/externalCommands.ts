import { lastingQuery } from '../../foundation/chat/roomTypes'
import { type IconName, outsideIcon } from '../../foundation/icons'
import { withoutEndSlash } from '../../foundation/network/addresses'
import { settings } from '../../foundation/settings'
import { LoginServices } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { baseURI, embedder } from '../../platform/host'
import { session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { type Path, router } from '../../platform/router'
import { logOut } from '../login/logOut'

/** Buttons that the embedding page adds to the rooms' headers. */
export interface ToolbarButtons {
  buttons: Record<string, { icon: IconName; i18nTitle: string }>
}

type Fields = Record<string, unknown>

const isText = (value: unknown): value is string => typeof value === 'string'

const toolbarButtons = () => session.get('toolbarButtons')?.buttons ?? {}

/** The function that logs in through a service; some are registered with capitals of their own. */
const loginFunction = (service: string) => {
  const capital = `loginWith${service.charAt(0).toUpperCase()}`
  const { loginFunctions } = accounts
  return loginFunctions[capital + service.slice(1)] ?? loginFunctions[capital + service.slice(1).toLowerCase()]
}

const logInThrough = async ({ service, redirectUrl }: Fields, { source, origin }: MessageEvent) => {
  const login = isText(service) && LoginServices.findOne({ service }) && loginFunction(service)
  if (!login) return
  // This URL receives the login token, so it must be on this site.
  const site = `${withoutEndSlash(settings.get('Site_Url') || baseURI)}/`
  const response = await login({
    redirectUrl: isText(redirectUrl) && redirectUrl.startsWith(site) ? redirectUrl : site,
  }).catch((error) => error)
  source?.postMessage({ event: 'custom-oauth-callback', response }, { targetOrigin: origin })
}

const commands: Record<string, (fields: Fields, event: MessageEvent) => unknown> = {
  go({ path }) {
    if (!isText(path) || !path.trim()) return console.error('`path` not defined')
    // The client's own events name paths with the server's prefix. The router adds it where it is missing.
    const { pathname, searchParams } = new URL(`http://site/${path.trim().replace(/^\/+/, '')}`)
    router.go(pathname as Path, {}, { ...lastingQuery(), ...Object.fromEntries(searchParams) })
  },

  'set-user-status'({ status }) {
    if (isText(status)) realtime.call('setUserStatus', status).catch(() => {})
  },

  'call-custom-oauth-login': logInThrough,

  async 'login-with-token'({ token }) {
    if (!isText(token)) return
    const error = await accounts.loginWithToken(token).catch((error) => error)
    console.log('Iframe command [login-with-token]: result', error)
  },

  logout: logOut,

  'set-toolbar-button'({ id, icon, label }) {
    if (!isText(id) || !isText(icon) || !isText(label)) return
    session.set('toolbarButtons', {
      buttons: { ...toolbarButtons(), [id]: { icon: outsideIcon(icon), i18nTitle: label } },
    })
  },

  'remove-toolbar-button'({ id }) {
    const { [String(id)]: _, ...buttons } = toolbarButtons()
    session.set('toolbarButtons', { buttons })
  },
}

const isAllowed = (origin: string) => {
  const allowed = settings.get('Iframe_Integration_receive_origin') ?? ''
  return allowed === '*' || allowed.split(',').some((entry) => entry.trim() === origin)
}

/** Runs a command from the embedding page, if the server allows its origin. */
export const runCommand = (event: MessageEvent) => {
  // Frames in this page, such as the player of a link, may have any origin. So may a page that has opened this one.
  if (event.source !== embedder && event.source !== window) return
  const name = event.data?.externalCommand
  if (settings.get('Iframe_Integration_receive_enable') !== true || !isText(name)) return
  if (!isAllowed(event.origin)) return console.error('Origin not allowed', event.origin)
  if (Object.hasOwn(commands, name)) commands[name](event.data, event)
}
