/*
 * Tests the building blocks of the server from outside, over real HTTP requests and sockets:
 * registration, routing, files, paging, publications, settings and the ways an area can extend the
 * rest. Each test starts its own server through start, registers what it needs on it, and then
 * compares what clients receive. Several tests collect the frames a client got and search them at
 * the end, so the awaited calls before that matter.
 */
import { expect, onTestFinished, test } from 'vitest'
import { loginHandlers } from '../chat/login'
import { createRoom } from '../chat/rooms'
import { connect } from '../plainClient'
import { startServer } from '../server'
import { addAreas } from './area'
import { paged } from './paging'
import { fileReply, html } from './replies'
import type { Server } from './server'
import { privateSettings, publicSettings } from './settings'
import { Table } from './table'

/**
 * Must be called while a test runs, because onTestFinished ties the server's shutdown to that
 * test, whether it passes or fails.
 */
const start = async () => {
  const { server, port, url, stop } = await startServer()
  onTestFinished(stop)
  const request = (path: string, init?: RequestInit) => fetch(`http://127.0.0.1:${port}${path}`, init)
  // Without a username the client stays connected but logged out.
  const visit = async (username?: string) => {
    const client = await connect(url)
    if (username) await client.signIn(username)
    return client
  }
  return { server, request, visit }
}

// The publication case registers its own name twice. The other cases register once and rely on a
// name that the started server already has.
test.each<[string, (server: Server) => void]>([
  ['method', (server) => server.method('logout', () => {})],
  ['endpoint', (server) => server.rest('GET', 'me', () => {})],
  ['route', (server) => server.route('GET', '/avatar/room/:other', () => undefined)],
  ['stream', (server) => server.stream('roles', {})],
  ['publication', (server) => [1, 2].map(() => server.publish('notes', () => undefined))],
  ['setting', (server) => addAreas(server, [{ settings: [privateSettings('Other', { Site_Name: '' })] }])],
  ['permission', (server) => addAreas(server, [{ permissions: { 'create-d': [] } }])],
])('a second registration of a %s is refused', async (_kind, register) => {
  const { server } = await start()
  // The call is wrapped in a function so that expect can catch what it throws.
  expect(() => register(server)).toThrow('registered twice')
})

test('the most specific route wins, whichever came first, and gets its parameters decoded', async () => {
  const { server, request } = await start()
  // Added from least to most specific, so a router that took the first match would answer all
  // three requests with the '*rest' page.
  for (const path of ['/shop/*rest', '/shop/:item', '/shop/cart']) {
    server.route('GET', path, ({ params }) => html(`${path} ${Object.values(params)}`))
  }
  // An encoded slash does not split the path, so 'a%2Fb' fills :item and arrives as 'a/b', while
  // the plain 'a/b' has two segments and only fits *rest.
  const pages = ['/shop/cart', '/shop/a%2Fb', '/shop/a/b'].map(async (path) => (await request(path)).text())
  expect(await Promise.all(pages)).toEqual(['/shop/cart ', '/shop/:item a/b', '/shop/*rest a/b'])
})

test('a file from a multipart form is served byte for byte, whole or in part', async () => {
  const { server, request } = await start()
  server.rest('POST', 'notes/:id', ({ params, body, files }) => {
    // The key is the path that the route below is asked for, here '/notes/1'.
    server.files.set(`/notes/${params.id}`, files.get('file')!)
    return { title: body.title }
  })
  server.route('GET', '/notes/:id', (asked) => fileReply(server.files.get(asked.path)!, asked))
  // Each possible byte once, so that treating the file as text anywhere on the way would change
  // it.
  const bytes = Uint8Array.from({ length: 256 }, (_, byte) => byte)
  const body = new FormData()
  body.set('title', 'Grüße')
  body.set('file', new Blob([bytes], { type: 'audio/mpeg' }), 'note.mp3')

  const stored = await request('/api/v1/notes/1', { method: 'POST', body })
  // The handler returns only the title; success is added around it.
  expect(await stored.json()).toEqual({ title: 'Grüße', success: true })
  const whole = await request('/notes/1')
  expect(whole.headers.get('content-type')).toBe('audio/mpeg')
  expect(whole.headers.get('content-security-policy')).not.toContain('sandbox')
  expect(new Uint8Array(await whole.arrayBuffer())).toEqual(bytes)
  // An open range runs to the end: of 256 bytes, offsets 254 and 255 remain, and each byte's value
  // equals its offset.
  const part = await request('/notes/1', { headers: { range: 'bytes=254-' } })
  expect([part.status, ...new Uint8Array(await part.arrayBuffer())]).toEqual([206, 254, 255])
})

// The replies are matched in part, so a case may leave fields out. In the third, the pattern
// ignores case and keeps 'a' and 'b', so total is 2, counted after filtering. A lone '(' is no
// valid pattern and must give 400, not 500.
test.each([
  ['', { rows: [{ _id: 'a' }, { _id: 'b' }, { _id: 'c' }], count: 3, offset: 0, total: 3 }],
  ['count=1&offset=1', { rows: [{ _id: 'b' }], count: 1, offset: 1, total: 3 }],
  ['sort={"_id":-1}&query={"_id":{"$regex":"[AB]","$options":"i"}}', { rows: [{ _id: 'b' }, { _id: 'a' }], total: 2 }],
  ['offset=-1', { errorType: 400 }],
  ['query={"_id":{"$regex":"("}}', { errorType: 400 }],
])('a list endpoint answers "?%s"', async (query, reply) => {
  const { server, request } = await start()
  // The rows are out of order on purpose: sorted by the default they are a, b, c, so offset 1 with
  // count 1 gives b.
  server.rest('GET', 'rows', (asked) => paged(asked, 'rows', [{ _id: 'c' }, { _id: 'a' }, { _id: 'b' }], { _id: 1 }))
  expect(await (await request(`/api/v1/rows?${query}`)).json()).toMatchObject(reply)
})

