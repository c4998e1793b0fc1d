import { accounts } from '../../platform/accounts'
import { localStore } from '../../platform/storage'

/** The storage key prefix of all text that the user has written but not yet sent. */
export const draftPrefix = 'messagebox_'
const ownerKey = 'pn-drafts-of'

const belongToOther = (userId: string | null) => ![null, userId].includes(localStore.get(ownerKey))

const purge = () => {
  for (const key of localStore.keys()) if (key.startsWith(draftPrefix)) localStore.remove(key)
  localStore.remove(ownerKey)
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
  })
  accounts.onLogout((userId) => {
    if (!belongToOther(userId)) purge()
  })
}
