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
