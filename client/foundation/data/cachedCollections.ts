import { accounts } from '../../platform/accounts'
import { getConfig } from '../../platform/config'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { retry } from '../../platform/retry'
import { indexedStore } from '../../platform/storage'
import { Collection } from '../../platform/store/collection'
import { callbacks } from '../hooks'
import { Notifications } from '../network/streams'
import { type Check, checkCached, checkStored, passing, type Stored } from './checks'
import { loginMark } from './keptWithLogin'
import type { PermissionRecord, RoomRecord, SettingRecord, SubscriptionRecord } from './records'

export interface CachedRecord {
  _id: string
  _updatedAt?: Date
  /** Set on removed records in the server's responses. */
  _deletedAt?: Date
}

/** The records of each cached collection, by its name. Its method and its hooks are named after it. */
export interface CachedCollections {
  'public-settings': SettingRecord
  permissions: PermissionRecord
  rooms: RoomRecord
  subscriptions: SubscriptionRecord
}

type CachedName = keyof CachedCollections

interface Changed<T> {
  update?: T[]
  remove?: CachedRecord[]
}

/** Without a date they return all records, with one what has changed since. */
type CacheMethods = {
  [Name in CachedName as `${Name}/get`]: (since?: Date) => CachedCollections[Name][] | Changed<CachedCollections[Name]>
}

declare module '../../platform/methods' {
  interface Methods extends CacheMethods {}
}

type Source = 'loadFromCache' | 'loadFromServer' | 'received' | 'sync'

/** They run for each record before it is stored or removed. A removed one comes with the fields that it had here. */
type CacheHooks = {
  [Name in CachedName as `cachedCollection-${Source}-${Name}`]: (
    record: CachedCollections[Name],
    action: Action,
  ) => void
}

declare module '../hooks' {
  interface Hooks extends CacheHooks {}
}

/** A removed record may come with its id alone. */
type CacheEvents = Record<`${CachedName}-changed`, (action: Action, record: CachedRecord) => void>

declare module '../network/streams' {
  interface PublicEvents extends CacheEvents {}
  interface LoggedEvents extends CacheEvents {}
  interface UserEvents extends CacheEvents {}
}

type Action = 'inserted' | 'updated' | 'changed' | 'removed'

/** Increase this whenever data stored by older clients becomes unreadable. */
const version = 8
const maxAge = 30 * 24 * 60 * 60 * 1000

const changedAt = (record: CachedRecord) => Number(record._deletedAt ?? record._updatedAt ?? 0)

/**
 * A collection that is available right at startup. It is loaded from browser storage or, failing that, from the server,
 * then synced with the changes since and kept current by events.
 */
export class CachedCollection<T extends CachedRecord> {
  readonly name: CachedName
  readonly collection: Collection<T>
  /** Whether the records belong to the logged-in user and are cleared at logout. */
  readonly userRelated: boolean
  readonly ready = new ReactiveVar(false)
  /** Whether they are more than what the browser has kept: the server has been asked since the page was opened. */
  readonly synced = new ReactiveVar(false)
  /** Why the full load has failed. It keeps trying until it is `ready`. */
  readonly error = new ReactiveVar<unknown>(undefined)
  /** The full load from the server waits for this promise. */
  postponed?: Promise<unknown>

  readonly #eventType: 'onUser' | 'onLogged' | 'onAll'
  readonly #check: Check<T>
  readonly #secret: boolean
  readonly #traced: boolean
  #updatedAt = new Date(0)
  /** Changes that arrived as events during a request, and so are newer than its response. Undefined means removed. */
  readonly #meanwhile = new Map<string, T | undefined>()
  /** Incremented to invalidate the responses to earlier requests. */
  #turn = 0
  #saving: ReturnType<typeof setTimeout> | undefined

