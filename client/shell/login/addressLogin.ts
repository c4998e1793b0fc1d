import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import { handleError } from '../errors'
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

/**
 * Removes a login token from the page's URL, and returns a function that logs in with it. This must run first, so that
 * the token neither stays in the history nor leaks to anything that the page loads.
 */
export const takeAddressLogin = () => {
  const address = new URL(location.href)
  const take = (name: string) => {
    const value = address.searchParams.get(name)
    address.searchParams.delete(name)
    return value
  }
  const resumeToken = take('resumeToken')
  const credentialToken = take('saml_idp_credentialToken')
  const emailToken = /^#\/verify-email\/(.+)/.exec(address.hash)?.[1]
  if (!resumeToken && !credentialToken && !emailToken) return async () => {}
  if (emailToken) address.hash = ''
  history.replaceState(null, '', address)

  return async () => {
    isArriving.set(true)
    try {
      if (emailToken) await verifyEmail(emailToken)
      else if (resumeToken) await accounts.loginWithToken(resumeToken)
      else await accounts.login({ saml: true, credentialToken })
    } catch {
      // No message is needed: the sign-in screen appears.
    }
    isArriving.set(false)
    if (resumeToken) router.go('home')
  }
}
