/*
 * Sets up logins through outside services and plays those services itself. Settings switch
 * services on and off; a listener mirrors the switches into the loginServices table, which is
 * published to clients. OAuth, CAS, SAML and the frame site register their own routes and login
 * handlers, while LDAP, CROWD and one-time tokens need only the handlers added here. sample fills
 * in the addresses of the played sites but leaves the switches alone.
 */
import type { SettingName } from '../../../client/foundation/settings'
import type { LoginService } from '../../../client/foundation/users/loginServices'
import { loginHandlers, redeemToken } from '../../chat/login'
import { ServerError } from '../../core/errors'
import type { Server } from '../../core/server'
import { type DeclaredSetting, privateSettings, publicSettings } from '../../core/settings'
import { registerCas } from './cas'
import { registerFrameSite } from './frameSite'
import { registerOAuth } from './oauth'
import { loginServices, outsideURL, requireOn, userWithPassword } from './outside'
import { registerSaml } from './saml'

/** The OAuth providers that the stand-in plays: the name in their settings, and the setting with their address. */
const oauthProviders = {
  Dolphin: 'Accounts_OAuth_Dolphin_URL',
  Drupal: 'API_Drupal_URL',
  GitHub_Enterprise: 'API_GitHub_Enterprise_URL',
  Gitlab: 'API_Gitlab_URL',
  Nextcloud: 'Accounts_OAuth_Nextcloud_URL',
  Tokenpass: 'API_Tokenpass_URL',
  Wordpress: 'API_Wordpress_URL',
} as const satisfies Record<string, SettingName>

type Providers = typeof oauthProviders
/**
 * Each provider contributes two settings: Dolphin gives the boolean Accounts_OAuth_Dolphin and the
 * string Accounts_OAuth_Dolphin_URL.
 */
type ProviderSettings = Record<`Accounts_OAuth_${keyof Providers}`, boolean> &
  Record<Providers[keyof Providers], string>

/**
 * The map over oauthProviders makes one group for each provider, with its switch and address.
 * Wordpress gets a second group under the same heading for the settings that only it has. CAS is
 * split too: its switch is private, while its login address and popup size are public.
 */
export const settings = [
  publicSettings('Accounts > Iframe', {
    Accounts_iframe_enabled: false,
    Accounts_iframe_url: '',
    Accounts_Iframe_api_url: '',
    Accounts_Iframe_api_method: 'POST',
  }),
  ...Object.entries(oauthProviders).map(([name, address]) =>
    publicSettings(`OAuth > ${name}`, { [`Accounts_OAuth_${name}`]: false, [address]: '' } as ProviderSettings),
  ),
  publicSettings('OAuth > Wordpress', {
    Accounts_OAuth_Wordpress_server_type: {
      value: 'wp-oauth-server',
      values: [
        ['wordpress-com', 'WordPress.com'],
        ['wp-oauth-server', 'WP OAuth Server'],
        ['custom', 'Custom'],
      ],
    },
    Accounts_OAuth_Wordpress_authorize_path: '',
    Accounts_OAuth_Wordpress_scope: '',
  }),
  publicSettings('OAuth > Proxy', { Accounts_OAuth_Proxy_host: '', Accounts_OAuth_Proxy_services: '' }),
  privateSettings('CAS', { CAS_enabled: false }),
  publicSettings('CAS', { CAS_login_url: '', CAS_popup_width: '', CAS_popup_height: '' }),
  privateSettings('SAML', {
    SAML_Enable: false,
    SAML_logout_behaviour: { value: 'SAML', values: ['SAML', 'Local'] },
  }),
  publicSettings('LDAP', { LDAP_Enable: false }),
  publicSettings('CROWD', { CROWD_Enable: false }),
]

