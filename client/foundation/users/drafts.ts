import { accounts } from '../../platform/accounts'
import { localStore } from '../../platform/storage'
import { filterValues } from '../../platform/store/values'
import { keptForNextLogin } from '../data/keptForNextLogin'

/** The storage key prefix of all text that the user has written but not yet sent. */
export const draftPrefix = 'messagebox_'
/** Put before the key of a text, marks it as secret. */
const secretPrefix = `${draftPrefix}secret_`
const ownerKey = 'pn-drafts-of'

const belongToOther = (userId: string | null) => ![null, userId].includes(localStore.get(ownerKey))

type Texts = Record<string, string>

const unsent = keptForNextLogin<Texts>('pn-unsent')

const withoutSecrets = (texts: Texts) =>
  filterValues(texts, (_, key) => !key.startsWith(secretPrefix) && !(secretPrefix + key in texts))

/** Returns what it has removed. */
const purge = (): Texts => {
  const keys = localStore.keys().filter((key) => key.startsWith(draftPrefix))
  const texts = Object.fromEntries(keys.map((key) => [key, localStore.get(key)!]))
  for (const key of [...keys, ownerKey]) localStore.remove(key)
  return texts
}

const put = (key: string, text: string) => (text ? localStore.set(key, text) : localStore.remove(key))

/**
 * An empty text removes the key. A secret one leaves the browser's storage with the login, however that ends. A tab that
 * has yet to learn of another user's login changes nothing.
 */
export const storeDraft = (key: string, text: string, isSecret = false) => {
  if (belongToOther(accounts.userId())) return
  put(secretPrefix + key, text && isSecret ? 'true' : '')
  put(key, text)
}

/** Registered at startup, because a login can end while the page is closed or before the composer has loaded. */
export const registerDrafts = () => {
  if (!accounts.stored()) purge()
  accounts.onLogin((userId) => {
    if (localStore.get(ownerKey) !== userId) purge()
    localStore.set(ownerKey, userId)
    // He may have gone on in another tab.
    for (const [key, text] of Object.entries(unsent.take(userId) ?? {}))
      if (localStore.get(key) === null) localStore.set(key, text)
  })
  accounts.onLogout((userId, isRefused) => {
    if (belongToOther(userId)) return
    const texts = purge()
    if (isRefused) unsent.leave(texts, withoutSecrets(texts), userId)
  })
}
