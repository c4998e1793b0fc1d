import { randomId } from '../random'
import { remember } from './changes'
import { Cursor } from './cursor'
import { FieldIndex, Groups } from './fieldIndex'
import { applyChange, type Change, demandedFields } from './modifier'
import type { FindOptions } from './options'
import { isNotifyingObservers, notifyObservers, Query } from './query'
import { compileSelector, conditions, type Selector, selectorOf } from './selector'
import { equal, frozen, isFields } from './values'

/** A missing selector or id means no record at all. */
type Wanted = Selector | string | null | undefined

/** Where an index holds all matches of a selector. */
interface Place {
  index: FieldIndex
  keys: unknown[]
}

/** Up to here, moving the rows of a changed record is quicker than evaluating its queries anew. */
const fewChanges = 500

/**
 * Equal queries have equal keys. Values that JSON can't represent are spelt out, so they aren't dropped or confused.
 */
const keyOf = (query: unknown) =>
  JSON.stringify(query, function (this: Record<string, unknown>, name, value) {
    const original = this[name]
    if (typeof original === 'string' || Array.isArray(original) || isFields(original)) return value
    return `\0${typeof original} ${original instanceof Date ? original.getTime() : original}`
  })

/** Live queries wait for changes under one topic for each indexed value that they ask for, or else for all changes. */
const topicOf = ({ path }: FieldIndex, key: unknown) => `${path} ${key}`
const everything = ''

/** Records in memory, found and changed in the server's selector language. None is ever changed in place. */
export class Collection<T extends { _id: string }> {
  readonly #records = new Map<string, T>()
  /** The insertion order of the records. */
  readonly #ages = new Map<string, number>()
  #lastAge = 0
  readonly #byAge = (a: T, b: T) => this.#ages.get(a._id)! - this.#ages.get(b._id)!
  readonly #indexes: FieldIndex[]
  readonly #live = new Map<string, Query<T>>()
  /** The undo step of each recorded change, keyed by the record that it replaced. */
  readonly #steps = new WeakMap<T, { before: T | undefined }>()
  readonly #waiting = new Groups<Query<T>>()

  constructor({ indexes = [] }: { indexes?: string[] } = {}) {
    this.#indexes = ['_id', ...indexes].map((path) => new FieldIndex(path))
  }

  find(selector: Selector | string = {}, options: FindOptions = {}): Cursor<T> {
    const wanted = selectorOf(selector)
    let key: string | undefined
    return new Cursor(
      () => this.#query(wanted, options),
      () => this.#liveQuery((key ??= keyOf([wanted, options])), wanted, options),
      options.reactive !== false,
    )
  }

  findOne(selector: Wanted, options?: FindOptions): T | undefined {
    if (selector === undefined || selector === null) return
    return this.find(selector, { ...options, limit: 1 }).fetch()[0]
  }

