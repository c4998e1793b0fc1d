import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('E2E_Encryption', {
    E2E_Enable: false,
  }),
  publicSettings('OTR', {
    OTR_Enable: false,
  }),
]
