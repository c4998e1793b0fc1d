import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { retry } from '../../platform/retry'

interface GlobalEvent {
  eventName: string
  data: unknown
}

const tellOuterPage = (event: GlobalEvent) => {
  try {
    parent.postMessage(event, settings.get('Iframe_Integration_send_target_origin')?.trim() ?? '')
  } catch (error) {
    // An invalid origin must not break the action that fired the event.
    console.error('Iframe_Integration_send_target_origin', error)
  }
}

/** In their order, until the settings have arrived. */
const waiting: GlobalEvent[] = []

const send = () => {
  const enabled = settings.get('Iframe_Integration_send_enable')
  if (enabled === undefined) return
  for (const event of waiting.splice(0)) if (enabled) tellOuterPage(event)
}

autorun(send)

/** Fires an event in this page and, if the server allows it, posts it to the embedding page. */
export const fireGlobalEvent = (eventName: string, data?: unknown) => {
  dispatchEvent(new CustomEvent(eventName, { detail: data }))
  waiting.push({ eventName, data })
  nonreactive(send)
}

/** Listens for the commands of the embedding page. What runs them loads with the first. */
export const startExternalCommands = () =>
  addEventListener('message', async (event) => {
    if (event.data?.externalCommand) (await retry(() => import('./externalCommands'))).runCommand(event)
  })

/** What the other site returns for a signed-in user: its own token, or one of this server. */
interface Tokens {
  token?: string
  loginToken?: string
}

/** Signs in users who are signed in on another site, or shows that site's sign-in page in place of ours. */
export class IframeLogin {
  enabled = false
  iframeUrl?: string
  apiUrl?: string
  apiMethod?: string
  readonly reactiveEnabled = new ReactiveVar(false)
  /** The sign-in page to show, once it is known that nobody is signed in there. */
  readonly reactiveIframeUrl = new ReactiveVar<string | undefined>(undefined)

  constructor() {
    autorun((waiting) => {
      const enabled = settings.get('Accounts_iframe_enabled')
      this.enabled = enabled === true
      this.reactiveEnabled.set(this.enabled)
      this.iframeUrl = settings.get('Accounts_iframe_url')
      this.apiUrl = settings.get('Accounts_Iframe_api_url')
      this.apiMethod = settings.get('Accounts_Iframe_api_method')
      if (enabled === false) waiting.stop()
      if (!this.#ready()) return
      waiting.stop()
      if (!accounts.stored()) this.tryLogin().catch(() => {})
    })
  }

  #ready() {
    return this.enabled && this.iframeUrl && this.apiUrl && this.apiMethod
  }

  async tryLogin() {
    if (!this.#ready()) return
    console.log('tryLogin')
    try {
      const answer = await fetch(this.apiUrl!, { method: this.apiMethod, credentials: 'include' })
      if (!answer.ok) throw new Error(answer.statusText || String(answer.status))
      const tokens: Tokens | null = await answer.json()
      if (!tokens?.token && !tokens?.loginToken) return this.#showPage()
      await this.loginWithToken(tokens)
      this.reactiveIframeUrl.set(undefined)
    } catch (error) {
      this.#showPage()
      throw error
    }
  }

  #showPage() {
    const address = this.iframeUrl!
    const desktopShell = navigator.userAgent.includes('Electron')
    this.reactiveIframeUrl.set(desktopShell ? `${address}${address.includes('?') ? '&' : '?'}client=electron` : address)
  }

  async loginWithToken(given: string | Tokens) {
    if (!this.enabled) return
    console.log('loginWithToken')
    const { token, loginToken } = typeof given === 'string' ? { token: given } : given
    if (loginToken) await accounts.loginWithToken(loginToken)
    else await accounts.login({ iframe: true, token })
  }
}

export const iframeLogin = new IframeLogin()
