import { LoginServices } from '../../foundation/users/loginServices'
import { absoluteURL, requestURL } from '../../platform/host'
import { randomId } from '../../platform/random'
import { realtime } from '../../platform/realtime'
import { returnAfterLogin } from '../../shell/login/logOut'
import { leaveFor, notConfigured } from './outside'

/** The server sends the browser back with the token in the address, where `takeAddressLogin` finds it. */
export const loginWithSaml = async ({ provider }: { provider?: string } = {}) => {
  if (!provider) throw notConfigured()
  returnAfterLogin()
  await leaveFor(requestURL(`_saml/authorize/${encodeURIComponent(provider)}/id-${randomId()}`))
}

/** A server that doesn't answer must not keep the user logged in. */
const longestWait = 5000

const askForAddress = async (provider: string) => {
  const timeout = new Promise<undefined>((resolve) => setTimeout(resolve, longestWait))
  const target = await Promise.race([realtime.call('samlLogout', provider).catch(() => undefined), timeout])
  if (!target) return undefined
  return absoluteURL(`_saml/sloRedirect/${encodeURIComponent(provider)}/?redirect=${encodeURIComponent(target)}`)
}

/** Returns the identity provider's logout URL, if single logout is enabled. */
export const getSamlLogoutAddress = () => {
  const config = LoginServices.findOne({ service: 'saml' })?.clientConfig
  if (!config?.provider) return undefined
  const behaviour = config.logoutBehaviour ?? 'SAML'
  if (behaviour === 'Local')
    console.info('SAML session not terminated, only the Parlonet session is going to be killed')
  if (behaviour !== 'SAML' || !config.idpSLORedirectURL) return undefined
  console.info('SAML session terminated via SLO')
  return askForAddress(config.provider)
}
