/*
 * Logs in through a CAS server in a popup: a random token goes out inside the `service` address,
 * and the same token is presented to the server once the wait for the popup is over.
 */
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { absoluteURL } from '../../platform/host'
import { randomId } from '../../platform/random'
import { untilBackFrom } from '../../platform/whenClosed'
import { notConfigured, openPopup, withQuery } from './outside'

/** Only the server knows what happened in the popup, so ask it however the popup closes. */
export const loginWithCas = async () => {
  const loginUrl = settings.get('CAS_login_url')
  if (!loginUrl) throw notConfigured()
  const credentialToken = randomId()
  const address = withQuery(loginUrl, `service=${absoluteURL(`_cas/${credentialToken}`)}`)
  // An unset, empty, zero or non-numeric setting gives NaN or 0, so the default applies.
  const width = Number(settings.get('CAS_popup_width')) || 800
  const height = Number(settings.get('CAS_popup_height')) || 600
  await untilBackFrom(openPopup(address, width, height))
  await accounts.login({ cas: { credentialToken } })
}
