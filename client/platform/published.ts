import type { Message } from './socket'
import type { Collection } from './store/collection'

/** Keeps a collection equal to what the server publishes under its name. */
export class Published {
  // biome-ignore lint/suspicious/noExplicitAny: whoever binds the collection knows its records
  readonly #collection: Collection<any>
  /** What has come since the connection was last opened. */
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

  /** A new connection publishes everything anew. Until it has, the old records stay. */
  renew() {
    this.#fresh.clear()
  }

  /** Everything has come again; what has not is gone. */
  renewed() {
    this.#collection.remove({ _id: { $nin: [...this.#fresh] } })
  }
}
