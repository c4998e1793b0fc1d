import { getListener, getOwner, onCleanup } from 'solid-js'
import type { Observer, Query } from './query'

/** A query that can be read, inside a computation also reactively, and observed. */
export class Cursor<T extends { _id: string }> {
  readonly #once: () => Query<T>
  readonly #live: () => Query<T>
  readonly #reactive: boolean

  constructor(once: () => Query<T>, live: () => Query<T>, reactive: boolean) {
    this.#once = once
    this.#live = live
    this.#reactive = reactive
  }

  #read(what: 'contents' | 'size') {
    if (!this.#reactive || !getListener()) return this.#once()
    const query = this.#live()
    onCleanup(query.hold())
    query[what].depend()
    return query
  }

  fetch(): T[] {
    return this.#read('contents').fetch()
  }

  count(): number {
    return this.#read('size').count()
  }

  map<R>(change: (record: T, index: number) => R): R[] {
    return this.fetch().map(change)
  }

  forEach(work: (record: T, index: number) => void) {
    this.fetch().forEach(work)
  }

  [Symbol.iterator]() {
    return this.fetch()[Symbol.iterator]()
  }

  /** Calls back at once: now for every record that is there, later with each change. Ends with the screen that began it. */
  observe(observer: Observer<T>) {
    const stop = this.#live().observe(observer)
    if (getOwner()) onCleanup(stop)
    return { stop }
  }
}
