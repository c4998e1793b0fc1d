import { vi } from 'vitest'
import { ChatPermissions } from '../client/foundation/data/collections'
import { type Settings, settings } from '../client/foundation/settings'
import type { Permission } from '../client/foundation/users/permissions'
import { accounts } from '../client/platform/accounts'
import { flush } from '../client/platform/reactivity'

/** Stands in for a login, until the mocks are restored. Null is a visitor. */
export const signInAs = (userId: string | null) => vi.spyOn(accounts, 'userId').mockReturnValue(userId)

/** As if the server had sent these settings. */
export const setSettings = (values: Partial<Settings>) => {
  for (const [name, value] of Object.entries(values)) settings.dict.set(name, value)
  flush()
}

export const clearSettings = () =>
  setSettings(Object.fromEntries(settings.dict.keys().map((name) => [name, undefined])))

/** Gives the role "user" these permissions and no others. */
export const grant = (...permissions: Permission[]) =>
  ChatPermissions.replaceAll(permissions.map((_id) => ({ _id, roles: ['user'] })))
