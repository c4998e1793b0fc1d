import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { absoluteURL, baseURI, embedder, phoneShell } from '../../platform/host'
import { escapeHTML } from '../../platform/markup'
import { ReactiveVar, until } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { partsOf, router } from '../../platform/router'
import { isLanguageReady } from '../document/language'
import { handleError } from '../errors'
import { goHome } from '../layoutSwitch'
import { confirm } from '../overlays/confirm'
import { toast } from '../overlays/toasts'

/** Whether a login from the URL is in progress. */
export const isArriving = new ReactiveVar(false)

const verifyEmail = async (token: string) => {
  try {
    await accounts.verifyEmail(token)
    toast.success(t('Email_verified'))
    await realtime.call('afterVerifyEmail')
  } catch (error) {
    const { reason } = error as RealtimeError
    if (reason) toast.error(escapeHTML(reason))
    else handleError(error)
  }
}

const root = new URL('.', baseURI).pathname

/** Removes a login's token from an address, and returns a function that logs in with it, or that asks for a password. */
const takeLogin = (address: URL) => {
  const take = (name: string) => {
    const value = address.searchParams.get(name)
    address.searchParams.delete(name)
    return value
  }
  const resumeToken = take('resumeToken')
  const credentialToken = take('saml_idp_credentialToken')
  const emailToken = /^#\/verify-email\/(.+)/.exec(address.hash)?.[1]
  const [page, pathToken] = partsOf(address.pathname) ?? []
  const loginToken = page === 'login-token' && pathToken
  const resetToken = page === 'reset-password' && pathToken
  if (!resumeToken && !credentialToken && !emailToken && !loginToken && !resetToken) return
  if (emailToken) address.hash = ''
  if (loginToken || resetToken) address.pathname = root
  if (resetToken) return async () => router.go(`/reset-password/${resetToken}`, {}, {}, { replace: true })

  return async () => {
    isArriving.set(true)
    try {
      if (emailToken) await verifyEmail(emailToken)
      else if (resumeToken) await accounts.loginWithToken(resumeToken)
      else if (loginToken) await accounts.loginFunctions.loginWithLoginToken(decodeURIComponent(loginToken))
      else await accounts.login({ saml: true, credentialToken })
    } catch {
      // No message is needed: the sign-in screen appears.
    }
    isArriving.set(false)
    if (resumeToken) goHome()
    else if (loginToken) router.go('/')
  }
}

/** Anybody can send such a link, and would read along with whoever goes on under the sender's name. */
const askFirst = async (logIn: () => Promise<void>) => {
  await until(() => isLanguageReady.get())
  const texts = { title: t('Login_link_question'), text: t('Login_link_warning'), confirmButtonText: t('Login') }
  // No key of somebody who is about to write may agree to it.
  if (await confirm({ ...texts, interrupts: true })) await logIn()
}

/**
 * Removes a login token from the page's URL, and returns a function that logs in with it. This must run first, so that
 * the token neither stays in the history nor leaks to anything that the page loads.
 */
export const takeAddressLogin = () => {
  const address = new URL(location.href)
  const logIn = takeLogin(address)
  if (!logIn) return () => {}
  history.replaceState(null, '', address)
  // Whoever shows the client in a frame or an app also chooses its user.
  const isTrusted = embedder !== window || phoneShell
  return () => (accounts.userId() && !isTrusted ? askFirst(logIn) : logIn())
}

/** Handles a click on a link that would log in. */
export const followLoginLink = (event: MouseEvent) => {
  const link = event.target instanceof Element && event.target.closest('a')
  if (!link || (link.origin !== location.origin && !link.href.startsWith(absoluteURL('.')))) return
  const logIn = takeLogin(new URL(link.href))
  if (!logIn) return
  event.preventDefault()
  event.stopPropagation()
  askFirst(logIn)
}
