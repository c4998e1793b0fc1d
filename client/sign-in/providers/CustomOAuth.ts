/*
 * Turns the description of an OAuth 2 provider into a login function that the buttons can find by
 * name. The constructor stores the authorize address and scope, while the client ID is looked up
 * at each login. The address to visit is built last, in a callback, because `runOAuth` supplies
 * the redirect address and state.
 */
import { isURL } from '../../foundation/network/addresses'
import { LoginServices } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { capitalised } from '../../platform/capitalised'
import { type OAuthOptions, runOAuth } from './oauthFlow'
import { notConfigured, withQuery } from './outside'

export interface CustomOAuthOptions {
  serverURL: string
  /** Relative to `serverURL`, or an absolute URL. */
  authorizePath?: string
  scope?: string
}

/** One OAuth 2 provider. Creating it registers its login function, such as `loginWithGitlab`. */
export class CustomOAuth {
  readonly name: string
  /**
   * Placeholders until `configure` runs, which the constructor does before it registers the login
   * function.
   */
  authorizePath = ''
  scope = ''

  constructor(name: string, options: CustomOAuthOptions) {
    if (typeof name !== 'string') throw new Error('CustomOAuth: Name is required and must be String')
    this.name = name
    this.configure(options)
    // The arrow function keeps `this` and reads the fields only at login, so a later `configure`
    // takes effect without registering again.
    accounts.loginFunctions[`loginWith${capitalised(name)}`] = (given?: OAuthOptions) => this.requestCredential(given)
  }

  /**
   * Can be called again for new settings. An option left out returns to its default and does not
   * keep its earlier value.
   */
  configure({ serverURL, authorizePath, scope }: CustomOAuthOptions) {
    if (typeof serverURL !== 'string') throw new Error('CustomOAuth: Options.serverURL is required and must be String')
    const path = authorizePath ?? '/oauth/authorize'
    // The path is joined to the server address as it is, so a slash at the end of `serverURL`
    // would be doubled.
    this.authorizePath = isURL(path) ? path : serverURL + path
    this.scope = scope ?? 'openid'
  }

  async requestCredential(options: OAuthOptions = {}) {
    const config = LoginServices.findOne({ service: this.name })
    if (!config) throw notConfigured()
    // The redirect address is encoded because a `&` of its own would otherwise start a new
    // parameter.
    await runOAuth(config, options, (redirectUri, state) =>
      withQuery(
        this.authorizePath,
        `client_id=${config.clientId}&redirect_uri=${encodeURIComponent(redirectUri)}` +
          `&response_type=code&state=${state}&scope=${this.scope}`,
      ),
    )
  }
}
