import { accounts } from '../../platform/accounts'

/** The storage key prefix of all text that the user has written but not yet sent. */
export const draftPrefix = 'messagebox_'
const ownerKey = 'pn-drafts-of'

const belongToOther = (userId: string | null) => ![null, userId].includes(localStorage.getItem(ownerKey))

const purge = () => {
  for (const key of Object.keys(localStorage)) if (key.startsWith(draftPrefix)) localStorage.removeItem(key)
  localStorage.removeItem(ownerKey)
}

/** An empty text removes the key. A tab that has yet to learn of another user's login changes nothing. */
export const storeDraft = (key: string, text: string) => {
  if (belongToOther(accounts.userId())) return
  try {
    if (text) return localStorage.setItem(key, text)
  } catch (error) {
    // A full storage must not stop the user from typing.
    console.warn(error)
  }
  localStorage.removeItem(key)
}

/** Registered at startup, because a login can end while the page is closed or before the composer has loaded. */
export const registerDrafts = () => {
  if (!accounts.stored()) purge()
  accounts.onLogin((userId) => {
    if (localStorage.getItem(ownerKey) !== userId) purge()
    localStorage.setItem(ownerKey, userId)
  })
  accounts.onLogout((userId) => {
    if (!belongToOther(userId)) purge()
  })
}
