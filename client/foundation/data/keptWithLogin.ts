import { accounts } from '../../platform/accounts'
import { indexedStore } from '../../platform/storage'

/** Identifies a login without storing its token. */
export const loginMark = () => {
  const token = accounts.stored()?.token
  if (!token) return undefined
  let hash = 5381
  for (let i = 0; i < token.length; i++) hash = Math.imul(hash, 33) ^ token.charCodeAt(i)
  return hash.toString(36)
}

/** A value kept in browser storage until the login ends, so that the next start can show it without the server. */
export const keptWithLogin = <T>(key: string) => {
  accounts.onLogout(() => indexedStore.remove(key))
  return {
    async get() {
      const kept = await indexedStore.get<{ login: string; value: T }>(key)
      return kept && kept.login === loginMark() ? kept.value : undefined
    },
    set: (value: T) => indexedStore.set(key, { login: loginMark(), value }),
  }
}
