import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Accounts', {
    Accounts_AllowDeleteOwnAccount: false,
    Accounts_AllowEmailChange: true,
    Accounts_AllowEmailNotifications: true,
    Accounts_AllowPasswordChange: true,
    Accounts_AllowRealNameChange: true,
    Accounts_AllowUserAvatarChange: true,
    Accounts_AllowUserProfileChange: true,
    Accounts_AllowUsernameChange: true,
  }),
  publicSettings('UserDataDownload', {
    UserData_EnableDownload: true,
  }),
]

export const permissions = {
  'create-personal-access-tokens': ['admin', 'user'],
}
