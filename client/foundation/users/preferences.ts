import { Users } from '../data/collections'
import type { UserRecord } from '../data/records'
import { settings } from '../settings'

type UserOrId = UserRecord | string | null | undefined

const preferencesOf = (user: UserOrId, name: string) => {
  const field = `settings.preferences.${name}`
  const record = typeof user === 'string' ? Users.findOne(user, { fields: { [field]: 1 } }) : user
  return record?.settings?.preferences ?? {}
}

const serverDefault = (name: string) => settings.get(`Accounts_Default_User_Preferences_${name}`)

/** What the user chose, else `fallback`; the server's default counts only where no fallback is given. */
// biome-ignore lint/suspicious/noExplicitAny: each preference has a kind of its own
export const getUserPreference = <T = any>(user: UserOrId, name: string, fallback?: T): T => {
  const preferences = preferencesOf(user, name)
  const chosen = Object.hasOwn(preferences, name) ? preferences[name] : undefined
  return (chosen ?? (fallback === undefined ? serverDefault(name) : fallback)) as T
}

const notificationPreferences = {
  desktop: 'desktopNotifications',
  mobile: 'mobileNotifications',
  email: 'emailNotificationMode',
} as const

/** When to notify, and whether that was the user's or the server's choice. */
export const getUserNotificationPreference = (user: UserOrId, kind: keyof typeof notificationPreferences) => {
  const name = notificationPreferences[kind]
  const chosen = preferencesOf(user, name)[name]
  if (chosen && chosen !== 'default') return { value: chosen as string, origin: 'user' }
  const value = serverDefault(name)
  return value ? { value: value as string, origin: 'server' } : null
}
