/*
 * Checks how addresses are built and recognised, and how the REST client turns calls into requests
 * and answers into values or errors. The address tests are pure calls. The REST tests each replace
 * `fetch` first, then look either at the recorded calls or at what the client returns or throws.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { realtime } from '../../platform/realtime'
import { _getURL, isURL } from './addresses'
import { isEmail } from './isEmail'
import { APIClient, type RequestError } from './rest'

afterEach(() => vi.unstubAllGlobals())

// End slashes and spaces around a prefix are dropped, and the query is set aside meanwhile so that
// it survives. A lone "/" becomes empty for the same reason. Absolute addresses come back
// untouched, whatever the place says.
test.each([
  ['/avatar/ann', {}, '/avatar/ann'],
  ['avatar/ann', { _root_url_path_prefix: '/chat/' }, '/chat/avatar/ann'],
  ['/avatar/ann?_dc=1', { cdn: true, _cdn_prefix: 'https://cdn.example/ ' }, 'https://cdn.example/avatar/ann?_dc=1'],
  [
    '/a',
    { cdn: false, full: true, _cdn_prefix: 'https://cdn.example', _site_url: 'https://x.example/' },
    'https://x.example/a',
  ],
  ['/', {}, ''],
  ['https://other.example/a', { full: true, _site_url: 'https://x.example' }, 'https://other.example/a'],
  ['data:image/png;base64,AA==', {}, 'data:image/png;base64,AA=='],
])('the address of %s', (path, place, address) => {
  expect(_getURL(path, place)).toBe(address)
})

test('absolute addresses', () => {
  const good = ['https://crm.example', 'HTTPS://crm.example', 'data:,a']
  const bad = ['https://', 'crm.example', '/https://crm.example', 'localhost:3000']
  expect([...good, ...bad].filter(isURL)).toEqual(good)
})

test('e-mail addresses', () => {
  const good = ['ann@parlonet.example', 'a.b+c@x', '"ann adams"@x.example', 'ann@[127.0.0.1]']
  // A domain without a dot passes, but an empty part between or after dots does not, nor does an
  // unquoted space.
  const bad = ['ann', 'ann@', '@x', 'ann@x, ben@x', 'ann adams@x', 'a..b@x', 'ann@x.', ' ann@x']
  expect([...good, ...bad].filter(isEmail)).toEqual(good)
})

const answering = (body: string, init: ResponseInit = {}) => {
  // Builds a new `Response` for each call, because a body can be read only once.
  const fetch = vi.fn(async () => new Response(body, init))
  vi.stubGlobal('fetch', fetch)
  return fetch as unknown as { mock: { calls: [string, RequestInit][] } }
}

const json = { headers: { 'Content-Type': 'application/json' } }

// `searchParams` decodes once, so "b%" would come back as "b%25" if the client encoded it twice.
// The undefined parameter is left out.
test('raw values are encoded into the URL, once', async () => {
  const fetch = answering('{"ok":true}', json)
  const params = { text: 'a & b%', query: { type: 'c' }, from: new Date(0), none: undefined }
  expect(await APIClient.v1.get('me', params)).toEqual({ ok: true })
  const { pathname, searchParams } = new URL(fetch.mock.calls[0]![0])
  expect(pathname).toBe('/api/v1/me')
  expect(Object.fromEntries(searchParams)).toEqual({
    text: 'a & b%',
    query: '{"type":"c"}',
    from: '1970-01-01T00:00:00.000Z',
  })
})

// `null` counts as an object, so `[null]` and the list of users are filtered; the 1 in `counts`
// keeps that array whole.
test('a missing record in an answer costs only itself, while numbers keep their places', async () => {
  answering('{"users":[null,{"_id":"a","emails":[null]}],"counts":[null,1]}', json)
  expect(await APIClient.v1.get('me')).toEqual({ users: [{ _id: 'a', emails: [] }], counts: [null, 1] })
})

test('a body comes last, with or without parameters before it', async () => {
  const { mock } = answering('{}', json)
  await APIClient.post('apps', { x: 1 })
  await APIClient.post('apps', { y: 2 }, { x: 1 })
  await APIClient.upload('apps', new FormData())
  expect(mock.calls.map(([address, { body }]) => [new URL(address).search, body])).toEqual([
    ['', '{"x":1}'],
    ['?y=2', '{"x":1}'],
    ['', expect.any(FormData)],
  ])
  // A content type set by the client would lack the multipart boundary that the browser adds.
  expect(new Headers(mock.calls[2]![1].headers).has('Content-Type')).toBe(false)
})

test('a failed request reports its reason, its status and the response body', async () => {
  answering('{"error":"not-allowed"}', { ...json, status: 403, statusText: 'Forbidden' })
  // `<string>` stands for a path known only at run time, which the types let through with an
  // `unknown` answer.
  const refusal = (await APIClient.delete<string>('apps/lunch').catch((error) => error)) as RequestError
  expect(refusal.message).toBe('Forbidden')
  expect(refusal.xhr).toMatchObject({ status: 403, responseJSON: { error: 'not-allowed' } })
  // Status 200 is not enough: JSON that can't be parsed is an error, and so is `success: false`
  // below.
  answering('<html>', { ...json })
  await expect(APIClient.get('apps')).rejects.toHaveProperty('xhr.status', 200)
  answering('{"success":false}', json)
  await expect(APIClient.get('apps')).rejects.toHaveProperty('xhr.status', 200)
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  await expect(APIClient.get('apps')).rejects.toHaveProperty('xhr.responseJSON.errorType', 'no-answer')
  // It may have been carried out.
  const lists = vi.spyOn(realtime.unseenChanges, 'changed')
  // Unlike the GET above, a lost POST keeps asking the server in the background until it answers,
  // then reports unseen changes. The next stub supplies that answer.
  await expect(APIClient.post('apps')).rejects.toHaveProperty('xhr.responseJSON.errorType', 'connection-lost')
  answering('0')
  await vi.waitFor(() => expect(lists).toHaveBeenCalledOnce(), 3000)
})
