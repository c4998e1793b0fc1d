import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Webdav_Integration', {
    Webdav_Integration_Enabled: false,
  }),
]
