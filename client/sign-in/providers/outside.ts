import { t } from '../../foundation/language/texts'
import { escapeHTML } from '../../platform/markup'
import type { RealtimeError } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'

/** Helpers for logins through another site: navigating there and reporting errors. */

export const notConfigured = () => new Error(t('Login_service_not_configured'))

export const showFailure = (failure: unknown) => {
  const { reason, message } = failure as RealtimeError
  console.warn(failure)
  toast.error(escapeHTML(reason || message))
}

export const withQuery = (address: string, query: string) => `${address}${address.includes('?') ? '&' : '?'}${query}`

/** A "javascript:" address would run as this site. */
const checked = (address: string) => {
  if (!/^https?:$/.test(new URL(address, document.baseURI).protocol)) throw notConfigured()
  return address
}

/** Resolves only if the user presses Back and the browser restores this page from its cache. */
export const leaveFor = (address: string) => {
  location.assign(checked(address))
  return new Promise<void>((resolve) => addEventListener('pageshow', () => resolve(), { once: true }))
}

export const openPopup = (address: string, width: number, height: number) => {
  const left = screenX + (outerWidth - width) / 2
  const top = screenY + (outerHeight - height) / 2
  const popup = open(
    checked(address),
    'Login',
    `width=${width},height=${height},left=${left},top=${top},scrollbars=yes`,
  )
  if (!popup) throw new Error(t('Login_popup_blocked'))
  popup.focus()
  return popup
}
