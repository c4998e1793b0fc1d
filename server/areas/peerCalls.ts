import { publicSettings } from '../core/settings'

/** The signals are relayed in `streams.ts`; the media goes from browser to browser. */
export const settings = [
  publicSettings('WebRTC', {
    WebRTC_Enable_Channel: true,
    WebRTC_Enable_Private: true,
    WebRTC_Enable_Direct: true,
    WebRTC_Servers: '',
  }),
]
