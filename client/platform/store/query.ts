import { afterFlush, Dependency } from '../reactivity'
import { compileSelector, type Selector } from './selector'
import { compare, equal, type Fields, isFields, read } from './values'

export interface FindOptions {
  sort?: Record<string, 1 | -1> | [path: string, direction: 'asc' | 'desc'][]
  skip?: number
  limit?: number
  /** The fields to take in, or those to leave out. Who reads such a query runs again only when these change. */
  fields?: Record<string, 0 | 1>
  reactive?: boolean
}

export interface Observer<T> {
  added?(record: T): void
  changed?(now: T, before: T): void
  removed?(record: T): void
}

type Order<T> = (a: T, b: T) => number

const orderBy = <T>(sort: NonNullable<FindOptions['sort']>, otherwise: Order<T>): Order<T> =>
  (Array.isArray(sort) ? sort : Object.entries(sort)).reduceRight<Order<T>>((next, [path, direction]) => {
    const names = path.split('.')
    const at = names.length > 1 ? (record: T) => names.reduce<unknown>(read, record) : (record: T) => read(record, path)
    const sign = direction === 'desc' || direction === -1 ? -1 : 1
    return (a, b) => sign * compare(at(a), at(b)) || next(a, b)
  }, otherwise)

/** Keeps in a value only what stands at the paths, or all but that; a list stands for its items. */
const trim = (value: unknown, paths: string[][], keep: boolean): unknown => {
  if (Array.isArray(value)) return value.map((item) => trim(item, paths, keep))
  if (!isFields(value)) return value
  const kept = Object.entries(value).flatMap(([name, inner]) => {
    const deeper = paths.filter((path) => path[0] === name).map((path) => path.slice(1))
    if (deeper.length === 0 || deeper.some((path) => path.length === 0)) {
      return deeper.length > 0 === keep ? [[name, inner]] : []
    }
    return [[name, trim(inner, deeper, keep)]]
  })
  return Object.fromEntries(kept)
}

const projection = (fields: Fields) => {
  const { _id, ...others } = fields
  const named = Object.values(others).map(Boolean)
  const keep = named[0] ?? Boolean(_id)
  if (named.includes(!keep)) throw new Error('Fields are either taken in or left out')
  const paths = Object.keys(others)
  // The id comes along unless it is left out by name.
  if ((_id === undefined || Boolean(_id)) === keep) paths.push('_id')
  const split = paths.map((path) => path.split('.'))
  return <T>(record: T) => trim(record, split, keep) as T
}

const news: (() => void)[] = []
let told = 0

/** Tells observers what has happened, in that order, also when one of them makes further changes. */
export const tellObservers = () => {
  while (told < news.length) {
    try {
      news[told++]()
    } catch (error) {
      // Neither the writer nor the other observers can help it.
      queueMicrotask(() => {
        throw error
      })
    }
  }
  news.length = told = 0
}

/** One query with its result, which follows every change that it is offered. */
export class Query<T extends { _id: string }> {
  readonly contents = new Dependency()
  readonly size = new Dependency()
  readonly selector: Selector
  readonly #matches: (record: T) => boolean
  readonly #order: Order<T>
  readonly #isSorted: boolean
  readonly #project: ((record: T) => T) | undefined
  readonly #start: number
  readonly #end: number
  readonly #observers = new Set<Observer<T>>()
  #readers = 0
  /** All matches in order, also those that `skip` and `limit` hide. */
  #rows: T[]
  /** Called when nobody reads or observes the query any more. */
  drop = () => {}

  /** The records come in order of age. */
  constructor(
    selector: Selector,
    { sort, skip = 0, limit, fields }: FindOptions,
    records: Iterable<T>,
    byAge: Order<T>,
  ) {
    this.selector = selector
    this.#matches = compileSelector(selector)
    this.#isSorted = sort !== undefined
    this.#order = sort ? orderBy(sort, byAge) : byAge
    this.#project = fields && projection(fields)
    this.#start = skip
    this.#end = limit ? skip + limit : Number.POSITIVE_INFINITY
    this.#rows = this.#find(records)
  }

  fetch() {
    return this.#show(this.#rows.slice(this.#start, this.#end))
  }

  count() {
    return Math.max(0, Math.min(this.#rows.length, this.#end) - this.#start)
  }

  /** Keeps the query alive until the answered function is called. */
  hold() {
    this.#readers++
    return () => {
      this.#readers--
      // A computation that runs again lets go first and then reads the same once more.
      afterFlush(() => {
        if (this.#readers === 0) this.drop()
      })
    }
  }

  observe(observer: Observer<T>) {
    const release = this.hold()
    this.#observers.add(observer)
    this.#tell([observer], [], this.fetch())
    tellObservers()
    return () => {
      if (this.#observers.delete(observer)) release()
    }
  }

  /** Evaluates the query anew after a change of everything. */
  refresh(records: Iterable<T>) {
    const before = this.fetch()
    this.#rows = this.#find(records)
    const now = this.fetch()
    if (!equal(before, now)) this.#changed(before, now)
  }

  /** Follows the change of one record. */
  offer(before: T | undefined, now: T | undefined) {
    const leaves = before !== undefined && this.#matches(before)
    const enters = now !== undefined && this.#matches(now)
    if (!leaves && !enters) return
    const isWindow = this.#start > 0 || this.#end < Number.POSITIVE_INFINITY
    const old = isWindow ? this.fetch() : this.#show(leaves ? [before] : [])
    const from = leaves ? this.#position(before) : -1
    if (leaves) this.#rows.splice(from, 1)
    const to = enters ? this.#position(now) : -1
    if (enters) this.#rows.splice(to, 0, now)
    const fresh = isWindow ? this.fetch() : this.#show(enters ? [now] : [])
    const hasMoved = !isWindow && from !== to
    if (hasMoved || !equal(old, fresh)) this.#changed(old, fresh)
  }

  #find(records: Iterable<T>) {
    const rows: T[] = []
    for (const record of records) if (this.#matches(record)) rows.push(record)
    return this.#isSorted ? rows.sort(this.#order) : rows
  }

  #show(rows: T[]) {
    return this.#project ? rows.map(this.#project) : rows
  }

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

  #changed(before: T[], now: T[]) {
    this.contents.changed()
    if (before.length !== now.length) this.size.changed()
    if (this.#observers.size > 0) this.#tell([...this.#observers], before, now)
  }

  #tell(observers: Observer<T>[], before: T[], now: T[]) {
    const earlier = new Map(before.map((record) => [record._id, record]))
    const events: ((observer: Observer<T>) => void)[] = []
    for (const record of now) {
      const old = earlier.get(record._id)
      earlier.delete(record._id)
      if (!old) events.push((observer) => observer.added?.(record))
      else if (!equal(old, record)) events.push((observer) => observer.changed?.(record, old))
    }
    // First, so that whoever files records by name doesn't lose a successor of that name.
    events.unshift(...Array.from(earlier.values(), (record) => (observer: Observer<T>) => observer.removed?.(record)))
    for (const event of events) {
      for (const observer of observers) news.push(() => this.#observers.has(observer) && event(observer))
    }
  }
}
