import { Dependency } from './reactivity'

export interface Registered {
  id: string
  /** Lower ones come first; entries without one follow in the order in which they were added. */
  order?: number
  /** Whether the entry is offered now. */
  condition?: () => boolean
}

const position = ({ order }: Registered) => order ?? Number.MAX_VALUE

/** An ordered list that features add to, such as the entries of a menu. */
export class Registry<T extends Registered> {
  readonly #entries = new Map<string, T>()
  readonly #changed = new Dependency()

  /** Replaces an entry that has the same id. */
  add(entry: T) {
    this.#entries.set(entry.id, entry)
    this.#changed.changed()
  }

  remove(id: string) {
    if (this.#entries.delete(id)) this.#changed.changed()
  }

  /** Reactive. */
  get(id: string) {
    this.#changed.depend()
    return this.#entries.get(id)
  }

  /** The entries whose condition holds, in their order. Reactive. */
  offered() {
    this.#changed.depend()
    return [...this.#entries.values()]
      .filter(({ condition }) => !condition || condition())
      .sort((a, b) => position(a) - position(b))
  }
}
