import { ReactiveDict } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { CachedCollection } from './data/cachedCollections'
import type { SettingRecord } from './data/records'

/** The server's settings and the types of their values. A folder adds those that it reads in its `names.ts`. */
// biome-ignore lint/suspicious/noEmptyInterface: other folders extend it
export interface Settings {}

export type SettingName = keyof Settings

type LoadCallback<Value = unknown> = (key: string, value: Value, initialLoad: boolean) => void
type Watched = SettingName | '*' | RegExp

/** The server's public settings, as far as they have arrived. They survive a logout. */
class PublicSettings {
  readonly cachedCollection = new CachedCollection<SettingRecord>({
    name: 'public-settings',
    eventType: 'onAll',
    userRelated: false,
  })
  readonly collection = this.cachedCollection.collection
  readonly dict = new ReactiveDict()
  readonly #callbacks = new Map<string, LoadCallback[]>()
  readonly #patterns = new Map<string, { regex: RegExp; callbacks: LoadCallback[] }>()

  /** Returns undefined before the setting has arrived, and null after it was removed. */
  get<Name extends SettingName>(key: Name) {
    return this.dict.get(key) as Settings[Name] | undefined
  }

  set<Name extends SettingName>(key: Name, value: Settings[Name]) {
    return realtime.call('saveSetting', key, value)
  }

  batchSet(settings: { _id: string; value: unknown; editor?: string }[]) {
    return realtime.call('saveSettings', settings)
  }

  /** Calls back at every change from now on of a key, of all keys ("*"), or of those that match a pattern. */
  onload<Name extends SettingName>(keys: Name | Name[], callback: LoadCallback<Settings[Name] | null>): void
  onload(keys: Watched | Watched[], callback: LoadCallback): void
  onload(keys: Watched | Watched[], callback: LoadCallback) {
    for (const key of [keys].flat()) {
      if (key instanceof RegExp) {
        const entry = this.#patterns.get(key.source) ?? { regex: key, callbacks: [] }
        entry.callbacks.push(callback)
        this.#patterns.set(key.source, entry)
      } else {
        this.#callbacks.set(key, [...(this.#callbacks.get(key) ?? []), callback])
      }
    }
  }

  load(key: string, value: unknown, initialLoad: boolean) {
    const matching = [...this.#patterns.values()].filter(({ regex }) => key.search(regex) >= 0)
    for (const callback of [
      ...(this.#callbacks.get('*') ?? []),
      ...(this.#callbacks.get(key) ?? []),
      ...matching.flatMap(({ callbacks }) => callbacks),
    ]) {
      callback(key, value, initialLoad)
    }
  }

  init() {
    let initialLoad = true
    const store = ({ _id, value }: { _id: string; value: unknown }) => {
      this.dict.set(_id, value)
      this.load(_id, value, initialLoad)
    }
    this.collection.find().observe({ added: store, changed: store, removed: ({ _id }) => store({ _id, value: null }) })
    initialLoad = false
  }
}

export const settings = new PublicSettings()
settings.init()