test('a publication follows its records and the login, and sends only its fields', async () => {
  const { server, visit } = await start()
  const table = new Table<{ _id: string; owner: string; text?: string }>()
  table.insert({ _id: 'a', owner: 'id-ann', text: 'one' })
  // A function and not an arrow, because the user is read from this. While nobody is logged in it
  // returns undefined, and no records are sent.
  server.publish('notes', function () {
    return this.userId ? { collection: 'notes', table, selector: { owner: this.userId }, fields: ['text'] } : undefined
  })
  const client = await visit()
  // Subscribes before the login, so the first 'added' frame can only come from running the
  // publication again.
  client.send({ msg: 'sub', id: '1', name: 'notes' })
  await client.signIn('ann')
  // Belongs to somebody else, so it causes no frame until its owner changes below.
  table.insert({ _id: 'b', owner: 'id-ben', text: 'private' })
  table.update('a', { $set: { text: 'two' } })
  table.update('a', { $unset: { text: 1 } })
  table.update('b', { $set: { owner: 'id-ann' } })
  table.remove('a')
  // Logging out takes away the remaining record, b. Waiting for the answer also lets the earlier
  // frames arrive before they are read.
  await client.call('logout')

  const frames = client.received.filter(({ collection }) => collection === 'notes')
  // No frame carries the owner, though the selector uses it and one update changes it.
  expect(frames.map(({ collection, ...frame }) => frame)).toEqual([
    { msg: 'added', id: 'a', fields: { text: 'one' } },
    { msg: 'changed', id: 'a', fields: { text: 'two' } },
    { msg: 'changed', id: 'a', fields: {}, cleared: ['text'] },
    { msg: 'added', id: 'b', fields: { text: 'private' } },
    { msg: 'removed', id: 'a' },
    { msg: 'removed', id: 'b' },
  ])
})

test('descriptions and private settings reach only those who may open the editor', async () => {
  const { server, visit } = await start()
  server.data.addSettings([
    ...publicSettings('Shop', { Accounts_OAuth_Shop: false }),
    ...privateSettings('Shop > Payment', {
      Shop_Bank: { value: 'hidden', values: ['hidden'], enabledBy: 'Accounts_OAuth_Shop' },
    }),
  ])
  const [admin, ann] = [await visit('admin'), await visit('ann')]
  // Ann may listen as well; that nothing about the setting reaches her is checked at the end.
  for (const client of [admin, ann]) await client.listen('notify-logged', 'private-settings-changed')
  await ann.listen('notify-all', 'public-settings-changed')
  await admin.call('saveSetting', 'Shop_Bank', 'hidden too')

  // The value is the new one, while packageValue keeps the declared one. The title 'Shop >
  // Payment' has been split into group and section, and enabledBy has become a query.
  expect(await admin.event('private-settings-changed')).toMatchObject([
    'changed',
    {
      type: 'select',
      group: 'Shop',
      section: 'Payment',
      value: 'hidden too',
      packageValue: 'hidden',
      values: [{ key: 'hidden', i18nLabel: 'hidden' }],
      enableQuery: { _id: 'Accounts_OAuth_Shop', value: true },
    },
  ])
  expect(await admin.call('private-settings/get')).toContainEqual(
    expect.objectContaining({ _id: 'Shop', type: 'group' }),
  )
  // Compared as a whole, so an extra field such as a description would fail the test.
  const enabled = { _id: 'Accounts_OAuth_Shop', value: false, _updatedAt: expect.any(Date) }
  expect(await ann.call('public-settings/get')).toContainEqual(enabled)
  // These two answers are not looked at here; they only have to be among the frames searched
  // below.
  await ann.call('public-settings/get', new Date(0))
  await ann.call('private-settings/get')
  expect(JSON.stringify(ann.received)).not.toContain('Shop_Bank')
})

test('an area adds a way to log in, a field of messages and listeners of a stream', async () => {
  const { server, visit } = await start()
  const { users } = server.data
  // A private room that the guest is no member of, so only the ticket can let the guest listen.
  const room = createRoom(server, { t: 'p', name: 'shop' }, users.findOne('id-ann'))
  loginHandlers(server).add('badge', ({ badge }) => users.findOne(String(badge))!)
  server.hooks.on('messageReceived', (draft, { alias }) => {
    draft.alias = String(alias)
  })
  server.streams.allow('room-messages', { listen: (_caller, _rid, ticket) => ticket === 'valid' })

  const guest = await visit()
  await expect(guest.listen('room-messages', room._id)).rejects.toMatchObject({ error: 'error-invalid-room' })
  // Sent by hand to pass the extra argument, which reaches the listen rule above as its ticket.
  guest.send({ msg: 'sub', id: '1', name: 'stream-room-messages', params: [room._id, { args: ['valid'] }] })
  // Without this wait, the message could be sent before the guest is listening.
  await guest.waitFor(({ msg }) => msg === 'ready')
  const ann = await visit()
  await ann.call('login', { badge: 'id-ann' })
  await ann.call('sendMessage', { _id: 'm', rid: room._id, msg: 'Hello', alias: 'The shop' })
  expect(await guest.event(room._id)).toMatchObject([{ alias: 'The shop', u: { username: 'ann' } }])
})
