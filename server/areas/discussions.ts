import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Discussion', {
    Discussion_enabled: true,
  }),
]

export const permissions = {
  'start-discussion': ['admin', 'user'],
  'start-discussion-other-user': ['admin', 'user'],
}
