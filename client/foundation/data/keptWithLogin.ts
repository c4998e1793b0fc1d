import { accounts } from '../../platform/accounts'
import { indexedStore } from '../../platform/storage'

/** Tells logins apart without holding a token. */
export const loginMark = () => {
  const token = accounts.stored()?.token
  if (!token) return undefined
  let hash = 5381
  for (let i = 0; i < token.length; i++) hash = Math.imul(hash, 33) ^ token.charCodeAt(i)
  return hash.toString(36)
}

/** Something that the browser keeps for as long as a login lasts, so that the next start needs no server to show it. */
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
