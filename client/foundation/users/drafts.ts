import { accounts } from '../../platform/accounts'
import { localStore } from '../../platform/storage'

/** The storage key prefix of all text that the user has written but not yet sent. */
export const draftPrefix = 'messagebox_'
/** Put before the key of a text, marks it as secret. */
const secretPrefix = `${draftPrefix}secret_`
const ownerKey = 'pn-drafts-of'

const belongToOther = (userId: string | null) => ![null, userId].includes(localStore.get(ownerKey))

/** The secret texts of a user whose login has ended by itself. They wait in the page's memory only. */
let secrets: { userId: string; texts: [key: string, text: string][] } | undefined

const keysFrom = (prefix: string) => localStore.keys().filter((key) => key.startsWith(prefix))

const purge = () => {
  for (const key of [...keysFrom(draftPrefix), ownerKey]) localStore.remove(key)
}

const put = (key: string, text: string) => (text ? localStore.set(key, text) : localStore.remove(key))

/** What a login that has ended leaves is for nobody but its user. */
export const storedDraft = (key: string) => (belongToOther(accounts.userId()) ? null : localStore.get(key))

/**
 * An empty text removes the key. A secret one leaves the browser's storage with the login, however that ends. A tab that
 * has yet to learn of another user's login changes nothing.
 */
export const storeDraft = (key: string, text: string, isSecret = false) => {
  if (belongToOther(accounts.userId())) return
  put(secretPrefix + key, text && isSecret ? 'true' : '')
  put(key, text)
}

export const isStoredAsSecret = (key: string) => localStore.get(secretPrefix + key) !== null

/**
 * What was written goes with its user's own logout, or as somebody else signs in. Registered at startup, because a login
 * can end before the composer has loaded.
 */
export const registerDrafts = () => {
  accounts.onLogin((userId) => {
    if (localStore.get(ownerKey) !== userId) purge()
    localStore.set(ownerKey, userId)
    // He may have gone on in another tab.
    for (const [key, text] of secrets?.userId === userId ? secrets.texts : [])
      if (localStore.get(key) === null) storeDraft(key, text, true)
    secrets = undefined
  })
  accounts.onLogout((userId, isRefused) => {
    if (belongToOther(userId)) return
    if (!isRefused) return purge()
    const keys = keysFrom(secretPrefix).map((mark) => mark.slice(secretPrefix.length))
    secrets = { userId, texts: keys.map((key) => [key, localStore.get(key)!]) }
    for (const key of keys) for (const stored of [key, secretPrefix + key]) localStore.remove(stored)
  })
}
