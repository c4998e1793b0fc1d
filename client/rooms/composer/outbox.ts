import { draftPrefix, storeDraft } from '../../foundation/users/drafts'
import { localStore } from '../../platform/storage'
import type { Answered } from './ChatMessages'

const prefix = `${draftPrefix}pending_`

interface Entry extends Partial<Answered> {
  /** The id of the new or edited message. */
  _id: string
  rid: string
  tmid?: string
  /** Not stored if it is secret, or once it has been encrypted. */
  text?: string
  cipherText?: string
  isEdit: boolean
  /** When the user sent it, in ms. */
  at: number
}

/**
 * A sent text, stored in the browser until the server has it or it is back in the draft. The owning tab holds a lock so
 * that other tabs don't treat it as abandoned. There is one entry per message: an edit replaces the earlier entry.
 */
export class Pending {
  readonly entry: Entry
  readonly #key: string
  /** Null if another user's tab has stored nothing. */
  #stored: string | null
  #unlock = () => {}
  readonly #released = new Promise<void>((resolve) => {
    this.#unlock = resolve
  })

  constructor(entry: Entry) {
    this.entry = entry
    this.#key = prefix + entry._id
    this.#stored = JSON.stringify(entry)
  }

  static keep(entry: Omit<Entry, 'at'>, isSecret = false) {
    const pending = new Pending({ ...entry, at: performance.timeOrigin + performance.now() })
    pending.#store(isSecret ? { text: undefined } : {})
    pending.claim()
    return pending
  }

  /** Returns the entries that are stored for a thread, or for a room with all its threads, oldest first. */
  static of(rid: string, tmid: string | undefined) {
    return localStore
      .keys()
      .filter((key) => key.startsWith(prefix))
      .map((key) => localStore.parsed<Entry>(key))
      .filter((entry): entry is Entry => entry?.rid === rid && (!tmid || entry.tmid === tmid))
      .sort((a, b) => a.at - b.at)
      .map((entry) => new Pending(entry))
  }

  /**
   * Resolves to true once nobody else owns the entry, or with `ifAvailable` to false if somebody does. Resolves
   * immediately without HTTPS, where locks are unavailable.
   */
  claim(options: LockOptions = {}) {
    return new Promise<boolean>((claimed) => {
      if (!navigator.locks) return claimed(true)
      const hold = (lock: Lock | null) => {
        claimed(lock !== null)
        return this.#released
      }
      navigator.locks.request(`${this.#key} ${this.entry.at}`, options, hold).catch(() => claimed(true))
    })
  }

  /** False once it has been released, replaced by an edit, or purged at logout. */
  isCurrent() {
    return localStore.get(this.#key) === this.#stored
  }

  /** Replaces the stored plain text with the cipher text. */
  seal(cipherText: string) {
    if (this.isCurrent()) this.#store({ text: undefined, cipherText })
  }

  release() {
    if (this.isCurrent()) storeDraft(this.#key, '')
    this.#unlock()
  }

  #store(changes: Partial<Entry>) {
    storeDraft(this.#key, JSON.stringify({ ...this.entry, ...changes }))
    this.#stored = localStore.get(this.#key)
  }
}
