import { realtime } from '../../platform/realtime'
import { Collection } from '../../platform/store/collection'
import { settings } from '../settings'

export interface LoginService {
  _id: string
  service: string
  showButton?: boolean
  buttonColor?: string
  buttonLabelColor?: string
  buttonLabelText?: string
  /** The options for the service's login function. */
  clientConfig?: Record<string, string | undefined>

  clientId?: string
  loginStyle?: 'popup' | 'redirect'
  /** An OAuth server that the administrator has described, with the next three fields. */
  custom?: boolean
  serverURL?: string
  authorizePath?: string
  scope?: string

  redirectURI?: string
  manifestURI?: string
}

/** The external login providers configured on the server. */
export const LoginServices = new Collection<LoginService>()

export const registerLoginServices = () => realtime.publishInto('parlonet_login_services', LoginServices)

export const startLoginServices = () => realtime.subscribe('parlonet_login_services', [])

interface Launch {
  loginService: string
  loginUrl: string
}

/** Routes a login through the server's proxy, for providers that don't know this site's URL. */
export const throughProxy = <T extends Launch>(launch: T): T => {
  const { loginService, loginUrl } = launch
  const services = settings.get('Accounts_OAuth_Proxy_services') ?? ''
  const redirect = /&redirect_uri=([^&]*)/.exec(loginUrl)?.[1]
  if (!services.replace(/\s/g, '').split(',').includes(loginService) || redirect === undefined) return launch
  const host = settings.get('Accounts_OAuth_Proxy_host') ?? ''
  const url = loginUrl
    .replace(/(&redirect_uri=)[^&]*/, (_, name) => `${name}${encodeURIComponent(host)}/oauth_redirect`)
    .replace(/(&state=)/, (name) => `${name}${redirect}!`)
  return { ...launch, loginUrl: `${host}/redirect/${encodeURIComponent(url)}` }
}
