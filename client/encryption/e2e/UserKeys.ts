import { accounts } from '../../platform/accounts'
import { randomId } from '../../platform/random'
import { ReactiveVar } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { fromBinaryJson, toBinaryJson } from '../encodings'
import { decryptAES, encryptAES, exportJWKKey, generateRSAKey, getMasterKey, importRSAKey } from '../helper'
import type { KeyPair } from '../names'
import { askToSavePassword, closeAlert, requestPassword, tellStartFailed } from './banners'
import { DeviceStore, oneTabAtATime } from './DeviceStore'

const createRandomPassword = () => [randomId(3), randomId(3), randomId(3)].join('-').toLowerCase()

/** The server's copy. Half a pair counts as none. */
const fetchMyKeys = async (): Promise<KeyPair | undefined> => {
  const { public_key, private_key } = await realtime.call('e2e.fetchMyKeys')
  return public_key && private_key ? { public_key, private_key } : undefined
}

/** One login's key pair: found on the device, unlocked from the server's copy with the password, or made new. */
export class UserKeys {
  readonly userId: string
  readonly state = new ReactiveVar<'off' | 'starting' | 'locked' | 'failed' | 'ready'>('off')
  /** Aborts with the login. */
  readonly ended = accounts.duringLogin((ended) => ended)
  privateKey?: CryptoKey
  readonly device: DeviceStore
  #pair?: KeyPair
  /** A password that the user has yet to confirm having saved. */
  #unsaved?: string
  /** Where it outlives the login, however that ends: without it, what was written so far could never be read again. */
  readonly #entry: `unsavedPassword.${string}`

  constructor(userId: string) {
    this.userId = userId
    this.device = new DeviceStore(userId)
    this.#entry = `unsavedPassword.${userId}`
    // Another tab has changed the password, or the user has saved it there.
    const follow = ({ key }: StorageEvent) => key === this.#entry && this.#startAnew()
    addEventListener('storage', follow, { signal: this.ended })
  }

