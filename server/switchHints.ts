import type { Server } from './core/server'

/** The features that are off in the sample, each with the setting that switches it on. */
const switches = {
  'Encrypted rooms': 'E2E_Enable',
  'Off the record': 'OTR_Enable',
  'Read receipts': 'Message_Read_Receipt_Enabled',
  Translation: 'AutoTranslate_Enabled',
  'Sharing a location': 'MapView_Enabled',
  'Links to issues': 'IssueLinks_Enabled',
  "ann's WebDAV drive": 'Webdav_Integration_Enabled',
  Conferences: 'Jitsi_Enabled',
  'Video meetings': 'bigbluebutton_Enabled',
  'Live streams': 'Livestream_enabled',
  'Message retention': 'RetentionPolicy_Enabled',
  Federation: 'FEDERATION_Enabled',
  'Reading as a guest': 'Accounts_AllowAnonymousRead',
  'Deleting oneself': 'Accounts_AllowDeleteOwnAccount',
}

/** Says where the administration shows each of these switches. */
export const switchHints = ({ data }: Server) => [
  ...Object.entries(switches).map(([feature, id]) => {
    const { group, section } = data.settings.findOne(id)!
    return feature.padEnd(19) + [group, section].filter(Boolean).join(' > ').replaceAll('_', ' ')
  }),
  'Other ways in      OAuth, CAS, SAML, LDAP, CROWD, Accounts > Iframe',
]
