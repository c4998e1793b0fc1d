import { localStore } from '../../platform/storage'

export const ownerEntry = 'e2e.owner'

/**
 * Removes a user's keys from the browser. Those that name nobody go too, those of the next user stay, and so does a
 * password that is still to be saved (`UserKeys`).
 */
export const forgetKeys = (userId: string) => {
  if ((localStore.get(ownerEntry) ?? userId) !== userId) return
  const names = localStore.keys().filter((name) => /^(public_key$|private_key$|e2e\.)/.test(name))
  for (const name of names) localStore.remove(name)
}
