/*
 * Turns a table of known OAuth providers, and the custom ones among the login services, into
 * `CustomOAuth` clients. Presets with a fixed address are ready at once. The others follow their
 * settings reactively and are configured again whenever these name a server, unless the preset
 * takes its address only once.
 */
import { settings } from '../../foundation/settings'
import { LoginServices } from '../../foundation/users/loginServices'
import { autorun } from '../../platform/reactivity'
import { CustomOAuth, type CustomOAuthOptions } from './CustomOAuth'

interface Preset extends Partial<CustomOAuthOptions> {
  /** Returns the options from the settings. The preset is unchanged until they name a server. */
  fromSettings?: () => Partial<CustomOAuthOptions>
  /** Later changes of the settings take effect on the next page load. */
  once?: boolean
}

const tidy = (address: string | undefined) => address?.trim().replace(/\/+$/, '')

/**
 * Returns only what differs from the preset. An empty custom path or scope becomes undefined and
 * so counts as not given, rather than as an empty value.
 */
const wordpressPaths = () => {
  const type = settings.get('Accounts_OAuth_Wordpress_server_type')
  if (type === 'wordpress-com')
    return { authorizePath: 'https://public-api.wordpress.com/oauth2/authorize', scope: 'auth' }
  if (type !== 'custom') return {}
  return {
    authorizePath: settings.get('Accounts_OAuth_Wordpress_authorize_path') || undefined,
    scope: settings.get('Accounts_OAuth_Wordpress_scope') || undefined,
  }
}

/**
 * An `authorizePath` is either a whole address, which needs no server, or a path at the
 * `serverURL`.
 */
const presets: Record<string, Preset> = {
  facebook: { authorizePath: 'https://www.facebook.com/dialog/oauth', scope: 'email' },
  github: { authorizePath: 'https://github.com/login/oauth/authorize', scope: 'user:email' },
  google: { authorizePath: 'https://accounts.google.com/o/oauth2/v2/auth', scope: 'openid email profile' },
  linkedin: { authorizePath: 'https://www.linkedin.com/oauth/v2/authorization', scope: 'openid email profile' },

  dolphin: {
    authorizePath: '/m/oauth2/auth/',
    scope: 'basic',
    fromSettings: () => ({ serverURL: settings.get('Accounts_OAuth_Dolphin_URL') }),
  },
  drupal: {
    authorizePath: '/oauth2/authorize',
    scope: 'openid email profile offline_access',
    fromSettings: () => ({ serverURL: settings.get('API_Drupal_URL') }),
  },
  github_enterprise: {
    authorizePath: '/login/oauth/authorize',
    fromSettings: () => ({ serverURL: settings.get('API_GitHub_Enterprise_URL') }),
  },
  gitlab: {
    serverURL: 'https://gitlab.com',
    scope: 'read_user',
    // Until the setting names a server, the public one above is used.
    fromSettings: () => ({ serverURL: tidy(settings.get('API_Gitlab_URL')) }),
  },
  nextcloud: {
    authorizePath: '/index.php/apps/oauth2/authorize',
    once: true,
    fromSettings: () => ({ serverURL: tidy(settings.get('Accounts_OAuth_Nextcloud_URL')) }),
  },
  tokenpass: {
    scope: 'user,tca,private-balances',
    fromSettings: () => ({ serverURL: settings.get('API_Tokenpass_URL') }),
  },
  wordpress: {
    once: true,
    fromSettings: () => ({ serverURL: settings.get('API_Wordpress_URL'), ...wordpressPaths() }),
  },
}

/** Registers the providers that the client knows, and those that the server describes, now or later. */
export const registerOAuthServices = () => {
  for (const [name, { fromSettings, once, ...options }] of Object.entries(presets)) {
    const client = new CustomOAuth(name, { serverURL: '', ...options })
    if (!fromSettings) continue
    // `fromSettings` reads the settings inside the autorun, so a change of any of them runs it
    // again.
    autorun((following) => {
      const { serverURL, ...paths } = fromSettings()
      // Undefined means that the setting has not arrived, so keep waiting. An empty string does
      // count as a value. Stopping does not end the current run: the line below still applies the
      // address.
      if (once && serverURL !== undefined) following.stop()
      // The preset's options are passed again beneath those from the settings, and the server
      // address comes last to override a default.
      if (serverURL) client.configure({ ...options, ...paths, serverURL })
    })
  }
  LoginServices.find({ custom: true }).observe({
    added: ({ service, serverURL = '', authorizePath, scope }) =>
      new CustomOAuth(service, { serverURL, authorizePath, scope }),
  })
}
