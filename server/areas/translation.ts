import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message > AutoTranslate', {
    AutoTranslate_Enabled: false,
  }),
]

export const permissions = {
  'auto-translate': ['admin', 'user'],
}