  insert(record: Omit<T, '_id'> & { _id?: string }): string {
    const _id = record._id ?? randomId()
    if (this.#records.has(_id)) throw new Error(`There is a record ${_id} already`)
    this.#write([[_id, { ...record, _id } as T]])
    return _id
  }

  update(selector: Wanted, change: Change, options: { multi?: boolean; upsert?: boolean } = {}): number {
    if (selector === undefined || selector === null) return 0
    return this.#change(selectorOf(selector), change, options).numberAffected
  }

  upsert(selector: Selector | string, change: Change): { numberAffected: number; insertedId?: string } {
    return this.#change(selectorOf(selector), change, { upsert: true })
  }

  remove(selector: Wanted): number {
    if (selector === undefined || selector === null) return 0
    const found = this.#query(selectorOf(selector)).fetch()
    this.#write(found.map(({ _id }) => [_id, undefined]))
    return found.length
  }

  /** Swaps the whole contents in one step. */
  replaceAll(records: T[]) {
    const next = new Map<string, T | undefined>(records.map((record) => [record._id, record]))
    for (const id of this.#records.keys()) if (!next.has(id)) next.set(id, undefined)
    this.#write([...next], true)
  }

  #change(selector: Selector, change: Change, { multi = false, upsert = false }) {
    // Most changes name their record by its id alone.
    const named = Object.keys(selector).length === 1 && this.#records.get(selector._id as string)
    const found = named ? [named] : this.#query(selector, multi ? {} : { limit: 1 }).fetch()
    this.#write(found.map((record) => [record._id, applyChange(record, change, selector)]))
    if (found.length > 0 || !upsert) return { numberAffected: found.length }
    const record = applyChange(demandedFields(selector), change, selector, true)
    return { numberAffected: 1, insertedId: this.insert(record as T) }
  }

  /** Returns a function that undoes a change. Several changes to one record can be undone in any order. */
  #recordStep(id: string, before: T | undefined, now: T | undefined) {
    const step = { before }
    if (before) this.#steps.set(before, step)
    return () => {
      const next = now && this.#steps.get(now)
      if (this.#records.get(id) === now) this.#write([[id, step.before]])
      else if (next) {
        next.before = step.before
        if (step.before) this.#steps.set(step.before, next)
      }
    }
  }

  #write(changes: [id: string, now: T | undefined][], atOnce = changes.length > fewChanges) {
    for (const [id, now] of changes) {
      const before = this.#records.get(id)
      if (equal(before, now)) continue
      remember(() => this.#recordStep(id, before, now))
      if (now) this.#records.set(id, frozen(now))
      else this.#records.delete(id)
      if (!before) this.#ages.set(id, ++this.#lastAge)
      for (const index of this.#indexes) index.file(id, before, now)
      if (!atOnce) for (const query of this.#concerned(before, now)) query.offer(before, now)
      // Not earlier: queries find the row of a removed record by its age.
      if (!now) this.#ages.delete(id)
    }
    if (atOnce) for (const query of this.#live.values()) query.refresh()
    // Otherwise an observer that writes would be called inside itself, once for every record of a load.
    if (!isNotifyingObservers()) notifyObservers()
  }

  /** The live queries whose result a change may touch. */
  #concerned(before: T | undefined, now: T | undefined) {
    const topics = this.#indexes.flatMap((index) =>
      [...index.keys(before), ...index.keys(now)].map((key) => topicOf(index, key)),
    )
    return new Set([everything, ...topics].flatMap((topic) => this.#waiting.get(topic)))
  }

  #query(selector: Selector, options?: FindOptions) {
    return this.#plan(selector, options).query
  }

  #plan(selector: Selector, options: FindOptions = {}) {
    // Compile first: it rejects selectors that the code below couldn't handle.
    const matches = compileSelector(selector)
    const place = this.#lookUp(selector)
    const candidates = () => (place ? this.#under(place) : this.#records.values())
    return { place, query: new Query(matches, options, candidates, this.#byAge) }
  }

  /** Identical queries share one live query for as long as any of them is in use. */
  #liveQuery(key: string, selector: Selector, options: FindOptions) {
    const known = this.#live.get(key)
    if (known) return known
    const { place, query } = this.#plan(selector, options)
    const topics = place ? place.keys.map((key) => topicOf(place.index, key)) : [everything]
    this.#live.set(key, query)
    for (const topic of topics) this.#waiting.add(topic, query)
    query.drop = () => {
      if (this.#live.get(key) !== query) return
      this.#live.delete(key)
      for (const topic of topics) this.#waiting.delete(topic, query)
    }
    return query
  }

  #lookUp(selector: Selector): Place | undefined {
    const named = conditions(selector)
    for (const index of this.#indexes) {
      const keys = index.keysOf(named)
      if (keys) return { index, keys }
    }
  }

  #under({ index, keys }: Place) {
    const ids = new Set(keys.flatMap((key) => index.ids.get(key)))
    return Array.from(ids, (id) => this.#records.get(id)!).sort(this.#byAge)
  }
}
