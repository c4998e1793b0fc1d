import { ChatRoom } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { settings } from '../foundation/settings'
import { session } from '../platform/reactivity'

/** Reactive. Until the settings have arrived, a room that says it is encrypted counts as such. */
export const isEncrypted = (rid: string) =>
  Boolean(ChatRoom.findOne(rid, { fields: { encrypted: 1 } })?.encrypted) &&
  Boolean(settings.get('E2E_Enable') ?? !settings.cachedCollection.ready.get())

export const isOffTheRecord = (rid: string) => session.get(`offTheRecord_${rid}`) === 'established'

/** Also true during the handshake. */
export const wantsOffTheRecord = (rid: string) => session.get(`offTheRecord_${rid}`) !== undefined

/** Whether what is typed in a room must be kept from the server. Reactive. */
export const isConfidential = (rid: string) => isEncrypted(rid) || wantsOffTheRecord(rid)

/**
 * Returns the record with its cipher text in place of the decrypted text. Never send the decrypted one to the server.
 */
export const withCipherText = ({ cipherText, ...message }: MessageRecord): MessageRecord => {
  if (cipherText === undefined) return message
  return { ...message, msg: cipherText, ...(message.t === 'e2e' ? { e2e: 'pending' } : { t: 'otr' }) }
}
