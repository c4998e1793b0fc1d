import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('RetentionPolicy', {
    RetentionPolicy_Enabled: false,
  }),
]

export const permissions = {
  'clean-channel-history': ['admin', 'owner'],
  'edit-room-retention-policy': ['admin'],
}
