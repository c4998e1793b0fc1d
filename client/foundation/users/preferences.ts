import { accounts } from '../../platform/accounts'
import { Users } from '../data/collections'
import type { UserRecord } from '../data/records'
import { settings } from '../settings'

/** What users choose for themselves. A folder adds those that it reads in its `names.ts`. */
export interface Preferences {
  audioNotifications: string
  desktopNotifications: string
  emailNotificationMode: string
  mobileNotifications: string
}

export type PreferenceName = keyof Preferences

type ServerDefaults = { [Name in PreferenceName as `Accounts_Default_User_Preferences_${Name}`]: Preferences[Name] }

declare module '../settings' {
  interface Settings extends ServerDefaults {}
}

type UserOrId = UserRecord | string | null | undefined

const preferencesOf = (user: UserOrId, name: PreferenceName) => {
  const field = `settings.preferences.${name}`
  const record = typeof user === 'string' ? Users.findOne(user, { fields: { [field]: 1 } }) : user
  return record?.settings?.preferences ?? {}
}

/** What the administrator has chosen for users who haven't. */
export const serverDefault = <Name extends PreferenceName>(name: Name) =>
  settings.get(`Accounts_Default_User_Preferences_${name as PreferenceName}`) as Preferences[Name] | undefined

/** Returns what the user has chosen, else `defaultValue`, and only without one the server's default. */
export function getUserPreference<Name extends PreferenceName>(
  user: UserOrId,
  name: Name,
  defaultValue: Preferences[Name],
): Preferences[Name]
export function getUserPreference<Name extends PreferenceName>(
  user: UserOrId,
  name: Name,
): Preferences[Name] | undefined
export function getUserPreference(user: UserOrId, name: PreferenceName, defaultValue?: unknown): unknown {
  const preferences = preferencesOf(user, name)
  const chosen = Object.hasOwn(preferences, name) ? preferences[name] : undefined
  return chosen ?? (defaultValue === undefined ? serverDefault(name) : defaultValue)
}

/** Whether a boolean preference of the logged-in user is on. Reactive. */
export const prefers = (name: PreferenceName) => Boolean(getUserPreference(accounts.userId(), name))
