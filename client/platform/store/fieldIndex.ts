import { choices, type conditions, isScalar, someAt } from './selector'

/** A multimap. */
export class Groups<V> {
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
}

/** The ids of records under the values of one field. */
export class FieldIndex {
  readonly path: string
  readonly ids = new Groups<string>()
  readonly #collect: (record: object) => boolean
  #found: unknown[] = []

  constructor(path: string) {
    this.path = path
    this.#collect = someAt(path, (value) => {
      const key = value ?? null
      if (isScalar(key) && !this.#found.includes(key)) this.#found.push(key)
      return false
    })
  }

  /** Every value by which a selector can find the record. */
  keys(record: object | undefined) {
    this.#found = []
    if (record) this.#collect(record)
    return this.#found
  }

  /** Returns the index keys that cover all matches of the conditions, if the conditions name any. */
  keysOf(named: ReturnType<typeof conditions>) {
    for (const [path, condition] of named) {
      const values = path === this.path ? choices(condition) : undefined
      if (values?.every(isScalar)) return values.map((value) => value ?? null)
    }
  }

  file(id: string, before: object | undefined, now: object | undefined) {
    const old = this.keys(before)
    const fresh = this.keys(now)
    for (const key of old) if (!fresh.includes(key)) this.ids.delete(key, id)
    for (const key of fresh) if (!old.includes(key)) this.ids.add(key, id)
  }
}
