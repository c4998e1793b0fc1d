/*
 * Declares switches for iframe, LDAP and CROWD logins, off by default, and two OAuth proxy
 * settings, empty by default.
 */
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts > Iframe', {
    Accounts_iframe_enabled: false,
  }),
  publicSettings('OAuth > Proxy', {
    Accounts_OAuth_Proxy_host: '',
    Accounts_OAuth_Proxy_services: '',
  }),
  publicSettings('LDAP', {
    LDAP_Enable: false,
  }),
  publicSettings('CROWD', {
    CROWD_Enable: false,
  }),
]
