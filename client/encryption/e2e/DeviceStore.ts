import { accounts } from '../../platform/accounts'
import { indexedStore, localStore } from '../../platform/storage'
import { fromBase64, toBase64 } from '../encodings'
import { decryptAES, encryptAES } from '../helper'
import type { KeyPair } from '../names'
import { forgetKeys, ownerEntry } from './deviceEntries'

type Secret = 'private_key' | 'e2e.randomPassword' | `e2e.madeKey.${string}` | `unsavedPassword.${string}`

/** Tells an encrypted entry from one that an earlier client wrote in clear. */
const mark = 'aes-gcm:'
const deviceKeyName = 'e2e-device-key'

/** Runs work that two tabs must not do at once. A browser that denies its storage denies locks too. */
export const oneTabAtATime = async <R>(name: string, work: () => Promise<R>): Promise<R> => {
  const hasLocks = await navigator.locks.query().catch(() => false)
  return hasLocks ? navigator.locks.request(name, work) : work()
}

/** Made once for the browser, which lets nobody export it. Nothing where the browser can't keep it. */
const deviceKey = () =>
  oneTabAtATime(deviceKeyName, async () => {
    const kept = await indexedStore.get<CryptoKey>(deviceKeyName)
    if (kept) return kept
    const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
    // Added, not set: the read above may only have given up on a slow database that holds a key.
    // Not awaited: a broken database may never answer, and the read that follows gives up by itself.
    indexedStore.add(deviceKeyName, key)
    return indexedStore.get<CryptoKey>(deviceKeyName)
  })

/** What the browser keeps of one login's keys. Once that login has ended, nothing more is written. */
export class DeviceStore {
  readonly #userId: string
  readonly #ended = accounts.duringLogin((ended) => ended)

  constructor(userId: string) {
    this.#userId = userId
  }

  /** Returns the stored pair. One of another user, or one that the server has replaced, is discarded. */
  async readKeys(serverPublicKey: string | undefined): Promise<KeyPair | undefined> {
    const owner = localStore.get(ownerEntry) ?? this.#userId
    const public_key = localStore.get('public_key') ?? serverPublicKey
    if (owner !== this.#userId || (serverPublicKey && serverPublicKey !== public_key)) forgetKeys(owner)
    const private_key = await this.read('private_key')
    return public_key && private_key ? { public_key, private_key } : undefined
  }

  async writeKeys({ public_key, private_key }: KeyPair) {
    this.#put('public_key', public_key)
    await this.write('private_key', private_key)
  }

  async read(name: Secret) {
    const stored = localStore.get(name)
    if (!stored) return undefined
    if (!stored.startsWith(mark)) return this.write(name, stored).then(() => stored)
    try {
      const key = await deviceKey()
      return key && new TextDecoder().decode(await decryptAES(key, fromBase64(stored.slice(mark.length))))
    } catch (error) {
      console.error('E2E -> Error reading from the device: ', error)
      return undefined
    }
  }

  async write(name: Secret, value: string) {
    const key = await deviceKey()
    if (key) this.#put(name, mark + toBase64(await encryptAES(key, new TextEncoder().encode(value))))
  }

  remove(name: Secret) {
    localStore.remove(name)
  }

  #put(name: string, value: string) {
    if (this.#ended.aborted) return
    localStore.set(ownerEntry, this.#userId)
    localStore.set(name, value)
  }
}
