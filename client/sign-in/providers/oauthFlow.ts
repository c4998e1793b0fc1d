import { t } from '../../foundation/language/texts'
import { type LoginService, throughProxy } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { absoluteURL } from '../../platform/host'
import { randomId } from '../../platform/random'
import { session } from '../../platform/reactivity'
import { sessionStore } from '../../platform/storage'
import { untilBackFrom } from '../../platform/whenClosed'
import { isArriving } from '../../shell/login/addressLogin'
import { leaveFor, openPopup, showFailure } from './outside'
import { pendingKey } from './pendingKey'

/**
 * The OAuth flow: the provider redirects to the server's `_oauth/<service>` with a code and our `state`. The server
 * redeems the code and serves a page that passes back an `Answer`: from a popup by a message to the opener, or on the
 * broadcast channel `answerKey` if the provider has cut it off from that; after a redirect through session storage. An
 * answer is accepted only with the token that this page generated.
 */

export interface OAuthState {
  loginStyle: 'popup' | 'redirect'
  credentialToken: string
  redirectUrl?: string
}

interface Answer {
  credentialToken: string
  credentialSecret?: string
  error?: string
}

export type OAuthOptions = Partial<Pick<OAuthState, 'loginStyle' | 'redirectUrl'>>

const answerKey = 'pn-oauth-answer'

const base64url = (text: string) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(text)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')

const logIn = async ({ credentialToken, credentialSecret, error }: Answer) => {
  if (!credentialSecret) throw new Error(error || t('Login_not_completed'))
  await accounts.login({ oauth: { credentialToken, credentialSecret } })
  session.set('forceLogin', false)
}

/** The answer to one attempt, whichever way it comes first. There may never be one. */
const answerFrom = (popup: Window, credentialToken: string) =>
  new Promise<Answer>((resolve) => {
    const received = new AbortController()
    const channel = new BroadcastChannel(answerKey)
    const receive = (answer: Answer | undefined) => {
      if (answer?.credentialToken !== credentialToken) return
      received.abort()
      channel.close()
      resolve(answer)
    }
    channel.onmessage = ({ data }) => receive(data)
    const { signal } = received
    const listen = ({ source, origin, data }: MessageEvent) => {
      if (source !== popup || origin !== new URL(absoluteURL()).origin) return
      receive(data)
      // A different token belongs to another login attempt.
      if (data?.credentialToken) popup.close()
    }
    addEventListener('message', listen, { signal })
  })

const logInByPopup = async (loginUrl: string, credentialToken: string) => {
  const user = accounts.userId()
  const popup = openPopup(loginUrl, 900, 450)
  const answered = answerFrom(popup, credentialToken)
  const answer = await Promise.race([answered, untilBackFrom(popup)])
  if (answer) return logIn(answer)
  // The popup may still be open behind this page.
  answered.then((late) => (accounts.userId() === user ? logIn(late) : undefined)).catch(showFailure)
  throw new Error(t('Login_not_completed'))
}

/** `addressFor` builds the address of the provider's authorize page. */
export const runOAuth = async (
  { service, loginStyle: configuredStyle }: LoginService,
  options: OAuthOptions,
  addressFor: (redirectUri: string, state: string) => string,
) => {
  const loginStyle = options.loginStyle ?? configuredStyle ?? 'popup'
  const credentialToken = randomId(43)
  const redirectUrl = loginStyle === 'redirect' ? (options.redirectUrl ?? location.href) : undefined
  const state = base64url(JSON.stringify({ loginStyle, credentialToken, redirectUrl } satisfies OAuthState))
  const redirectUri = absoluteURL(`_oauth/${encodeURIComponent(service)}`)
  const { loginUrl } = throughProxy({ loginService: service, loginUrl: addressFor(redirectUri, state) })
  if (loginStyle !== 'redirect') return logInByPopup(loginUrl, credentialToken)
  sessionStore.set(pendingKey, credentialToken)
  await leaveFor(loginUrl)
}

/** Logs in with the answer to a login by redirect. There is none if the user has simply come back. */
export const finishRedirect = async () => {
  const expected = sessionStore.get(pendingKey)
  const answer = sessionStore.parsed<Answer>(answerKey)
  for (const key of [pendingKey, answerKey]) sessionStore.remove(key)
  try {
    if (answer && answer.credentialToken !== expected) throw new Error(t('Login_not_completed'))
    if (answer) await logIn(answer)
  } catch (error) {
    showFailure(error)
  }
  isArriving.set(false)
}
