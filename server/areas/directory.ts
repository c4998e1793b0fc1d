import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_Directory_DefaultView: {
      value: 'channels',
      values: [
        ['channels', 'Channels'],
        ['users', 'Users'],
      ],
    },
  }),
]
