import { ChatMessage, ChatRoom } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import { settings } from '../foundation/settings'
import { session } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { call } from '../shell/call'

/** Whether the user has asked to encrypt a room, and it is not known yet what has come of it. Reactive. */
export const isBeingEncrypted = (rid: string) => session.get(`encrypting_${rid}`) === true

/** Reactive. Until the settings have arrived, a room that says it is encrypted counts as such. */
export const isEncrypted = (rid: string) =>
  (isBeingEncrypted(rid) || Boolean(ChatRoom.findOne(rid, { fields: { encrypted: 1 } })?.encrypted)) &&
  Boolean(settings.get('E2E_Enable') ?? !settings.cachedCollection.ready.get())

/** Asks the server whether a room is encrypted. Its record may come later, or be as old as the last visit. */
export const refreshEncryption = async (rid: string) => {
  const room = await realtime.apply('getRoomById', [rid], { ahead: true }).catch(console.warn)
  if (!room) return
  const { encrypted, _updatedAt } = room
  // An event may have overtaken the answer.
  ChatRoom.update({ _id: rid, _updatedAt: { $not: { $gt: _updatedAt } } }, { $set: { encrypted, _updatedAt } })
}

/** Switches a room's encryption on or off. */
export const setEncrypted = async (rid: string, isOn: boolean) => {
  session.set(`encrypting_${rid}`, isOn)
  try {
    await call('saveRoomSettings', rid, 'encrypted', isOn)
  } finally {
    // A cut may have swallowed the answer.
    await refreshEncryption(rid)
    session.delete(`encrypting_${rid}`)
  }
}

export const isOffTheRecord = (rid: string) => session.get(`offTheRecord_${rid}`) === 'established'

/** Also true during the handshake. */
export const wantsOffTheRecord = (rid: string) => session.get(`offTheRecord_${rid}`) !== undefined

/** Whether what is typed in a room must be kept from the server. Reactive. */
export const isConfidential = (rid: string) => isEncrypted(rid) || wantsOffTheRecord(rid)

/** Whether the last message can't be read here: its talk off the record is in another tab or on another device. */
export const isOffTheRecordElsewhere = (rid: string) => {
  const last = ChatMessage.findOne({ rid, private: { $ne: true } }, { sort: { ts: -1 }, reactive: false })
  return last?.t === 'otr' && !last.msg && !isConfidential(rid)
}

/**
 * Returns the record with its cipher text in place of the decrypted text. Never send the decrypted one to the server.
 */
export const withCipherText = ({ cipherText, ...message }: MessageRecord): MessageRecord => {
  if (cipherText === undefined) return message
  return { ...message, msg: cipherText, ...(message.t === 'e2e' ? { e2e: 'pending' } : { t: 'otr' }) }
}
