import { draftPrefix, isStoredAsSecret, storeDraft, storedDraft } from '../../foundation/users/drafts'
import { localStore } from '../../platform/storage'
import { type Answered, fromStored, toStored } from './outbox'

/** The draft of a room or thread in the browser's storage, on which any of the user's tabs may go on. */
export class SharedDraft {
  readonly key: string
  /** What the draft answers is stored beside it. */
  readonly #answeredKey: string
  /** The stored text as the box has it. Undefined while it is another tab's, and the box has words of its own. */
  #known: string | undefined

  constructor(rid: string, tmid?: string) {
    const name = tmid ? `${rid}_${tmid}` : rid
    this.key = draftPrefix + name
    this.#answeredKey = `${draftPrefix}answers_${name}`
  }

  isOthers() {
    return this.#known === undefined
  }

  isStored() {
    return localStore.get(this.key) !== null
  }

  hasChanged() {
    return (storedDraft(this.key) ?? '') !== this.#known
  }

  load() {
    this.#known = storedDraft(this.key) ?? ''
    // An earlier client has also stored what was answered without a text.
    const answered = fromStored(this.#known ? localStore.parsed(this.#answeredKey) : undefined)
    return { text: this.#known, isSecret: isStoredAsSecret(this.key), ...answered }
  }

  /** Returns whether it could be stored. Nobody would ever see what another tab has written a moment ago. */
  save(draft: Answered & { text: string; isSecret: boolean }) {
    const stored = localStore.get(this.key)
    if (stored && stored !== this.#known) {
      this.#known = undefined
      return false
    }
    // Alone, it would lead the next day's text into the thread.
    const isAnswer = draft.text !== '' && draft.reply.length > 0
    storeDraft(this.#answeredKey, isAnswer ? JSON.stringify(toStored(draft)) : '')
    storeDraft(this.key, draft.text, draft.isSecret)
    this.#known = draft.text
    return true
  }
}
