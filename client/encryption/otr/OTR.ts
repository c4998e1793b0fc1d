import { ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { Notifications } from '../../foundation/network/streams'
import { settings } from '../../foundation/settings'
import { partnerIdIn } from '../../foundation/users/people'
import { accounts } from '../../platform/accounts'
import { randomId } from '../../platform/random'
import { autorun, nonreactive, until } from '../../platform/reactivity'
import { type Connection, realtime } from '../../platform/realtime'
import { localStore, sessionStore } from '../../platform/storage'
import { holdPage } from '../../platform/upgrades'
import type { Outgoing } from '../../rooms/composer/slashCommand'
import {
  fromBinaryJson,
  hasCryptography,
  isFromSender,
  type Payload,
  readPayload,
  toBinaryJson,
  writePayload,
} from '../encodings'
import { decryptAES, encryptAES } from '../helper'
import { notePrefix, type OtrEvent, Room, showFailure } from './Room'

const instancesByRoomId = new Map<string, Room>()

/** Of a random length, so that the size of an envelope tells less about its text. */
const newAck = () => randomId(20 + (crypto.getRandomValues(new Uint32Array(1))[0] % 21))

const encrypt = async (key: CryptoKey, payload: Payload) => toBinaryJson(await encryptAES(key, writePayload(payload)))

const decrypt = async (key: CryptoKey, envelope: string) => {
  const bytes = fromBinaryJson(envelope)
  try {
    return bytes && readPayload(await decryptAES(key, bytes))
  } catch (error) {
    showFailure(error)
    return undefined
  }
}

const acknowledge = async (key: CryptoKey, messageId: string, ack: string) =>
  realtime.call('updateOTRAck', messageId, await encrypt(key, { text: ack, ack: newAck() }))

/** The rooms in which the user talks, as noted by all tabs or by the last page of this one. */
const notedIn = (store: typeof localStore, userId: string) =>
  store
    .keys()
    .filter((key) => key.startsWith(notePrefix) && store.get(key) === userId)
    .map((key) => key.slice(notePrefix.length))

/** Speaks for all tabs of this browser. */
const tellOfLogout = (userId: string, call: Connection['call']) => {
  for (const roomId of notedIn(localStore, userId)) {
    const told = call('stream-notify-user', `${partnerIdIn(roomId, userId)}/otr`, 'end', { roomId, userId })
    // Without an answer, the other is told when the server hears of the logout again.
    told.then(() => localStore.remove(notePrefix + roomId), console.warn)
  }
}

const forgetAll = () => {
  for (const room of instancesByRoomId.values()) room.forget()
  instancesByRoomId.clear()
}

const endWithPage = () => {
  for (const room of instancesByRoomId.values()) {
    if (!room.state()) continue
    // It may be the end of the tab. Not every browser still sends it.
    room.end()
    sessionStore.set(notePrefix + room.roomId, room.userId)
  }
}

/** Tells of what the last page of this tab has left, and of any tab that has crashed. */
const endLost = (userId: string) => {
  const end = (roomId: string) => {
    const room = new Room(userId, roomId)
    instancesByRoomId.set(roomId, room)
    room.endAfterReload()
  }
  const running = notedIn(localStore, userId)
  for (const roomId of notedIn(sessionStore, userId)) {
    sessionStore.remove(notePrefix + roomId)
    // Another tab may have begun anew since.
    if (!running.includes(roomId)) end(roomId)
  }
  for (const roomId of running) {
    // Its lock has gone with it.
    const endCrashed = (lock: Lock | null) => lock && notedIn(localStore, userId).includes(roomId) && end(roomId)
    navigator.locks.request(notePrefix + roomId, { ifAvailable: true }, endCrashed).catch(console.warn)
  }
}

const onEvent = (type: string, event?: OtrEvent) => {
  if (typeof event?.roomId !== 'string' || event.userId === accounts.userId()) return
  const room = OTR.getInstanceByRoomId(event.roomId)
  if (room && room.peerId === event.userId) room.onUserStream(type, event)
}

/** Off-the-record conversations: two clients agree on a key that is stored nowhere. */
export const OTR = {
  register() {
    accounts.onLogin(() => Notifications.onUser('otr', onEvent))
    accounts.onLogin(endLost)
    accounts.onLeaving(tellOfLogout)
    accounts.onLogout(forgetAll)
    // Not before the page goes: a duplicate of this tab would end what goes on here.
    addEventListener('pagehide', endWithPage)
    addEventListener('pageshow', ({ persisted }) => {
      const userId = accounts.userId()
      if (persisted && userId) endLost(userId)
    })
    holdPage(() => [...instancesByRoomId.values()].some((room) => room.state()) && t('OTR_will_end'))
    autorun(() => OTR.isEnabled() || nonreactive(forgetAll))
    return OTR
  },

  /** Reactive. */
  isEnabled: () => Boolean(settings.get('OTR_Enable')) && hasCryptography(),

  getInstanceByRoomId(rid: string) {
    const userId = accounts.userId()
    if (!userId || !OTR.isEnabled()) return undefined
    if (!instancesByRoomId.has(rid) && ChatSubscription.findOne({ rid, t: 'd' })) {
      instancesByRoomId.set(rid, new Room(userId, rid))
    }
    return instancesByRoomId.get(rid)
  },

  /** What is written during a handshake, as while the keys are refreshed, waits for its end. */
  async encryptMessage(message: Outgoing) {
    const room = instancesByRoomId.get(message.rid)
    await until(() => room?.state() !== 'establishing')
    if (!room?.sessionKey) throw new Error('No_longer_encrypted')
    const ts = new Date(realtime.serverTime())
    const payload = { _id: message._id, text: message.msg, userId: room.userId, ack: newAck(), ts }
    const msg = await encrypt(room.sessionKey, payload).catch(() => Promise.reject(new Error('encryption-error')))
    return { ...message, msg, t: 'otr' }
  },

  /** A message has come without a session. */
  missMessage({ rid, u }: MessageRecord) {
    const room = instancesByRoomId.get(rid)
    if (room?.peerId === u._id) room.endAgain()
  },

  /** During a session a message of any type may hold an envelope: the server need not store the type of an edit. */
  async decryptMessage(message: MessageRecord): Promise<MessageRecord> {
    const room = instancesByRoomId.get(message.rid)
    await room?.agreed
    const key = room?.sessionKey
    if (key && message.notification) return { ...message, msg: t('Encrypted_message') }
    const payload = key && (await decrypt(key, message.msg))
    const hidden = { ...message, t: 'otr', e2e: undefined, msg: '', cipherText: message.msg }
    if (!key || !payload || !isFromSender(payload, message)) return message.t === 'otr' ? hidden : message

    const { text, ts, ack, userId } = payload
    const read = { ...hidden, msg: text, ...(ts instanceof Date && Number(ts) > 0 && { ts }) }
    if (typeof ack !== 'string') return read
    if (message.otrAck) return (await decrypt(key, message.otrAck))?.text === ack ? { ...read, t: 'otr-ack' } : read
    if (userId !== room.userId) acknowledge(key, message._id, ack).catch(console.warn)
    return read
  },
}
