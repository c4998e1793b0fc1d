import { draftPrefix, storeDraft } from '../../foundation/users/drafts'

const prefix = `${draftPrefix}pending_`

interface Entry {
  /** Of the new message, or of the edited one. */
  _id: string
  rid: string
  tmid?: string
  /** Not stored if it is secret, or once it has been encrypted. */
  text?: string
  cipherText?: string
  isEdit: boolean
  /** When it left the box, in ms. */
  at: number
}

/**
 * A text that has left the box, kept in the browser until the server or the draft has it. The tab that looks after it
 * holds a lock, so no other takes it for abandoned. A message has one entry: an edit replaces what was pending before.
 */
export class Pending {
  readonly entry: Entry
  readonly #key: string
  /** Null if the browser had no room for it. */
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

  /** What earlier pages and other tabs have pending for a box, oldest first. */
  static of(rid: string, tmid: string | undefined) {
    return Object.keys(localStorage)
      .filter((key) => key.startsWith(prefix))
      .map((key): Entry | null => JSON.parse(localStorage.getItem(key) ?? 'null'))
      .filter((entry): entry is Entry => entry?.rid === rid && entry.tmid === tmid)
      .sort((a, b) => a.at - b.at)
      .map((entry) => new Pending(entry))
  }

  /** Resolves once no other tab looks after it; at once on a page without HTTPS, which has no locks. */
  claim() {
    return new Promise<void>((claimed) => {
      if (!navigator.locks) return claimed()
      const hold = () => {
        claimed()
        return this.#released
      }
      navigator.locks.request(`${this.#key} ${this.entry.at}`, hold).catch(() => claimed())
    })
  }

  /** False once it has been released, replaced by an edit, or purged with the login. */
  isCurrent() {
    return localStorage.getItem(this.#key) === this.#stored
  }

  /** From now on the browser keeps the text only as the server gets it. */
  seal(cipherText: string) {
    if (this.isCurrent()) this.#store({ text: undefined, cipherText })
  }

  release() {
    if (this.isCurrent()) storeDraft(this.#key, '')
    this.#unlock()
  }

  #store(changes: Partial<Entry>) {
    storeDraft(this.#key, JSON.stringify({ ...this.entry, ...changes }))
    this.#stored = localStorage.getItem(this.#key)
  }
}
