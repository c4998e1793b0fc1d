import { checkMessage } from '../../foundation/data/checks'
import { draftPrefix, isStoredAsSecret, storeDraft } from '../../foundation/users/drafts'
import { accounts } from '../../platform/accounts'
import { passing } from '../../platform/checks'
import { randomId } from '../../platform/random'
import { localStore } from '../../platform/storage'
import type { SubmittedDraft } from './ChatMessages'

const prefix = `${draftPrefix}pending_`

export type Answered = Pick<SubmittedDraft, 'reply' | 'mentionUser'>

/** What a text replies to, as it is stored: what the messages say stays out of the browser's storage. */
export const toStored = ({ reply, mentionUser }: Answered): Answered => ({
  reply: reply.map(({ _id, rid, tmid, ts, u }) => ({ _id, rid, tmid, ts, u, msg: '' })),
  mentionUser,
})

export const fromStored = ({ reply, mentionUser = false }: Partial<Answered> = {}): Answered => ({
  reply: passing(checkMessage, [reply].flat()),
  mentionUser,
})

/** The rooms and threads where a text is stored that was not sent, or whose arrival nobody has confirmed. */
export const placesOfStored = () =>
  localStore.keys().flatMap((key) => {
    if (key.startsWith(prefix)) return localStore.parsed<Entry>(key) ?? []
    const [rid, tmid] = key.startsWith(draftPrefix) ? key.slice(draftPrefix.length).split('_') : []
    return rid && rid !== 'answers' ? { rid, tmid } : []
  })

interface Entry extends Partial<Answered> {
  /** The id of the new or edited message. */
  _id: string
  rid: string
  tmid?: string
  /** Not stored if it is secret, or once it has been encrypted. */
  text?: string
  cipherText?: string
  isEdit: boolean
  /** Set for an edit that has not been sent yet. */
  isBegun?: true
  /** When the user sent it, or began to write, in ms. */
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
  readonly #ended = accounts.duringLogin((ended) => ended)
  readonly #released = new Promise<void>((resolve) => {
    this.#unlock = resolve
  })

  constructor(entry: Entry) {
    this.entry = entry
    this.#key = prefix + entry._id
    this.#stored = JSON.stringify(entry)
    // If the same user comes back, another composer takes over what is stored.
    this.#ended.addEventListener('abort', this.#unlock)
  }

  static keep(written: SubmittedDraft, { rid, tmid }: Pick<Entry, 'rid' | 'tmid'>, more: Partial<Entry> = {}) {
    const { text, editing, isSecret, isOffTheRecord } = written
    const isEdit = editing !== undefined
    const at = performance.timeOrigin + performance.now()
    const _id = editing ?? randomId()
    const pending = new Pending({ _id, rid, tmid, text, isEdit, at, ...toStored(written), ...more })
    // A new text waiting for its key is stored like a draft. Decrypted and off-the-record texts are never stored.
    pending.#store((isEdit && isSecret) || isOffTheRecord ? { text: undefined } : {}, isSecret)
    pending.claim()
    return pending
  }

  /** Returns the entries that are stored: all, those of a room with its threads, or of one thread. Oldest first. */
  static of(rid?: string, tmid?: string) {
    return localStore
      .keys()
      .filter((key) => key.startsWith(prefix))
      .map((key) => localStore.parsed<Entry>(key))
      .filter(
        (entry): entry is Entry =>
          entry !== undefined && [entry.rid, undefined].includes(rid) && (!tmid || entry.tmid === tmid),
      )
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
      navigator.locks.request(`${this.#key} ${this.entry.at}`, options, hold).catch(({ name }: DOMException) => {
        // WebKit takes the locks from a page that it keeps in memory, and says so when the page comes back.
        if (name === 'AbortError') this.claim(options).then(claimed)
        else claimed(true)
      })
    })
  }

  /** False once it has been released or replaced by an edit, or its login has ended. */
  isCurrent() {
    return !this.#ended.aborted && localStore.get(this.#key) === this.#stored
  }

  /** Whether it must not be sent unencrypted, as far as the browser's storage tells. */
  isSecret() {
    return this.entry.cipherText !== undefined || isStoredAsSecret(this.#key)
  }

  /** The user has gone on writing. */
  rewrite(text: string) {
    if (text === this.entry.text) return
    this.entry.text = text
    this.#store({})
  }

  /** Replaces the stored plain text with the cipher text. */
  seal(cipherText: string) {
    if (this.isCurrent()) this.#store({ text: undefined, cipherText })
  }

  release() {
    if (this.isCurrent()) storeDraft(this.#key, '')
    this.#unlock()
  }

  #store(changes: Partial<Entry>, isSecret = false) {
    storeDraft(this.#key, JSON.stringify({ ...this.entry, ...changes }), isSecret)
    this.#stored = localStore.get(this.#key)
  }
}
