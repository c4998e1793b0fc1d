import type { Query } from './query'
import { choices, conditions, isScalar, type Selector, someAt } from './selector'

/** Lists under keys. */
class Groups<V> {
  readonly #groups = new Map<unknown, V[]>()

  get(key: unknown): readonly V[] {
    return this.#groups.get(key) ?? []
  }

  add(key: unknown, value: V) {
    const group = this.#groups.get(key)
    if (group) group.push(value)
    else this.#groups.set(key, [value])
  }

  delete(key: unknown, value: V) {
    const group = this.#groups.get(key) ?? []
    const position = group.indexOf(value)
    if (position >= 0) group.splice(position, 1)
    if (group.length === 0) this.#groups.delete(key)
  }

  clear() {
    this.#groups.clear()
  }
}

/** What stands under each value of one field: the ids of records, and the live queries that ask for that value. */
export class FieldIndex<T extends { _id: string }> {
  readonly ids = new Groups<string>()
  readonly queries = new Groups<Query<T>>()
  readonly #path: string
  readonly #collect: (record: object) => boolean
  #keys: unknown[] = []

  constructor(path: string) {
    this.#path = path
    this.#collect = someAt(path, (value) => {
      this.#keys.push(value ?? null)
      return false
    })
  }

  /** The keys under which all matches of a selector stand, if it names them. */
  keysOf(selector: Selector) {
    for (const [path, condition] of conditions(selector)) {
      const values = path === this.#path ? choices(condition) : undefined
      if (values?.every(isScalar)) return values.map((value) => value ?? null)
    }
  }

  /** Files a record anew and answers the queries that the change may concern. */
  replace(id: string, before: T | undefined, now: T | undefined) {
    const old = this.#keysOfRecord(before)
    const fresh = this.#keysOfRecord(now)
    for (const key of old) if (!fresh.includes(key)) this.ids.delete(key, id)
    for (const key of fresh) if (!old.includes(key)) this.ids.add(key, id)
    return [...old, ...fresh].flatMap((key) => this.queries.get(key))
  }

  /** Every value by which a selector can find the record. */
  #keysOfRecord(record: T | undefined) {
    this.#keys = []
    if (record) this.#collect(record)
    return this.#keys
  }
}
