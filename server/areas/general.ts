import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('General', {
    Site_Name: 'Parlonet',
    Site_Url: '',
    uniqueID: { value: 'StandIn', readonly: true },
    CDN_PREFIX: '',
    Document_Domain: '',
    Force_SSL: false,
    GoogleTagManager_id: '',
    Language: { value: 'en', type: 'language' },
    Show_Setup_Wizard: {
      value: 'completed',
      values: [
        ['pending', 'Pending'],
        ['in_progress', 'In_progress'],
        ['completed', 'Completed'],
      ],
    },
  }),
  publicSettings('General > UTF8', {
    UTF8_Names_Validation: '[0-9a-zA-Z-_.]+',
  }),
  publicSettings('General > Translations', {
    Custom_Translations: { value: '', type: 'code', code: 'application/json', multiline: true },
  }),
  publicSettings('General > Iframe_Integration', {
    Iframe_Integration_receive_enable: false,
    Iframe_Integration_receive_origin: { value: '*', enabledBy: 'Iframe_Integration_receive_enable' },
    Iframe_Integration_send_enable: false,
    Iframe_Integration_send_target_origin: { value: '*', enabledBy: 'Iframe_Integration_send_enable' },
  }),
  publicSettings('General > Hubot', {
    InternalHubot_Username: 'parlonet.bot',
  }),
]
