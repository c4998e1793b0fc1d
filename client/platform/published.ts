import type { Message } from './socket'
import type { Collection } from './store/collection'

/** Keeps a collection equal to what the server publishes under its name. */
export class Published {
  // biome-ignore lint/suspicious/noExplicitAny: whoever binds the collection knows its records
  readonly #collection: Collection<any>
  /** The ids received since the connection was last opened. */
  readonly #fresh = new Set<string>()

  // biome-ignore lint/suspicious/noExplicitAny: whoever binds the collection knows its records
  constructor(collection: Collection<any>) {
    this.#collection = collection
  }

  receive({ msg, id, fields = {}, cleared = [] }: Message) {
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
