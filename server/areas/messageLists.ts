import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message', {
    Message_AllowPinning: true,
    Message_AllowStarring: true,
  }),
]

export const permissions = {
  'pin-message': ['admin', 'owner', 'moderator'],
  'snippet-message': ['admin', 'user'],
}
