// biome-ignore lint/suspicious/noExplicitAny: events carry whatever their sender and listeners agree on
type Listener = (...args: any[]) => void

/** Calls the listeners of an event in the order in which they were added. */
export class Emitter {
  readonly #listeners = new Map<string, Listener[]>()

  on(event: string, listener: Listener) {
    this.#listeners.set(event, [...(this.#listeners.get(event) ?? []), listener])
    return () => this.off(event, listener)
  }

  /** Without a listener, removes all listeners of the event. */
  off(event: string, listener?: Listener) {
    const left = listener ? (this.#listeners.get(event) ?? []).filter((other) => other !== listener) : []
    if (left.length > 0) this.#listeners.set(event, left)
    else this.#listeners.delete(event)
  }

  emit(event: string, ...args: unknown[]) {
    for (const listener of this.#listeners.get(event) ?? []) {
      try {
        listener(...args)
      } catch (error) {
        // One broken listener must not keep the event from the others.
        reportError(error)
      }
    }
  }

  count(event: string) {
    return this.#listeners.get(event)?.length ?? 0
  }
}
