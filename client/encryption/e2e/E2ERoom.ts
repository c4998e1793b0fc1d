import { ChatRoom, ChatSubscription } from '../../foundation/data/collections'
import { Notifications } from '../../foundation/network/streams'
import { randomId } from '../../platform/random'
import { autorun, nonreactive, ReactiveVar, session } from '../../platform/reactivity'
import { isPassing, realtime } from '../../platform/realtime'
import type { Outgoing } from '../../rooms/composer/slashCommand'
import { fromBase64, readPayload, toBase64, toBinaryText, toBytes, writePayload } from '../encodings'
import * as helper from '../helper'
import type { Member } from '../names'
import type { UserKeys } from './UserKeys'

interface RoomKey {
  key: CryptoKey
  /** Its JWK text, which every member gets exactly as its maker wrote it. */
  text: string
  /** Made from the start of the text, so in practice the same for all keys: it can't tell them apart. */
  id: string
}

const idLength = 12

/** Between requests for the key, in ms. */
const firstPause = 1000
const longestPause = 15_000

/** How long the others have to answer one, in ms. It is random, so that two members don't give up at the same time. */
const answerTime = () => 2000 + 3000 * Math.random()

const roomKeyOf = async (text: string): Promise<RoomKey> => ({
  key: await helper.importAESKey(text),
  text,
  id: btoa(text).slice(0, idLength),
})

/** The key of one encrypted room: imported from the user's copy, made for a room without one, or asked for. */
export class E2ERoom {
  readonly #user: UserKeys
  readonly #rid: string
  readonly #key = new ReactiveVar<RoomKey | undefined>(undefined)
  /**
   * The key of a user who was removed from the room and added again. He reads with it, but neither writes nor hands it
   * out before he has a copy again: it may have been replaced meanwhile.
   */
  #former?: RoomKey
  /** Settles when the latest copy has been imported. It never waits for the server. */
  #imported: Promise<unknown> = Promise.resolve()
  /** The text of the key that this client has made, as long as nobody else may have the room's key. */
  #made?: string
  /** Where it outlives the page. */
  readonly #entry: `e2e.madeKey.${string}`
  /** The key id of a request that came before the user's keys were unlocked. */
  #unanswered?: string
  /** Runs between two requests for the key. */
  #timer?: ReturnType<typeof setTimeout>
  /** Only who wants to write replaces a lost key: members who all did so at once would replace each other's. */
  #isWriting = false

