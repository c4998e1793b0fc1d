import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message > Previews', {
    MapView_Enabled: false,
    API_Embed: true,
    API_EmbedDisabledFor: { value: '', enabledBy: 'API_Embed' },
  }),
]
