import { afterFlush, Dependency } from '../reactivity'
import { type FindOptions, type Order, orderBy, projection, sorted } from './options'
import { equal } from './values'

export interface Observer<T> {
  added?(record: T): void
  changed?(now: T, before: T): void
  removed?(record: T): void
}

const pendingEvents: (() => void)[] = []
let delivered = 0

/** Delivers the queued events to observers in order, even if an observer makes further changes. */
export const notifyObservers = () => {
  while (delivered < pendingEvents.length) {
    try {
      pendingEvents[delivered++]()
    } catch (error) {
      // A failing observer must not affect the writer or the other observers.
      reportError(error)
    }
  }
  pendingEvents.length = delivered = 0
}

export const isNotifyingObservers = () => delivered > 0

/** One query with its result, which follows every change that it is offered. */
export class Query<T extends { _id: string }> {
  readonly contents = new Dependency()
  readonly size = new Dependency()
  readonly #matches: (record: T) => boolean
  readonly #candidates: () => Iterable<T>
  readonly #sort: FindOptions['sort']
  readonly #order: Order<T>
  readonly #project: ((record: T) => T) | undefined
  readonly #start: number
  readonly #end: number
  /** All matches in order, also those that `skip` and `limit` hide. */
  #rows: T[]
  readonly #observers = new Set<Observer<T>>()
  #readers = 0
  /** Called when nobody reads or observes the query any more. */
  drop = () => {}

  /** The candidates come in order of age. */
  constructor(
    matches: (record: T) => boolean,
    { sort, skip = 0, limit, fields }: FindOptions,
    candidates: () => Iterable<T>,
    byAge: Order<T>,
  ) {
    this.#matches = matches
    this.#candidates = candidates
    this.#sort = sort
    this.#order = sort ? orderBy(sort, byAge) : byAge
    this.#project = fields && projection(fields)
    this.#start = skip
    this.#end = limit ? skip + limit : Number.POSITIVE_INFINITY
    this.#rows = this.#search()
  }

  fetch() {
    return this.#show(this.#rows.slice(this.#start, this.#end))
  }

  count() {
    return Math.max(0, Math.min(this.#rows.length, this.#end) - this.#start)
  }

  /** Keeps the query alive until the returned function is called. */
  hold() {
    this.#readers++
    return () => {
      this.#readers--
      // Deferred, because a computation that reruns releases the query and then reads it again.
      afterFlush(() => {
        if (this.#readers === 0) this.drop()
      })
    }
  }

  observe(observer: Observer<T>) {
    const release = this.hold()
    this.#observers.add(observer)
    this.#queueEvents([observer], [], this.fetch())
    notifyObservers()
    return () => {
      if (this.#observers.delete(observer)) release()
    }
  }

  /** Evaluates the query anew. */
  refresh() {
    const before = this.fetch()
    this.#rows = this.#search()
    const now = this.fetch()
    if (!equal(before, now)) this.#changed(before, now)
  }

  /** Follows the change of one record. */
  offer(before: T | undefined, now: T | undefined) {
    const gone = before && this.#matches(before) ? before : undefined
    const come = now && this.#matches(now) ? now : undefined
    if (!gone && !come) return
    const isWhole = this.#start === 0 && this.#end === Number.POSITIVE_INFINITY
    const old = isWhole ? this.#show(gone ? [gone] : []) : this.fetch()
    const hasMoved = this.#exchange(gone, come)
    const fresh = isWhole ? this.#show(come ? [come] : []) : this.fetch()
    if ((isWhole && hasMoved) || !equal(old, fresh)) this.#changed(old, fresh)
  }

  /** Removes one row, inserts another, or both. Returns whether a row has moved. */
  #exchange(gone: T | undefined, come: T | undefined) {
    const rows = this.#rows
    const from = gone ? this.#position(gone) : rows.length
    const to = come ? this.#position(come) : rows.length
    if (!come) rows.splice(from, 1)
    else if (!gone) rows.splice(to, 0, come)
    else {
      // Splicing twice would touch all that follows, not only what lies between.
      const end = from < to ? to - 1 : to
      const step = from < end ? 1 : -1
      for (let index = from; index !== end; index += step) rows[index] = rows[index + step]
      rows[end] = come
      return from !== end
    }
    return true
  }

  #search() {
    const rows: T[] = []
    for (const record of this.#candidates()) if (this.#matches(record)) rows.push(record)
    return this.#sort ? sorted(rows, this.#sort, this.#order) : rows
  }

  #show(rows: T[]) {
    return this.#project ? rows.map(this.#project) : rows
  }

  /** The index that a record has, or would have. */
  #position(record: T) {
    let low = 0
    let high = this.#rows.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.#order(this.#rows[middle], record) < 0) low = middle + 1
      else high = middle
    }
    return low
  }

  /** Both lists may leave out what stayed as it was. */
  #changed(before: T[], now: T[]) {
    this.contents.changed()
    if (before.length !== now.length) this.size.changed()
    if (this.#observers.size > 0) this.#queueEvents([...this.#observers], before, now)
  }

  #queueEvents(observers: Observer<T>[], before: T[], now: T[]) {
    const old = new Map(before.map((record) => [record._id, record]))
    const fresh = new Set(now.map((record) => record._id))
    const queue = (event: (observer: Observer<T>) => void) => {
      for (const observer of observers) pendingEvents.push(() => this.#observers.has(observer) && event(observer))
    }
    // Removals first, so that an observer that indexes records by name doesn't delete a new one with the same name.
    for (const record of before) if (!fresh.has(record._id)) queue((observer) => observer.removed?.(record))
    for (const record of now) {
      const earlier = old.get(record._id)
      if (!earlier) queue((observer) => observer.added?.(record))
      else if (!equal(earlier, record)) queue((observer) => observer.changed?.(record, earlier))
    }
  }
}
