import { accounts } from '../../platform/accounts'
import { randomId } from '../../platform/random'
import { ReactiveVar } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { fromBinaryJson, toBinaryJson, toBinaryText, toBytes } from '../encodings'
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

  constructor(userId: string) {
    this.userId = userId
    this.device = new DeviceStore(userId)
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
   * store. So this looks again. If another pair is there by now, it starts anew and returns false.
   */
  async checkPair() {
    const onServer = await fetchMyKeys().catch(console.warn)
    if (!onServer || onServer.public_key === this.#pair?.public_key) return true
    this.#startAnew()
    return false
  }

  async changePassword(password: string) {
    if (!(await this.#upload(password))) {
      this.#startAnew()
      throw new Error('EncryptionKey_Change_Disabled')
    }
    if (!this.#unsaved) return
    await this.#keepPassword(password)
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
    if (onServer && onServer.public_key !== this.#pair?.public_key) this.#pair = this.#unsaved = undefined
    const onDevice = await this.device.readKeys(onServer?.public_key)
    if (onDevice)
      await this.#load(onDevice).catch((error) => console.error('E2E -> Error importing private key: ', error))
    if (onServer && this.#pair) return this.#recallPassword(onServer)
    if (onServer) return onServer

    if (!this.#pair) {
      const made = await generateRSAKey()
      await this.#load({
        public_key: await exportJWKKey(made.publicKey),
        private_key: await exportJWKKey(made.privateKey),
      })
    }
    const password = createRandomPassword()
    await this.#keepPassword(password)
    if (!(await this.#upload(password))) return this.#findKeys()
    // Only now can the other members encrypt their room keys for this user.
    realtime.call('e2e.requestSubscriptionKeys').catch(console.warn)
    return undefined
  }

  /** A change of password whose answer was lost, or one on another device, leaves a reminder of the wrong one. */
  async #recallPassword(onServer: KeyPair) {
    const password = await this.device.read('e2e.randomPassword')
    if (!password) return undefined
    const opened = await this.#open(onServer, password).catch(() => undefined)
    if (opened === this.#pair?.private_key) this.#unsaved = password
    else this.device.remove('e2e.randomPassword')
    return undefined
  }

  async #open({ private_key }: KeyPair, password: string) {
    return toBinaryText(await decryptAES(await getMasterKey(password, this.userId), fromBinaryJson(private_key)!))
  }

  async #unlock(onServer: KeyPair) {
    this.ended.throwIfAborted()
    this.state.set('locked')
    for (let wasWrong = false; !this.#pair; wasWrong = true) {
      const password = await requestPassword(wasWrong)
      try {
        // Now and then a wrong password decrypts without an error. What it yields is no key.
        await this.#load({ ...onServer, private_key: await this.#open(onServer, password) })
      } catch (error) {
        this.ended.throwIfAborted()
        console.error('E2E -> Error decrypting private key', error)
      }
    }
  }

  async #load(pair: KeyPair) {
    this.privateKey = await importRSAKey(pair.private_key, 'decrypt')
    this.#pair = pair
    await this.device.writeKeys(pair)
  }

  /** Returns false if the server has the pair of another device, which must not be replaced. */
  async #upload(password: string): Promise<boolean> {
    if (!this.#pair) return false
    const { public_key, private_key } = this.#pair
    const copy = toBinaryJson(await encryptAES(await getMasterKey(password, this.userId), toBytes(private_key)))
    const onServer = await fetchMyKeys()
    if (onServer && onServer.public_key !== public_key) return false
    // Otherwise they would become the keys of whoever has logged in since.
    this.ended.throwIfAborted()
    try {
      await realtime.call('e2e.setUserPublicAndPrivateKeys', { public_key, private_key: copy })
      return true
    } catch (error) {
      if ((error as RealtimeError).error !== 'connection-lost') throw error
      // Another device may have made a pair by the time the line is back.
      return this.#upload(password)
    }
  }

  #keepPassword(password: string) {
    this.#unsaved = password
    return this.device.write('e2e.randomPassword', password)
  }

  #remindOfPassword() {
    if (!this.#unsaved || this.ended.aborted) return
    const isCurrent = () => this.checkPair()
    askToSavePassword(this.#unsaved, isCurrent, () => {
      this.#unsaved = undefined
      this.device.remove('e2e.randomPassword')
    })
  }
}
