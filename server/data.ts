/*
 * Holds the server's records in memory, one Table for each kind, with Data as the bundle of them.
 * Changes go through insert, update and remove, which first alter the collection and then call the
 * listeners, synchronously and in the order they were added. Removed records are kept aside with a
 * date, so that since can report what has gone as well as what has changed.
 */
import type {
  MessageRecord,
  PermissionRecord,
  RoleRecord,
  RoomRecord,
  SettingRecord,
  Status,
  SubscriptionRecord,
  UserRecord,
} from '../client/foundation/data/records'
import { Collection } from '../client/platform/store/collection'
import type { FindOptions } from '../client/platform/store/options'
import { compileSelector, type Selector } from '../client/platform/store/selector'

interface Stored {
  _id: string
  _updatedAt?: Date
}

/** One that the administrator offers beside the usual ones. */
export interface CustomStatus extends Stored {
  name: string
  statusType?: Status
}

export type Action = 'inserted' | 'updated' | 'removed'
type Listener<T> = (action: Action, record: T, before: T | undefined) => void

/** Records of one kind: stamps every change, remembers what was removed, and tells both in one place. */
export class Table<T extends Stored> {
  readonly #records: Collection<T>
  readonly #removed: (T & { _deletedAt: Date })[] = []
  readonly #listeners: Listener<T>[] = []

  constructor(...indexes: string[]) {
    this.#records = new Collection<T>({ indexes })
  }

  find(selector?: Selector | string, options?: FindOptions) {
    return this.#records.find(selector, options).fetch()
  }

  findOne(selector: Selector | string) {
    return this.#records.findOne(selector)
  }

  /** Puts in what was there before anybody listened. */
  fill(records: T[]) {
    // Replaces the whole content without a stamp and without a word to the listeners, so the
    // records must bring their own _updatedAt if since is to find them.
    this.#records.replaceAll(records)
  }

  insert(record: Omit<T, '_id'> & { _id?: string }) {
    // The stamp stands before the spread, so a record that brings its own _updatedAt keeps it.
    // Reading the record back gives the listeners its _id even when the caller named none.
    const stored = this.#records.findOne(this.#records.insert({ _updatedAt: new Date(), ...record }))!
    this.#tell('inserted', stored)
    return stored
  }

  /** Changes all records that match. */
  update(selector: Selector | string, change: Record<string, Record<string, unknown>>) {
    // Matches are collected before the change, because a change to a selected field, such as a new
    // rid, may keep the selector from finding them afterwards. Below, each is looked up by its _id
    // instead.
    const before = this.find(selector)
    // Merging into the caller's $set keeps its fields and any other operators, while the new date
    // wins over one the caller gave.
    const stamped = { ...change, $set: { ...change.$set, _updatedAt: new Date() } }
    this.#records.update(selector, stamped, { multi: true })
    for (const record of before) this.#tell('updated', this.#records.findOne(record._id)!, record)
  }

  remove(selector: Selector | string) {
    const gone = this.find(selector)
    this.#records.remove(selector)
    for (const record of gone) {
      // The date goes on a copy, so the record that listeners receive carries no _deletedAt.
      this.#removed.push({ ...record, _deletedAt: new Date() })
      this.#tell('removed', record, record)
    }
  }

  /** What a browser that was away needs to catch up. */
  since(time: Date, selector: Selector = {}) {
    // Removed records are no longer in the collection, so the selector is compiled to test them by
    // hand, as they were when they went. Both comparisons are strict: a change stamped exactly at
    // the given time is left out.
    const matches = compileSelector(selector)
    return {
      update: this.find({ ...selector, _updatedAt: { $gt: time } }),
      remove: this.#removed.filter((record) => record._deletedAt > time && matches(record)),
    }
  }

  onChange(listener: Listener<T>) {
    this.#listeners.push(listener)
  }

  #tell(action: Action, record: T, before?: T) {
    for (const listener of this.#listeners) listener(action, record, before)
  }
}

export class Data {
  readonly users = new Table<UserRecord>('username')
  readonly rooms = new Table<RoomRecord>('name')
  readonly subscriptions = new Table<SubscriptionRecord>('rid', 'u._id')
  readonly messages = new Table<MessageRecord>('rid')
  readonly customStatuses = new Table<CustomStatus>()
  readonly settings = new Table<SettingRecord>()
  readonly permissions = new Table<PermissionRecord>()
  readonly roles = new Table<RoleRecord & Stored>()
  /** What opens rooms to those who are no members. No record may carry it. */
  readonly joinCodes = new Map<string, string>()

  setting(id: string) {
    return this.settings.findOne(id)?.value
  }
}