  async start() {
    if (!['off', 'failed'].includes(this.state.get())) return
    this.state.set('starting')
    closeAlert()
    try {
      // Two tabs must not each make a pair.
      const locked = await oneTabAtATime('e2e-start', () => this.#findKeys())
      if (locked) await this.#unlock(locked)
      this.ended.throwIfAborted()
      this.#remindOfPassword()
      this.state.set('ready')
    } catch (error) {
      if (this.ended.aborted) return
      console.error('E2E -> Error loading keys: ', error)
      this.state.set('failed')
      tellStartFailed(() => this.start())
    }
  }

  /**
   * Two devices that make their first keys at once replace each other's on the server, in whatever order they ask and
   * store, and any of them may change the password. So this looks again. If the server's copy is another by now, it
   * starts anew and returns false.
   */
  async checkPair() {
    const onServer = await fetchMyKeys().catch(console.warn)
    if (!onServer || (onServer.public_key === this.#pair?.public_key && (await this.#isCurrent(onServer)))) return true
    this.#startAnew()
    return false
  }

  /** The password that waits to be saved, if it is still the right one. A slow server is not waited for. */
  async unsavedPassword() {
    const late = new Promise<true>((resolve) => setTimeout(resolve, 1000, true))
    return this.#unsaved && (await Promise.race([this.checkPair(), late])) ? this.#unsaved : undefined
  }

  async changePassword(password: string) {
    const copy = this.#pair && (await this.#lockPair(this.#pair, password))
    if (!copy || !(await this.#upload(copy))) {
      this.#startAnew()
      throw new Error('EncryptionKey_Change_Disabled')
    }
    if (!this.#unsaved) return
    await this.#keepPassword(password, copy)
    this.#remindOfPassword()
  }

  #startAnew() {
    if (this.state.get() !== 'ready') return
    this.state.set('off')
    this.start()
  }

  /** Loads or makes the pair. Returns the server's copy instead if only the password can open it. */
  async #findKeys(): Promise<KeyPair | undefined> {
    this.ended.throwIfAborted()
    const onServer = await fetchMyKeys()
    if (onServer && onServer.public_key !== this.#pair?.public_key) this.#pair = undefined
    this.#unsaved = undefined
    const onDevice = await this.device.readKeys(onServer?.public_key)
    if (onDevice)
      await this.#load(onDevice).catch((error) => console.error('E2E -> Error importing private key: ', error))
    if (onServer) {
      await this.#recallPassword(onServer)
      return this.#pair ? undefined : onServer
    }

    const pair = this.#pair ?? (await this.#makePair())
    const password = createRandomPassword()
    const copy = await this.#lockPair(pair, password)
    await this.#keepPassword(password, copy)
    if (!(await this.#upload(copy))) return this.#findKeys()
    // Only now can the other members encrypt their room keys for this user.
    realtime.call('e2e.requestSubscriptionKeys').catch(console.warn)
    return undefined
  }

  async #makePair() {
    const made = await generateRSAKey()
    return this.#load({
      public_key: await exportJWKKey(made.publicKey),
      private_key: await exportJWKKey(made.privateKey),
    })
  }

  /**
   * Opens the server's copy with the password that waits to be saved, if there is one. A change of password whose answer
   * was lost, or one on another device, has left the wrong one.
   */
  async #recallPassword(onServer: KeyPair) {
    const kept = await this.device.read(this.#entry)
    // An earlier client has not locked it.
    const plain = kept ? undefined : await this.device.read('e2e.randomPassword')
    if (!kept && !plain) return
    try {
      const password = plain ?? (await this.#open(kept!, onServer.private_key))
      this.#pair ??= await this.#load({ ...onServer, private_key: await this.#open(onServer.private_key, password) })
      this.#unsaved = password
      if (await this.#isCurrent(onServer)) return plain && (await this.#keepPassword(password, onServer))
    } catch {}
    this.#forgetPassword()
  }

  async #isCurrent({ private_key }: KeyPair) {
    if (!this.#unsaved) return true
    return (await this.#open(private_key, this.#unsaved).catch(() => undefined)) === this.#pair?.private_key
  }

  async #lock(text: string, password: string) {
    const key = await getMasterKey(password, this.userId)
    return toBinaryJson(await encryptAES(key, new TextEncoder().encode(text)))
  }

  async #open(locked: string, password: string) {
    const key = await getMasterKey(password, this.userId)
    return new TextDecoder().decode(await decryptAES(key, fromBinaryJson(locked)!))
  }

  /** Returns the pair as the server keeps it. */
  async #lockPair({ public_key, private_key }: KeyPair, password: string): Promise<KeyPair> {
    return { public_key, private_key: await this.#lock(private_key, password) }
  }

  async #unlock(onServer: KeyPair) {
    this.ended.throwIfAborted()
    this.state.set('locked')
    for (let wasWrong = false; !this.#pair; wasWrong = true) {
      const password = await requestPassword(wasWrong)
      if (await this.#tryPassword(onServer, password)) return
      // It may be a new one, which was set on another device while this one waited.
      onServer = (await fetchMyKeys().catch(console.warn)) ?? onServer
      await this.#tryPassword(onServer, password)
    }
  }

  async #tryPassword(onServer: KeyPair, password: string) {
    try {
      // Now and then a wrong password decrypts without an error. What it yields is no key.
      return await this.#load({ ...onServer, private_key: await this.#open(onServer.private_key, password) })
    } catch (error) {
      this.ended.throwIfAborted()
      console.error('E2E -> Error decrypting private key', error)
      return undefined
    }
  }

  async #load(pair: KeyPair) {
    this.privateKey = await importRSAKey(pair.private_key, 'decrypt')
    this.#pair = pair
    await this.device.writeKeys(pair)
    return pair
  }

  /** Returns false if the server has the pair of another device, which must not be replaced. */
  async #upload(copy: KeyPair): Promise<boolean> {
    const onServer = await fetchMyKeys()
    if (onServer && onServer.public_key !== copy.public_key) return false
    // Otherwise they would become the keys of whoever has logged in since.
    this.ended.throwIfAborted()
    try {
      await realtime.call('e2e.setUserPublicAndPrivateKeys', copy)
      return true
    } catch (error) {
      if ((error as RealtimeError).error !== 'connection-lost') throw error
      // Another device may have made a pair by the time the line is back.
      return this.#upload(copy)
    }
  }

  /** Locks it with the server's copy, which only this user's login gets: the browser may have other users. */
  async #keepPassword(password: string, { private_key }: KeyPair) {
    this.#unsaved = password
    await this.device.write(this.#entry, await this.#lock(password, private_key))
  }

  #forgetPassword() {
    this.#unsaved = undefined
    this.device.remove(this.#entry)
    this.device.remove('e2e.randomPassword')
  }

  #remindOfPassword() {
    if (!this.#unsaved || this.ended.aborted) return
    const password = this.#unsaved
    const isCurrent = async () => (await this.checkPair()) && this.#unsaved === password
    askToSavePassword(password, isCurrent, () => this.#forgetPassword())
  }
}
