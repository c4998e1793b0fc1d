import { CachedChatSubscription, ownUser, Roles } from '../foundation/data/collections'
import type { UserRecord } from '../foundation/data/records'
import { settings } from '../foundation/settings'
import { isSyncReady } from '../foundation/users/ownUser'
import { hasRole } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { session } from '../platform/reactivity'
import { hasTemplate, type Slot } from '../platform/templates'
import { isLanguageReady } from './document/language'
import { isArriving } from './login/addressLogin'

const { ready: settingsReady, synced: settingsSynced } = settings.cachedCollection

/** Whether rooms can open: no user is logged in, or their record, their subscriptions and the settings have loaded. */
const mainReady = () =>
  !accounts.userId() || (isSyncReady.get() && CachedChatSubscription.ready.get() && settingsReady.get())

const isSetupDue = (userId: string | null) => {
  if (!hasTemplate('SetupWizardRoute')) return false
  const state = settings.get('Show_Setup_Wizard')
  return userId ? state === 'in_progress' && hasRole(userId, 'admin') : state === 'pending'
}

const lacksTwoFactor = ({ services }: UserRecord) =>
  settings.get('Accounts_TwoFactorAuthentication_Enabled') === true && services?.totp?.enabled !== true

/** The next screen that the user must pass before the client opens. Reactive. */
export const gate = () => {
  const userId = accounts.userId()
  const user = ownUser()
  // The settings determine what an anonymous visitor may see.
  if (isArriving.get() || !mainReady() || !settingsReady.get() || !isLanguageReady.get()) return 'loading'
  // It may have been finished since the last visit.
  if (isSetupDue(userId)) return settingsSynced.get() ? 'setup' : 'loading'
  if (!userId) {
    const mayRead = settings.get('Accounts_AllowAnonymousRead') === true && !session.equals('forceLogin', true)
    return mayRead ? 'open' : 'login'
  }
  if (!user?.username) return 'username'
  if (user.requirePasswordChange) return 'password'
  if (lacksTwoFactor(user)) {
    if (Roles.find().count() === 0) return 'loading'
    if (Roles.find({ _id: { $in: user.roles ?? [] }, mandatory2fa: true }).count() > 0) return 'twoFactor'
  }
  return 'open'
}

declare module '../platform/templates' {
  interface Templates {
    SetupWizardRoute: Slot
  }
}
