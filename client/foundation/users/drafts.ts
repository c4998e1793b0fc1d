import { accounts } from '../../platform/accounts'
import { localStore } from '../../platform/storage'

/** The storage key prefix of all text that the user has written but not yet sent. */
export const draftPrefix = 'messagebox_'
const ownerKey = 'pn-drafts-of'

const belongToOther = (userId: string | null) => ![null, userId].includes(localStore.get(ownerKey))

/** The texts of a user whose login the server has ended. They wait for him in the page's memory. */
let held: { userId: string; texts: [key: string, text: string][] } | undefined

/** Returns what it has removed. */
const purge = () => {
  const keys = localStore.keys().filter((key) => key.startsWith(draftPrefix))
  const texts = keys.map((key): [string, string] => [key, localStore.get(key)!])
  for (const key of [...keys, ownerKey]) localStore.remove(key)
  return texts
}

/** An empty text removes the key. A tab that has yet to learn of another user's login changes nothing. */
export const storeDraft = (key: string, text: string) => {
  if (belongToOther(accounts.userId())) return
  if (text) localStore.set(key, text)
  else localStore.remove(key)
}

/** Registered at startup, because a login can end while the page is closed or before the composer has loaded. */
export const registerDrafts = () => {
  if (!accounts.stored()) purge()
  accounts.onLogin((userId) => {
    if (localStore.get(ownerKey) !== userId) purge()
    localStore.set(ownerKey, userId)
    const own = held?.userId === userId ? held.texts : []
    held = undefined
    // He may have gone on in another tab.
    for (const [key, text] of own) if (localStore.get(key) === null) localStore.set(key, text)
  })
  accounts.onRefused((userId) => {
    held = { userId, texts: [] }
  })
  accounts.onLogout((userId) => {
    if (belongToOther(userId)) return
    const texts = purge()
    if (held) held.texts = texts
  })
}
