/**
 * Texts in one of the browser's own storages. What it refuses to keep, because it is denied or full, lasts as long as the
 * page.
 */
const textStore = (name: 'localStorage' | 'sessionStorage') => {
  const inMemory = new Map<string, string>()
  /** Where the storage is denied, even its name throws. */
  const attempt = <R>(work: (storage: Storage) => R) => {
    try {
      return work(window[name])
    } catch {
      return undefined
    }
  }

  const store = {
    get: (key: string) => attempt((storage) => storage.getItem(key)) ?? inMemory.get(key) ?? null,
    set(key: string, text: string) {
      try {
        window[name].setItem(key, text)
        inMemory.delete(key)
      } catch {
        // An older text would hide this one.
        store.remove(key)
        inMemory.set(key, text)
      }
    },
    remove(key: string) {
      inMemory.delete(key)
      attempt((storage) => storage.removeItem(key))
    },
    keys: () => [...new Set([...(attempt(Object.keys) ?? []), ...inMemory.keys()])],
    /** A value that was stored as JSON. One that can't be read counts as absent. */
    parsed<T>(key: string): T | undefined {
      try {
        return JSON.parse(store.get(key) ?? 'null') ?? undefined
      } catch {
        return undefined
      }
    },
  }
  return store
}

export const localStore = textStore('localStorage')
export const sessionStore = textStore('sessionStorage')

// A page that comes back from the browser's memory has missed what others stored meanwhile. No key: it may be anything.
addEventListener('pageshow', ({ persisted }) => persisted && dispatchEvent(new StorageEvent('storage')))

const openDatabase = (name: string) =>
  new Promise<IDBDatabase | undefined>((resolve) => {
    const opening = indexedDB.open(name)
    opening.onupgradeneeded = () => opening.result.createObjectStore('values')
    opening.onsuccess = () => resolve(opening.result)
    opening.onerror = () => resolve(undefined)
  }).catch(() => undefined)

/** Some browsers never respond when their database is broken. */
const timeout = 3000

/**
 * Persistent storage. Where the browser has none (a private window, a full disk, a broken database), every call
 * resolves to undefined. Calls take effect in order.
 */
export const openStore = (name: string) => {
  let opened: ReturnType<typeof openDatabase> | undefined

  const run = async <T>(mode: IDBTransactionMode, work: (values: IDBObjectStore) => IDBRequest<T>) => {
    const database = await (opened ??= openDatabase(name))
    if (!database) return undefined
    let transaction: IDBTransaction
    try {
      transaction = database.transaction('values', mode)
    } catch {
      // The browser has closed it; the next call opens it again.
      opened = undefined
      return undefined
    }
    const request = work(transaction.objectStore('values'))
    // Without this, WebKit keeps the database from all tabs if the page is left meanwhile.
    transaction.commit()
    return new Promise<T | undefined>((resolve) => {
      transaction.oncomplete = () => resolve(request.result)
      transaction.onabort = () => resolve(undefined)
    })
  }

  return {
    get: <T>(key: string): Promise<T | undefined> =>
      Promise.race([
        run<T>('readonly', (values) => values.get(key)),
        new Promise<undefined>((resolve) => setTimeout(resolve, timeout)),
      ]),
    set: async (key: string, value: unknown) => {
      await run('readwrite', (values) => values.put(value, key))
    },
    /** Leaves an existing value as it is. */
    add: (key: string, value: unknown) => run('readwrite', (values) => values.add(value, key)),
    remove: (key: string) => run('readwrite', (values) => values.delete(key)),
  }
}

export const indexedStore = openStore('parlonet')
