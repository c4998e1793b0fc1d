import { afterEach, expect, test, vi } from 'vitest'
import { openStore } from './storage'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('values outlive the page, and the newest call wins without being waited for', async () => {
  const store = openStore('storage-test')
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
  open.mock.results[0]!.value.result.close()
  expect(await store.get('a')).toBeUndefined()
  expect(await store.get('a')).toBe(1)
})

const failing = () => {
  const request = {} as IDBOpenDBRequest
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
  vi.useFakeTimers()
  vi.stubGlobal('indexedDB', broken)
  const store = openStore('storage-test')
  store.set('a', 1)
  const found = store.get('a')
  await vi.runAllTimersAsync()
  expect(await found).toBeUndefined()
})