  constructor(user: UserKeys, rid: string) {
    this.#user = user
    this.#rid = rid
    this.#entry = `e2e.madeKey.${rid}`
    let seen: string | undefined
    const following = autorun(() => {
      const room = ChatRoom.findOne(rid, { fields: { _id: 1 } })
      const membership = ChatSubscription.findOne({ rid }, { fields: { E2EKey: 1 } })
      if (user.state.get() !== 'ready' || !room || !membership) {
        // The next key may open what this one couldn't, and a new membership begins without a copy.
        seen = undefined
        return
      }
      const copy = membership.E2EKey ?? ''
      if (copy === seen) return
      seen = copy
      this.#imported = this.#imported.then(() => (copy ? this.#importGroupKey(copy) : this.#doubtKey()))
      this.#imported.then(() => this.#handshake(firstPause))
    })
    user.ended.addEventListener('abort', () => {
      following.stop()
      clearTimeout(this.#timer)
    })
  }

  /** Reactive. */
  hasKey() {
    return this.#key.get() !== undefined
  }

  /** Asks for the key at once, and replaces it if nobody has it any more. */
  needKey() {
    this.#isWriting = true
    if (this.#timer) this.#handshake(firstPause)
  }

  async encrypt({ _id, msg }: Outgoing) {
    await this.#imported
    const { id, key } = this.#key.get()!
    const payload = { _id, text: msg, userId: this.#user.userId, ts: new Date(realtime.serverTime()) }
    return id + toBase64(await helper.encryptAES(key, writePayload(payload)))
  }

  /** Returns nothing without the right key. */
  async decrypt(envelope: string) {
    await this.#imported
    const held = this.#key.get() ?? this.#former
    if (!held || !envelope.startsWith(held.id)) return undefined
    try {
      return readPayload(await helper.decryptAES(held.key, fromBase64(envelope.slice(idLength))))
    } catch (error) {
      // Only its name: a parser's message quotes what was decrypted.
      console.error('E2E -> Error decrypting message: ', (error as Error).name, envelope)
      return undefined
    }
  }

  readonly provideKeyToUser = async (keyID: string) => {
    await this.#imported
    const held = this.#key.get()
    if (this.#user.state.get() !== 'ready') this.#unanswered = keyID
    if (held?.id !== keyID) return
    await this.#encryptKeyForOtherParticipants(held).catch((error) =>
      console.error('E2E -> Error getting room users: ', error),
    )
  }

  /** Goes on until there is a key: the members who could answer may all be offline now. */
  async #handshake(pause: number) {
    clearTimeout(this.#timer)
    this.#timer = undefined
    if (nonreactive(() => this.hasKey()) || this.#user.ended.aborted) return
    const room = ChatRoom.findOne(this.#rid)
    if (room?.encrypted && realtime.status().connected) {
      this.#made ??= await this.#user.device.read(this.#entry)
      const work = room.e2eKeyId ? this.#requestKey(room.e2eKeyId) : this.#createGroupKey()
      await work.catch((error) => console.error('E2E -> Error creating room key: ', error))
    }
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => this.#handshake(Math.min(pause * 2, longestPause)), pause)
  }

  async #importGroupKey(copy: string) {
    try {
      const text = toBinaryText(await helper.decryptRSA(this.#user.privateKey!, fromBase64(copy.slice(idLength))))
      this.#adopt(await roomKeyOf(text))
    } catch (error) {
      console.error('E2E -> Error importing group key: ', error)
      // The copy may be for the pair of another device.
      this.#user.checkPair()
    }
  }

  #doubtKey() {
    const held = this.#key.get()
    if (!held) return
    this.#former = held
    this.#made = undefined
    this.#key.set(undefined)
    Notifications.unRoom(this.#rid, 'e2ekeyRequest', this.provideKeyToUser)
  }

  /**
   * If nobody answers, the room's key is the one that this client has made. If it is lost, it is the former one, or one
   * that is made now.
   */
  async #requestKey(keyID: string) {
    Notifications.notifyUsersOfRoom(this.#rid, 'e2ekeyRequest', this.#rid, keyID)
    const former = this.#former
    if (!this.#made && !((former || this.#isWriting) && (await this.#isLost()))) return
    // Whoever still has the key comes before those who would replace it.
    await new Promise((resolve) => setTimeout(resolve, former ? answerTime() / 2 : answerTime()))
    if (!this.#made && !(await this.#isLost())) return
    await this.#encryptKeyForOtherParticipants(former ?? (await roomKeyOf((this.#made ??= await this.#makeKey()))))
  }

  /** Whether no member has a copy of the room's key. One who is only away would come back with it. */
  async #isLost() {
    const { users } = await realtime.call('e2e.getUsersOfRoomWithoutKey', this.#rid)
    // The own record may not have heard of who has joined since.
    const { usersCount } = await realtime.call('getRoomById', this.#rid)
    return users.length === usersCount
  }

  async #makeKey() {
    const text = await helper.exportJWKKey(await helper.generateAESKey())
    await this.#user.device.write(this.#entry, text).catch(console.warn)
    return text
  }

  /**
   * The new key is not used from here: it comes back as the user's copy, which proves that it is stored. If another
   * member was quicker, the server refuses the id and the key is dropped. Without an answer it is kept.
   */
  async #createGroupKey() {
    const text = this.#made ?? (await this.#makeKey())
    const key = await roomKeyOf(text)
    if (this.#user.ended.aborted) return
    await realtime.call('e2e.setRoomKeyID', this.#rid, key.id).catch((error) => {
      if (isPassing(error)) this.#made = text
      else if (!this.#made) this.#user.device.remove(this.#entry)
      throw error
    })
    this.#made = text
    await this.#encryptKeyForOtherParticipants(key)
  }

  #adopt(key: RoomKey) {
    if (this.#user.ended.aborted) return
    if (!this.hasKey()) Notifications.onRoom(this.#rid, 'e2ekeyRequest', this.provideKeyToUser)
    this.#key.set(key)
    this.#former = undefined
    this.#user.device.remove(this.#entry)
    session.set(`roomKeys_${this.#rid}`, randomId())
    if (this.#unanswered) this.provideKeyToUser(this.#unanswered)
    this.#unanswered = undefined
  }

  async #encryptKeyForOtherParticipants(key: RoomKey) {
    if (this.#user.ended.aborted) return
    const { users } = await realtime.call('e2e.getUsersOfRoomWithoutKey', this.#rid)
    // Another member's key has come instead of the one that this client has made.
    if (key !== this.#key.get() && !users.some(({ _id }) => _id === this.#user.userId)) return
    await Promise.all(users.map((member) => this.#encryptForParticipant(key, member)))
  }

  async #encryptForParticipant({ id, text }: RoomKey, { _id, e2e }: Member) {
    if (!e2e?.public_key) return
    let copy: string
    try {
      copy = id + toBase64(await helper.encryptRSA(await helper.importRSAKey(e2e.public_key, 'encrypt'), toBytes(text)))
    } catch (error) {
      return console.error('E2E -> Error encrypting user key: ', error)
    }
    // Not repeated after a cut: the member may have a new key pair by then, and another copy.
    await realtime.call('e2e.updateGroupKey', this.#rid, _id, copy)
  }
}
