import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { baseURI } from '../../platform/host'
import { iframeLogin } from '../../shell/embedding/embedding'

const isLoginSite = (origin: string) => {
  const address = settings.get('Accounts_iframe_url')
  return Boolean(address) && origin !== 'null' && origin === new URL(address!, baseURI).origin
}

const receive = async ({ data, origin, source }: MessageEvent) => {
  if (!isLoginSite(origin)) return
  try {
    if (data?.event === 'try-iframe-login') await iframeLogin.tryLogin()
    if (data?.event === 'login-with-token') await iframeLogin.loginWithToken(data)
  } catch (error) {
    source?.postMessage({ event: 'login-error', response: (error as Error).message }, { targetOrigin: origin })
  }
}

/** Listens to the external site whose sign-in page replaces ours, and retries its login after each logout. */
export const startFrameLogin = () => {
  addEventListener('message', receive)
  accounts.onLogout(() =>
    // A login also ends when another replaces it, and the new one is stored right afterwards.
    queueMicrotask(() => accounts.stored() || iframeLogin.tryLogin().catch(console.warn)),
  )
}
