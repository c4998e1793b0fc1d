/** A map that refuses a second entry under one name, so that no area silently replaces another's. */
export class Registry<T> extends Map<string, T> {
  readonly #kind: string

  constructor(kind: string) {
    super()
    this.#kind = kind
  }

  add(name: string, entry: T) {
    if (this.has(name)) throw new Error(`The ${this.#kind} "${name}" is registered twice`)
    this.set(name, entry)
  }
}
