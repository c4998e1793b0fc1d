import { Collection } from '../../client/platform/store/collection'
import type { FindOptions } from '../../client/platform/store/options'
import { compileSelector, type Selector } from '../../client/platform/store/selector'
import { check } from './check'
import { invalid } from './errors'

export interface Stored {
  _id: string
  _updatedAt?: Date
}

export type Action = 'inserted' | 'updated' | 'removed'
/** All that clients can rely on being told: whether a record is there or gone. */
export const toldAs = (action: Action) => (action === 'removed' ? 'removed' : 'changed')

type Listener<T> = (action: Action, record: T, before: T | undefined) => void

/** Records of one kind. Sets `_updatedAt` on every change, remembers removals, and reports both to listeners. */
export class Table<T extends Stored> {
  readonly #records: Collection<T>
  readonly #removed: (T & { _deletedAt: Date })[] = []
  readonly #listeners = new Set<Listener<T>>()

  constructor(...indexes: string[]) {
    this.#records = new Collection<T>({ indexes })
  }

  find(selector?: Selector | string, options?: FindOptions) {
    return this.#records.find(selector, options).fetch()
  }

  findOne(selector: Selector | string) {
    return this.#records.findOne(selector)
  }

  /** The record with an id, or another field, that a client has sent. `what` names it in the error. */
  require(what: string, value: unknown, field = '_id') {
    check(value, 'string')
    const record = this.findOne(field === '_id' ? value : { [field]: value })
    if (!record) throw invalid(what)
    return record
  }

  /** Replaces all records at once, without calling the listeners. */
  fill(records: T[]) {
    this.#records.replaceAll(records)
  }

  insert(record: Omit<T, '_id'> & { _id?: string }) {
    const stored = this.#records.findOne(this.#records.insert({ _updatedAt: new Date(), ...record }))!
    this.#notify('inserted', stored)
    return stored
  }

  /** Changes all records that match. */
  update(selector: Selector | string, change: Record<string, Record<string, unknown>>) {
    const before = this.find(selector)
    const stamped = { ...change, $set: { ...change.$set, _updatedAt: new Date() } }
    this.#records.update(selector, stamped, { multi: true })
    for (const record of before) this.#notify('updated', this.#records.findOne(record._id)!, record)
  }

  remove(selector: Selector | string) {
    const gone = this.find(selector)
    this.#records.remove(selector)
    for (const record of gone) {
      this.#removed.push({ ...record, _deletedAt: new Date() })
      this.#notify('removed', record, record)
    }
  }

  /** The whole records that were removed after `time`, for the server's own use. */
  removedSince(time: Date, selector: Selector = {}) {
    const matches = compileSelector(selector)
    return this.#removed.filter((record) => record._deletedAt > time && matches(record))
  }

  /** The changes that a client has missed since `time`. Of a removed record it gets only the id. */
  since(time: Date, selector: Selector = {}) {
    return {
      update: this.find({ ...selector, _updatedAt: { $gt: time } }),
      remove: this.removedSince(time, selector).map(({ _id, _deletedAt }) => ({ _id, _deletedAt })),
    }
  }

  /** Returns a function that removes the listener. */
  onChange(listener: Listener<T>) {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  #notify(action: Action, record: T, before?: T) {
    for (const listener of this.#listeners) listener(action, record, before)
  }
}
