import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Federation', {
    FEDERATION_Enabled: false,
  }),
]