  constructor(options: {
    name: CachedName
    eventType?: 'onUser' | 'onLogged' | 'onAll'
    userRelated?: boolean
    indexes?: string[]
    check?: Check<T>
    /** The records hold passwords or keys: they stay in memory, and only their ids are logged. */
    secret?: boolean
  }) {
    this.name = options.name
    this.collection = new Collection<T>({ indexes: options.indexes })
    this.userRelated = options.userRelated ?? true
    this.#eventType = options.eventType ?? 'onUser'
    this.#check = options.check ?? (checkCached as Check<T>)
    this.#secret = options.secret ?? false
    this.#traced = [`debugCachedCollection-${this.name}`, 'debugCachedCollection', 'debug'].some(
      (key) => getConfig(key) === 'true',
    )
    CachedCollectionManager.register(this)
  }

  log(...words: unknown[]) {
    if (this.#traced) console.log(`CachedCollection ${this.name} =>`, ...words)
  }

  /** Fills the collection anew. */
  async init() {
    this.#turn++
    this.#meanwhile.clear()
    this.ready.set(false)
    this.error.set(undefined)
    const load = () =>
      this.loadFromServer().catch((error) => {
        this.error.set(error)
        throw error
      })
    if (await this.#unlessStale(this.loadFromCache())) this.trySync()
    else await this.#unlessStale(this.#retry(load))
    this.ready.set(true)
  }

  async loadFromCache() {
    if (this.#secret) return false
    const stored = checkStored(await this.#unlessStale(indexedStore.get(this.name)))
    const records = passing(this.#check, stored?.records ?? [])
    if (
      !stored ||
      stored.version < version ||
      stored.token !== this.#token() ||
      records.length === 0 ||
      // The server would only send the missing ones once they change.
      records.length < stored.records.length ||
      Date.now() - stored.updatedAt.getTime() >= maxAge
    ) {
      return false
    }
    this.log(`${records.length} records loaded from cache`)
    this.#fill(records, 'loadFromCache')
    this.#updatedAt = stored.updatedAt
    return true
  }

  async loadFromServer() {
    if (this.postponed) await this.#unlessStale(this.postponed)
    const asked = realtime.comparedTime()
    const records = passing(this.#check, (await this.#unlessStale(realtime.call(`${this.name}/get`))) as unknown[])
    this.log(`${records.length} records loaded from server`)
    this.#fill(records, 'loadFromServer')
    this.#advance(records, asked)
    this.save()
  }

  /** Fetches the changes since the last response, once no other call is pending. */
  trySync() {
    this.#turn++
    return this.#retry(() => this.sync())
  }

  async sync() {
    await this.#unlessStale(realtime.whenIdle())
    const asked = realtime.comparedTime()
    this.#meanwhile.clear()
    this.log('syncing from', this.#updatedAt)
    const { update = [], remove = [] } = (await this.#unlessStale(
      realtime.call(`${this.name}/get`, this.#updatedAt),
    )) as Changed<T>
    this.log(`${update.length} records updated, ${remove.length} records removed in sync`)
    const changes = [...passing(this.#check, update), ...(passing(checkCached, remove) as T[])]
    for (const change of changes.sort((a, b) => changedAt(a) - changedAt(b))) {
      const action = change._deletedAt ? 'removed' : 'changed'
      const record = action === 'removed' ? this.#removed(change) : change
      // What was removed may be there again, such as a conversation that has begun anew.
      if (!record || Number(record._updatedAt) > Number(record._deletedAt)) continue
      this.#announce('sync', record, action)
      if (!this.#meanwhile.has(record._id)) this.#apply(action, record)
    }
    this.#advance(changes, asked)
    this.save()
  }

  /** Listens for as long as the page lives, through every login. */
  setupListener() {
    const listen = () =>
      // The events of the caches are the same for all three.
      Notifications[this.#eventType as 'onAll'](`${this.name}-changed`, (action, change) =>
        this.receive(action, change),
      )
    if (this.#eventType === 'onUser') accounts.onLogin(listen)
    else listen()
  }

  /** Takes a change from an event, or a single record that the server was asked for. */
  receive(action: Action, change: CachedRecord | undefined) {
    this.log('record received', action, this.#secret ? change?._id : change)
    if (!change) return
    if (action === 'removed') this.#meanwhile.set(change._id, undefined)
    const record = action === 'removed' ? this.#removed(change) : this.#check(change)
    if (!record) return
    this.#announce('received', record, action)
    if (action !== 'removed') this.#meanwhile.set(record._id, record)
    this.#apply(action, record)
    this.save()
  }

  /** Writes the records to the browser's storage, a second after the last of a burst of changes. */
  save() {
    if (this.#secret) return
    clearTimeout(this.#saving)
    this.#saving = setTimeout(() => {
      this.log('saving cache')
      indexedStore.set(this.name, {
        updatedAt: this.#updatedAt,
        version,
        token: this.#token(),
        records: this.collection.find({}, { reactive: false }).fetch(),
      } satisfies Stored)
    }, 1000)
  }

  clearCache() {
    this.log('clearing cache')
    this.#turn++
    clearTimeout(this.#saving)
    this.#updatedAt = new Date(0)
    this.ready.set(false)
    this.collection.replaceAll([])
    return indexedStore.remove(this.name)
  }

  #token() {
    return this.userRelated ? loginMark() : undefined
  }

  /** Never settles if the response is stale, because the login has ended or a newer request has started. */
  async #unlessStale<R>(answer: Promise<R>): Promise<R> {
    const turn = this.#turn
    const result = await answer
    return turn === this.#turn ? result : new Promise(() => {})
  }

  /** Retries until the load succeeds or is superseded. */
  #retry(load: () => Promise<void>) {
    const turn = this.#turn
    return retry(load, () => turn === this.#turn)
  }

  /** Replaces all records in one step. */
  #fill(records: T[], source: 'loadFromCache' | 'loadFromServer') {
    for (const record of records) this.#announce(source, record, 'changed')
    const others = records.filter(({ _id }) => !this.#meanwhile.has(_id))
    const newer = [...this.#meanwhile.values()].filter((record) => record !== undefined)
    this.collection.replaceAll([...others, ...newer])
  }

  /** The server may name a removed record by its id alone: listeners get the rest from the copy that is held. */
  #removed(change: CachedRecord) {
    return this.#check({ ...change, ...this.collection.findOne(String(change._id), { reactive: false }) })
  }

  #announce(source: Source, record: CachedRecord, action: Action) {
    callbacks.run(`cachedCollection-${source}-${this.name}`, record, action)
  }

  #apply(action: Action, record: T) {
    if (action === 'removed') {
      this.collection.remove(record._id)
      return
    }
    const held = this.collection.findOne(record._id, { reactive: false })
    const isOlder = held?._updatedAt && record._updatedAt && record._updatedAt < held._updatedAt
    if (!isOlder) this.collection.upsert(record._id, record)
  }

  /** Moves the date on to the newest change or, without one, to when the server was `asked`. */
  #advance(records: T[], asked: Promise<number>) {
    const newest = records.reduce((latest, record) => Math.max(latest, changedAt(record)), 0)
    if (newest > this.#updatedAt.getTime()) this.#updatedAt = new Date(newest)
    else {
      this.#unlessStale(asked).then((time) => {
        this.#updatedAt = new Date(time)
        this.save()
      })
    }
    this.synced.set(true)
  }
}

// biome-ignore lint/suspicious/noExplicitAny: the manager reads no record
type AnyCache = CachedCollection<any>

/** Starts all cached collections, and notifies them of logins, logouts and reconnections. */
export const CachedCollectionManager = {
  items: [] as AnyCache[],
  started: false,

  register(cache: AnyCache) {
    CachedCollectionManager.items.push(cache)
    if (CachedCollectionManager.started) CachedCollectionManager.begin(cache)
  },

  begin(cache: AnyCache) {
    // Listen before the first load, or changes during it would be missed.
    cache.setupListener()
    if (cache.userRelated) accounts.onLogin(() => cache.init())
    else cache.init()
  },

  start() {
    CachedCollectionManager.started = true
    for (const cache of CachedCollectionManager.items) CachedCollectionManager.begin(cache)
    accounts.onLogout(() => CachedCollectionManager.clearAllCacheOnLogout())
    CachedCollectionManager.onReconnect(() => {
      for (const cache of CachedCollectionManager.items) {
        // A first load that is still running retries by itself.
        if (cache.ready.get()) cache.trySync()
      }
    })
  },

  clearAllCacheOnLogout() {
    for (const cache of CachedCollectionManager.items) if (cache.userRelated) cache.clearCache()
  },

  /** Runs `work` on every reconnection, but not on the first connection. */
  onReconnect(work: () => void) {
    let connected = realtime.status().connected
    return realtime.onReset(() => {
      if (connected) work()
      connected = true
    })
  },
}
