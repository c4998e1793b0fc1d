/*
 * Checks that both stores keep working when the browser's storage doesn't. `localStore` is read
 * synchronously and must fall back to memory, while `openStore` gives promises and must find
 * nothing rather than fail or hang. The tests share the browser's real storage, so what one leaves
 * behind is there for the next.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { localStore, openStore } from './storage'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const refuse = () => {
  throw new DOMException('', 'QuotaExceededError')
}

test.each([
  ['denies its storage', () => vi.spyOn(window, 'localStorage', 'get').mockImplementation(refuse)],
  ['has no room left', () => vi.spyOn(Storage.prototype, 'setItem').mockImplementation(refuse)],
])('a browser that %s keeps texts as long as the page', (_, begin) => {
  // This reaches the real storage. Where only `setItem` fails, "old" can still be read there, yet
  // "new" must win.
  localStore.set('draft', 'old')
  const refusing = begin()
  localStore.set('draft', 'new')
  expect([localStore.get('draft'), localStore.keys()]).toEqual(['new', ['draft']])
  localStore.remove('draft')
  expect([localStore.get('draft'), localStore.keys()]).toEqual([null, []])
  localStore.set('draft', 'kept by the page')
  refusing.mockRestore()
  localStore.set('draft', 'stored')
  // Another tab has sent it.
  localStorage.removeItem('draft')
  // The text that the page kept during the refusal must not come back once storage has worked
  // again.
  expect(localStore.get('draft')).toBeNull()
})

test('values outlive the page, and the newest call wins without being waited for', async () => {
  const store = openStore('storage-test')
  // A date must come back as a `Date`, which a detour through JSON would turn into a string.
  const at = new Date(5)
  store.set('a', 'old')
  store.remove('a')
  store.set('a', { at })
  store.set('b', 1)
  expect(await store.get('a')).toEqual({ at })
  store.remove('b')
  const nextPage = openStore('storage-test')
  expect(await Promise.all([nextPage.get('a'), nextPage.get('b'), nextPage.get('c')])).toEqual([
    { at },
    undefined,
    undefined,
  ])
})

test('a database that the browser closed is opened again', async () => {
  const open = vi.spyOn(indexedDB, 'open')
  const store = openStore('storage-test')
  await store.set('a', 1)
  // The awaited `set` ensures that the open request has its `result`, the database. The next `get`
  // finds nothing, and the one after it reads the stored 1.
  open.mock.results[0]!.value.result.close()
  expect(await store.get('a')).toBeUndefined()
  expect(await store.get('a')).toBe(1)
})

const failing = () => {
  const request = {} as IDBOpenDBRequest
  // Fires later, as the caller can attach `onerror` only after `open` has returned.
  queueMicrotask(() => request.onerror?.(new Event('error')))
  return request
}

test.each([
  ['is missing', undefined],
  [
    'refuses',
    {
      open: () => {
        throw new DOMException('', 'SecurityError')
      },
    },
  ],
  ['fails', { open: failing }],
  ['never answers', { open: () => ({}) }],
])("where the browser's database %s, nothing is found", async (_, broken) => {
  // Lets `runAllTimersAsync` skip any waiting time, so that a request without an answer doesn't
  // hold up the test.
  vi.useFakeTimers()
  vi.stubGlobal('indexedDB', broken)
  const store = openStore('storage-test')
  store.set('a', 1)
  const found = store.get('a')
  await vi.runAllTimersAsync()
  expect(await found).toBeUndefined()
})