/** The services that settings switch on, each with its switch. Any other is a record in `loginServices`. */
const switchedServices = (server: Server): [DeclaredSetting, Omit<LoginService, '_id'>][] => [
  ...(Object.keys(oauthProviders) as (keyof Providers)[]).map((name): [DeclaredSetting, Omit<LoginService, '_id'>] => [
    `Accounts_OAuth_${name}`,
    { service: name.toLowerCase(), clientId: 'parlonet', buttonLabelText: name.replace('_', ' ') },
  ]),
  ['CAS_enabled', { service: 'cas', buttonLabelText: 'CAS' }],
  [
    'SAML_Enable',
    {
      service: 'saml',
      buttonLabelText: 'SAML',
      clientConfig: {
        provider: 'company',
        logoutBehaviour: String(server.data.setting('SAML_logout_behaviour')),
        idpSLORedirectURL: outsideURL(server, 'saml/logout'),
      },
    },
  ],
]

export const register = (server: Server) => {
  const services = loginServices(server)
  // Clients see the table itself, so a service appears or goes as the listener below changes its
  // record.
  server.publish('parlonet_login_services', () => ({ collection: 'parlonet_login_services', table: services }))

  server.data.settings.onChange((_action, { _id }) => {
    // Other settings cannot affect a service record, so they end here. The prefix also lets
    // SAML_logout_behaviour through, which matters because that value is copied into the SAML
    // record.
    if (!/^(Accounts_OAuth|CAS|SAML)_/.test(_id)) return
    // The list is built anew on each change, so it carries the current settings.
    // GitHub_Enterprise, for example, becomes the service github_enterprise with the label GitHub
    // Enterprise.
    for (const [setting, config] of switchedServices(server)) {
      // A record's _id is its service name, which is why the name alone serves to remove, find and
      // update it. Records under other ids, which no switch governs, are left as they are.
      if (!server.data.setting(setting)) services.remove(config.service)
      else if (services.findOne(config.service)) services.update(config.service, { $set: config })
      else services.insert({ _id: config.service, ...config })
    }
  })

  const directoryUser = (setting: DeclaredSetting, username: unknown, password: unknown) => {
    requireOn(server, setting)
    const user = userWithPassword(server, username, password)
    if (!user) throw new ServerError(403, 'User not found or incorrect password')
    return user
  }
  // The handlers differ in the field that holds the password, ldapPass or crowdPassword, and in
  // the switch they need.
  loginHandlers(server).add('ldap', ({ username, ldapPass }) => directoryUser('LDAP_Enable', username, ldapPass))
  loginHandlers(server).add('crowd', ({ username, crowdPassword }) =>
    directoryUser('CROWD_Enable', username, crowdPassword),
  )

  /** Such a token is issued with `credentials.issue(userId, 'one-time')`. */
  loginHandlers(server).add('loginToken', ({ loginToken }) => redeemToken(server, loginToken, 'one-time'))

  // Each of these keeps its tickets in its own closure, so a ticket from one provider means
  // nothing to another.
  registerOAuth(server)
  registerCas(server)
  registerSaml(server)
  registerFrameSite(server)
}

/** Every provider is off, and already points at the site that plays it. */
export const sample = (server: Server) => {
  // Builds the address from this server's own, so the samples fit whatever port it runs on.
  const point = (setting: string, path: string) => server.data.setSetting(setting, outsideURL(server, path))
  // The address of Tokenpass alone turns on the token requirements of rooms.
  for (const [name, address] of Object.entries(oauthProviders)) if (name !== 'Tokenpass') point(address, 'oauth')
  // The list in Accounts_OAuth_Proxy_services stays empty; only the address is prepared.
  point('Accounts_OAuth_Proxy_host', 'proxy')
  point('CAS_login_url', 'cas/login')
  point('Accounts_iframe_url', 'site/login')
  point('Accounts_Iframe_api_url', 'site/token')
}

/**
 * Needed because sample leaves the Tokenpass address empty, so it has to be entered by hand.
 */
export const hints = (server: Server) => [
  `Token-gated rooms  as admin, enter ${outsideURL(server, 'oauth')} as the address in OAuth > Tokenpass`,
]
