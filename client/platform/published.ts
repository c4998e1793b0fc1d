import type { Message } from './socket'
import type { Collection } from './store/collection'

/** Returns the usable ones of a record's fields. */
export type Check = (fields: object) => object | undefined

/** Keeps a collection equal to what the server publishes under its name. */
export class Published {
  // biome-ignore lint/suspicious/noExplicitAny: whoever binds the collection knows its records
  readonly #collection: Collection<any>
  readonly #check: Check
  /** The ids received since the connection was last opened. */
  readonly #fresh = new Set<string>()

  // biome-ignore lint/suspicious/noExplicitAny: whoever binds the collection knows its records
  constructor(collection: Collection<any>, check: Check = (fields) => fields) {
    this.#collection = collection
    this.#check = check
  }

  receive({ msg, id, fields: sent = {}, cleared = [] }: Message) {
    const fields = this.#check(sent) ?? {}
    if (msg === 'removed') {
      this.#fresh.delete(id)
      this.#collection.remove(id)
    } else if (msg === 'added') {
      this.#fresh.add(id)
      this.#collection.upsert(id, { ...fields, _id: id })
    } else {
      const unset = Object.fromEntries(cleared.map((name: string) => [name, '']))
      this.#collection.update(id, { $set: fields, $unset: unset })
    }
  }

  /** A new connection publishes everything again. The old records stay until it has finished. */
  renew() {
    this.#fresh.clear()
  }

  /** Removes the records that the new connection didn't publish again. */
  renewed() {
    this.#collection.remove({ _id: { $nin: [...this.#fresh] } })
  }
}
