/*
 * Plays the server by hand against a real `Connection`: a scripted socket accepts, says, answers
 * and breaks, and the tests compare what the client sent, its status and how its calls end. Time
 * is faked, so pauses, pings and timeouts pass just when a test advances the clock. Every test
 * starts with a connection that has been asked for but not yet accepted. Many tests pick a message
 * out of `sent` by its place or its method to answer it by id, so the order of sending is both
 * checked and relied on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ScriptedSocket } from '../../testing/scriptedSocket'
import { autorun, flush } from './reactivity'
import { Connection, RealtimeError } from './realtime'
import { Collection } from './store/collection'

interface Note {
  _id: string
  text?: string
  done?: boolean
}

/**
 * Lets `call` and `apply` take any name that starts with `test:`, with any arguments, while the
 * real methods keep their types.
 */
declare module './methods' {
  interface Methods {
    // biome-ignore lint/suspicious/noExplicitAny: tests make up methods of their own
    [name: `test:${string}`]: (...args: any[]) => unknown
  }
}

let connection: Connection
/**
 * Looked up anew at each use, because every reconnection makes another socket. A test that needs
 * the old one must keep it in a variable before the cut.
 */
const server = () => ScriptedSocket.latest
/**
 * A call shows as its method, a subscription as its name, and the rest, such as `connect`, `unsub`
 * or `pong`, as the kind of message.
 */
const kinds = () => server().sent.map((message) => message.method ?? message.name ?? message.msg)
/**
 * Turns a rejection into its error code, to be compared like a value. It also handles the
 * rejection of calls that a test never awaits, which would otherwise fail the run when the
 * connection ends.
 */
const outcome = (call: Promise<unknown>) => call.catch((error: RealtimeError) => error.error)

beforeEach(() => {
  // Faked before the connection exists, so that the timers it sets are under the test's control
  // from the first one on.
  vi.useFakeTimers()
  // The far year tells the server's clock from the computer's, so the tests of time need to
  // compare nothing but the year.
  vi.stubGlobal('fetch', async () => new Response('<html>', { headers: { date: 'Thu, 01 Jan 2099 00:00:00 GMT' } }))
  ScriptedSocket.install()
  connection = new Connection(() => 'http://chat.example/team/websocket')
  connection.connect()
})

afterEach(() => {
  // Comes before the real timers return, so that no retry of this test is left to run into the
  // next.
  connection.disconnect()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('speaks the protocol, and survives malformed messages', async () => {
  const raw: unknown[] = []
  connection.onMessage((message) => raw.push(message))
  expect(server().address).toBe('ws://chat.example/team/websocket')
  await server().accept()
  expect(server().sent).toEqual([{ msg: 'connect', version: '1', support: ['1'] }])
  const answer = connection.call('test:greet', new Date(5))
  // A date travels as an object with `$date` in milliseconds, and the answer below is turned back
  // the same way.
  expect(server().called('test:greet')).toMatchObject({ msg: 'method', params: [{ $date: 5 }] })

  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // In turn: broken JSON, two values that aren't objects, a result for a call nobody made, an
  // unknown kind, and a message without a kind. The ping afterwards shows that the connection
  // still listens.
  for (const nonsense of [
    '{"msg":',
    'null',
    '7',
    '{"msg":"result","id":"77"}',
    '{"msg":"surprise"}',
    '{"server_id":"0"}',
  ])
    await server().say(nonsense)
  await server().say({ msg: 'ping', id: 'p' })
  expect(server().sent.at(-1)).toEqual({ msg: 'pong', id: 'p' })
  await server().answer('test:greet', { result: { at: { $date: 7 } } })
  expect(await answer).toEqual({ at: new Date(7) })
  expect(raw).toContainEqual({ msg: 'surprise' })

  const error = { error: 'error-rude', reason: 'Rude', details: { of: 'you' } }
  // The expectation is attached before the server answers, so the rejection never goes unhandled.
  const refused = expect(connection.call('test:greet')).rejects.toMatchObject(error)
  await server().answer('test:greet', { error })
  await refused
})

test('the login follows `connect` without waiting for its response', () => {
  connection.introduce = async (call) => void (await call('login', {}))
  // Opens the socket without the server's `connected`, so whatever is sent now was sent without
  // waiting for it.
  server().open()
  expect(kinds()).toEqual(['connect', 'login'])
  expect(connection.status().connected).toBe(false)
})

test('after a disconnection it logs in, renews subscriptions, then sends queued calls; nothing is sent twice', async () => {
  connection.introduce = async (call) => void (await call('login', {}))
  const ready = vi.fn()
  connection.subscribe('stream-notify-all', ['event'], { ready })
  const early = connection.call('test:early')
  await server().accept()
  // The subscription goes out right behind the login, whose answer is still due. The early call
  // has to wait for that answer.
  expect(kinds()).toEqual(['connect', 'login', 'stream-notify-all'])
  await server().answer('login', {})
  expect(kinds()).toEqual(['connect', 'login', 'stream-notify-all', 'test:early'])
  await server().say({ msg: 'ready', subs: [server().sent[2].id] })
  await server().answer('test:early', { result: 1 })
  expect(await early).toBe(1)
  expect(ready).toHaveBeenCalledOnce()

  // This call was sent but not answered, so nobody knows whether the server ran it. It fails
  // rather than risk a second run, while the `repeatable` one below goes out again on the next
  // socket.
  const lost = outcome(connection.call('test:send'))
  const again = connection.apply('rooms/get', [], { repeatable: true })
  const old = server()
  const reset = vi.fn()
  connection.onReset(reset)
  await old.break()
  expect(await lost).toBe('connection-lost')
  const waiting = connection.call('test:waiting')
  expect(connection.status()).toMatchObject({ status: 'waiting', connected: false, retryCount: 1 })
  // The first pause is at most 500 ms, so the retry has begun by then.
  await vi.advanceTimersByTimeAsync(500)
  expect(server()).not.toBe(old)
  await server().accept()
  // The server has accepted, but without an answer to the login the connection doesn't count as
  // connected.
  expect(connection.status().status).toBe('connecting')
  await server().answer('login', {})
  expect(connection.status()).toEqual({ status: 'connected', connected: true, retryCount: 0 })
  expect(kinds()).toEqual(['connect', 'login', 'stream-notify-all', 'rooms/get', 'test:waiting'])
  // What is asked for now would miss the events until then.
  expect(reset).not.toHaveBeenCalled()
  // A renewed subscription keeps its place before the calls. Its readiness triggers the reset, but
  // doesn't call its `ready` a second time.
  await server().say({ msg: 'ready', subs: [server().sent[2].id] })
  expect(reset).toHaveBeenCalledOnce()
  expect(ready).toHaveBeenCalledOnce()
  await server().answer('rooms/get', { result: 'rooms' })
  await server().answer('test:waiting', { result: 'done' })
  expect([await again, await waiting]).toEqual(['rooms', 'done'])

  await server().break()
  connection.connect()
  await server().accept()
  await server().answer('login', {})
  // A subscription that the server never confirms holds up nothing for long.
  await vi.advanceTimersByTimeAsync(2000)
  expect(reset).toHaveBeenCalledTimes(2)
})

test('a subscription that overtakes the login is sent again before the calls; a second refusal ends it', async () => {
  connection.introduce = async (call) => void (await call('login', {}))
  const stopped = vi.fn()
  connection.subscribe('early', [], { stopped })
  connection.subscribe('late', [], { stopped })
  const dropped = connection.subscribe('dropped', [])
  outcome(connection.call('test:waiting'))
  await server().accept()
  // The first two messages are `connect` and `login`, and the subscriptions follow in the order in
  // which they were made.
  const [early, late] = server().sent.slice(2)
  const refuse = ({ id }: typeof early) => server().say({ msg: 'nosub', id, error: { error: 'not-allowed' } })
  // Stopped while the login is still open, it sends an `unsub` and is left out when the others are
  // sent again.
  dropped.stop()
  await refuse(early)
  await server().answer('login', {})
  // This refusal arrives after the login's answer, but it concerns a message sent before it, so it
  // earns another try just the same.
  await refuse(late)
  expect(kinds().slice(5)).toEqual(['unsub', 'early', 'test:waiting', 'late'])
  expect(stopped).not.toHaveBeenCalled()
  // The id of the first sending still fits, as a subscription keeps its id when it is sent again.
  // This time it was sent after the login, so the refusal is final.
  await refuse(early)
  expect(stopped).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ error: 'not-allowed' }))
})

test.each([
  ['keeps the order', false, ['connect', 'login', 'room', 'test:read', 'test:write'], 'ahead'],
  ['lets it overtake', true, ['connect', 'login', 'room', 'test:read', 'room', 'test:write', 'test:read'], 'in turn'],
])('a call ahead of the answer to the login, where the server %s', async (_, overtakes, sent, answer) => {
  connection.introduce = async (call) => void (await call('login', {}))
  connection.subscribe('room', [])
  outcome(connection.call('test:write'))
  const read = connection.apply('test:read', [], { ahead: true })
  await server().accept()
  const { id } = server().called('test:read')!
  // A refusal that arrives before the login's answer shows that the server handles later messages
  // first. The read may then have run without a user too, so it is sent again, behind the write,
  // and the answer to its first sending is ignored.
  if (overtakes) await server().say({ msg: 'nosub', id: server().sent[2].id, error: { error: 'not-allowed' } })
  await server().answer('login', {})
  await server().say({ msg: 'result', id, result: 'ahead' })
  await server().answer('test:read', { result: 'in turn' })
  expect(kinds()).toEqual(sent)
  expect(await read).toBe(answer)
})

// An answer to a call that ran ahead may have been given for nobody. So an answer before the
// login's, an error or a `false` isn't believed the first time.
test.each([
  ['before the login', true, { result: 'for nobody' }],
  ['with a refusal, after the login', false, { error: { error: 'error-invalid-user' } }],
  ['with nothing, after the login', false, { result: false }],
])('a call that went ahead gets one more try if it is answered %s', async (_, isFirst, answer) => {
  connection.introduce = async (call) => void (await call('login', {}))
  const read = outcome(connection.apply('test:read', [], { ahead: true }))
  await server().accept()
  if (isFirst) await server().answer('test:read', answer)
  // Even if the first answer is already there, the second try waits for the login, or it would
  // fare no better.
  expect(kinds()).toEqual(['connect', 'login', 'test:read'])
  await server().answer('login', {})
  if (!isFirst) await server().answer('test:read', answer)
  // The second answer stands, even as an error: there is no third sending.
  await server().answer('test:read', { error: { error: 'in turn' } })
  expect(await read).toBe('in turn')
  expect(kinds()).toEqual(['connect', 'login', 'test:read', 'test:read'])
})

// The logout makes the server end the subscription, but the introduction isn't over. So the
// `nosub` is no verdict, and the room is asked for again once the last login is answered.
test('a subscription that the server ends between two logins of the introduction is sent again', async () => {
  connection.introduce = async (call) => {
    await call('login', {})
    await call('logout')
    await call('login', {})
  }
  const stopped = vi.fn()
  connection.subscribe('room', [], { stopped })
  await server().accept()
  const { id } = server().sent[2]
  await server().answer('login', {})
  await server().say({ msg: 'ready', subs: [id] })
  await server().say({ msg: 'nosub', id })
  await server().answer('logout', {})
  await server().answer('login', {})
  expect(kinds()).toEqual(['connect', 'login', 'room', 'logout', 'login', 'room'])
  expect(stopped).not.toHaveBeenCalled()
})

test('retry delays grow while attempts fail, and connect() skips them', async () => {
  const pauses = []
  for (let i = 0; i < 8; i++) {
    await server().break()
    // `retryTime` is a point in time on the faked clock, so the difference is the pause that was
    // just drawn.
    pauses.push(connection.status().retryTime! - Date.now())
    await vi.advanceTimersByTimeAsync(pauses[i])
  }
  // The first socket and eight retries.
  expect(ScriptedSocket.all).toHaveLength(9)
  expect(pauses[0]).toBeLessThanOrEqual(500)
  // In `Pauses`, the eighth failure gives 500 × 2^7 = 64,000 ms, cut to 30,000 and multiplied by a
  // chance between 0.5 and 1. Hence a pause from 15,000 to 30,000 ms.
  expect(pauses[7]).toBeGreaterThanOrEqual(15_000)
  expect(pauses[7]).toBeLessThanOrEqual(30_000)

  await server().break()
  connection.connect()
  expect(connection.status().status).toBe('connecting')
  connection.disconnect()
  // Longer than the longest pause, so a retry left over from before `disconnect` would show as an
  // eleventh socket.
  await vi.advanceTimersByTimeAsync(100_000)
  expect(connection.status().status).toBe('offline')
  expect(ScriptedSocket.all).toHaveLength(10)
  connection.connect()
  await server().accept()
  expect(connection.status().connected).toBe(true)
})

test('a silently dropped connection is detected; a live one is kept', async () => {
  await server().accept()
  const first = server()
  // After some 20 seconds of silence the client asks for a sign of life. The `pong` starts the
  // count again, so 19 seconds later the line still counts as live.
  await vi.advanceTimersByTimeAsync(21_000)
  expect(first.sent.at(-1)).toEqual({ msg: 'ping' })
  await first.say({ msg: 'pong' })
  await vi.advanceTimersByTimeAsync(19_000)
  expect(connection.status().connected).toBe(true)
  // Now 39 seconds have passed since the `pong`, with no answer to the next ping, so the socket
  // has been given up for another.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(server()).not.toBe(first)
  // Messages from the old socket must not affect the new one.
  await first.say({ msg: 'connected' })
  expect(connection.status().connected).toBe(false)
})

test('a failed introduction drops the socket; a protocol version mismatch stops the retries', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  connection.introduce = async (call) => void (await call('login', {}))
  await server().accept()
  // Without a user the connection is of no use, so a login that fails is treated like a cut and
  // tried again after a pause.
  await server().answer('login', { error: { error: 500 } })
  expect(connection.status().status).toBe('waiting')
  connection.connect()
  // Another try would meet the same version, so the status becomes final and no third socket is
  // opened.
  await server().say({ msg: 'failed', version: 'pre1' })
  await vi.advanceTimersByTimeAsync(100_000)
  expect(connection.status().status).toBe('failed')
  expect(ScriptedSocket.all).toHaveLength(2)
})

test('stubs apply their changes at once; a rejection rolls them back, including late ones', async () => {
  const notes = new Collection<Note>()
  notes.insert({ _id: 'a', text: 'old' })
  let finish = () => {}
  connection.stubs({
    'test:edit'(note: Note) {
      // The stub changes its argument, yet the message and the caller's object stay without
      // `done`: it works on a copy.
      note.done = true
      // Calls made inside a stub run their own stubs, if they have any, but send nothing, as the
      // server's method does that part itself.
      connection.call('test:inner', note)
      connection.call('test:no stub')
    },
    'test:inner'(note: Note) {
      notes.update(note._id, { $set: note })
    },
    async 'test:slow'() {
      await new Promise<void>((resolve) => (finish = resolve))
      // After an `await` the stub no longer runs within the call, so a late change has to go
      // through `changes.run` to be rolled back with the others.
      this.changes.run(() => notes.insert({ _id: 'late' }))
    },
    'test:broken'() {
      notes.remove('a')
      throw new RealtimeError('error-invalid')
    },
  })
  await server().accept()
  const note = { _id: 'a', text: 'new' }
  const runs = vi.fn()
  // A call may start inside a computation. If what its stub touches woke that computation, each
  // run would send the call again.
  const computation = autorun(() => {
    runs()
    outcome(connection.call('test:edit', note))
  })
  flush()
  expect(runs).toHaveBeenCalledOnce()
  computation.stop()
  expect(notes.findOne('a')).toEqual({ _id: 'a', text: 'new', done: true })
  expect(kinds()).toEqual(['connect', 'test:edit'])
  expect(server().called('test:edit')?.params).toEqual([{ _id: 'a', text: 'new' }])
  expect(note).toEqual({ _id: 'a', text: 'new' })
  await server().answer('test:edit', { error: { error: 'no' } })
  expect(notes.findOne('a')).toEqual({ _id: 'a', text: 'old' })

  const slow = outcome(connection.call('test:slow'))
  // The refusal overtakes the stub, which is still waiting. What it inserts after `finish()` must
  // not outlive the call that has already failed.
  await server().answer('test:slow', { error: { error: 'no' } })
  expect(await slow).toBe('no')
  finish()
  await vi.advanceTimersByTimeAsync(0)
  expect(notes.findOne('late')).toBeUndefined()

  const broken = connection.call('test:broken')
  // A stub that throws doesn't stop the call. Its removal of the note is undone, and the server's
  // result counts.
  await server().answer('test:broken', { result: 'the server decides' })
  expect(await broken).toBe('the server decides')
  expect(notes.findOne('a')).toBeDefined()
})

test('a subscription that the server refuses or ends is over, and is not renewed', async () => {
  const stopped = vi.fn()
  await server().accept()
  const handle = connection.subscribe('stream-room', ['secret'], { stopped })
  const { id } = server().sent.at(-1)!
  await server().say({ msg: 'nosub', id, error: { error: 'error-not-allowed' } })
  expect(stopped.mock.calls).toEqual([[expect.objectContaining({ error: 'error-not-allowed' })]])
  // Nothing is left to stop: neither a second `stopped` nor an `unsub` follows.
  handle.stop()
  expect(stopped).toHaveBeenCalledOnce()
  expect(kinds()).toEqual(['connect', 'stream-room'])
  await server().break()
  connection.connect()
  await server().accept()
  expect(kinds()).toEqual(['connect'])
})

test('published records follow the server; after a cut the old ones stay until the new ones are there', async () => {
  const notes = new Collection<Note>()
  connection.publishInto('notes', notes)
  connection.subscribe('notes', [])
  await server().accept()
  const tell = (msg: string, id: string, more?: object) => server().say({ msg, collection: 'notes', id, ...more })
  await tell('added', 'a', { fields: { text: 'one', done: true } })
  await tell('added', 'b', { fields: { text: 'two' } })
  // `cleared` names the fields to remove, which `Published` turns into an `$unset`, so `done` is
  // gone rather than undefined.
  await tell('changed', 'a', { fields: { text: 'uno' }, cleared: ['done'] })
  const { id } = server().sent.at(-1)!
  await server().say({ msg: 'ready', subs: [id] })
  expect(notes.find().fetch()).toEqual([
    { _id: 'a', text: 'uno' },
    { _id: 'b', text: 'two' },
  ])
  await server().break()
  connection.connect()
  await server().accept()
  await tell('added', 'b', { fields: { text: 'dos' } })
  // The new connection has published just "b", but "a" stays visible until the subscription is
  // ready, so that the page doesn't flicker empty.
  expect(notes.find().count()).toBe(2)
  // The id from the first connection still fits. Of the ids received since the cut there is only
  // "b", so "a" is removed now.
  await server().say({ msg: 'ready', subs: [id] })
  expect(notes.find().fetch()).toEqual([{ _id: 'b', text: 'dos' }])
})

test('knows the time of the server, and whether the present connection has asked for it', async () => {
  const years: number[] = []
  // Not awaited, because the promise stays open until a connection is there.
  const ask = () => connection.comparedTime().then((time) => years.push(new Date(time).getUTCFullYear()))
  // In the second round a time is already known from the first connection, but the question still
  // waits for the new one to compare it.
  for (const count of [0, 1]) {
    ask()
    await vi.advanceTimersByTimeAsync(0)
    expect(years).toHaveLength(count)
    await server().accept()
    expect(years).toHaveLength(count + 1)
    await server().break()
    connection.connect()
  }
  expect([...years, new Date(connection.serverTime()).getUTCFullYear()]).toEqual([2099, 2099, 2099])
})

test('knows when no call is outstanding', async () => {
  await server().accept()
  let idle = false
  connection.call('test:one')
  connection.whenIdle().then(() => (idle = true))
  await vi.advanceTimersByTimeAsync(0)
  expect([connection.busy(), idle]).toEqual([true, false])
  await server().answer('test:one', {})
  expect([connection.busy(), idle]).toEqual([false, true])
})

/**
 * The one refusal that means "later" and not "no".
 */
const busy = { error: 'too-many-requests' }

test('what a limiting server refuses is sent again later and later, what the user looks at first', async () => {
  const stopped = vi.fn()
  const reset = vi.fn()
  connection.subscribe('roles', [])
  connection.subscribe('room', ['lunch'], { stopped })
  // The room whose arguments contain this value is renewed before the roles, although it was
  // subscribed to after them.
  connection.foremost = () => 'lunch'
  await server().accept()
  await server().break()
  connection.connect()
  connection.onReset(reset)
  await server().accept()
  expect(kinds()).toEqual(['connect', 'room', 'roles'])
  const [, room, roles] = server().sent
  await server().say({ msg: 'ready', subs: [roles!.id] })
  const waits = []
  for (let tries = 1; tries < 6; tries++) {
    // Its slow answer doesn't mean that it works.
    await vi.advanceTimersByTimeAsync(5000)
    await server().say({ msg: 'nosub', id: room!.id, error: busy })
    let wait = 0
    // Three messages are there before the first refusal and each try adds one, so the loop ends as
    // soon as the room is asked for again, to within 100 ms.
    for (; server().sent.length < 3 + tries; wait += 100) await vi.advanceTimersByTimeAsync(100)
    waits.push(wait)
  }
  expect(waits[0]).toBeLessThanOrEqual(1000)
  // The fifth pause is at least 500 × 2^4 × 0.5 = 4000 ms. Had the 5 seconds before each refusal
  // counted as working, no more than two failures would be left, and the pause would be at most
  // 2000 ms.
  expect(waits[4]).toBeGreaterThan(3000)
  // The page has loaded without it, and so has missed what came until it started.
  expect(reset).toHaveBeenCalledOnce()
  await server().say({ msg: 'ready', subs: [room!.id] })
  expect(reset).toHaveBeenCalledTimes(2)
  expect(stopped).not.toHaveBeenCalled()
})

test('a limited call waits, with the later ones of its method behind it; one that is not patient fails', async () => {
  await server().accept()
  // Wrapped in functions, so that the second call can be made after the first has been refused.
  const texts = ['one', 'two'].map((text) => () => connection.apply('test:send', [text], { repeatable: true }))
  const first = texts[0]!()
  await server().answer('test:send', { error: busy })
  const second = texts[1]!()
  // The second text isn't even tried, or it could arrive before the first.
  expect(kinds()).toEqual(['connect', 'test:send'])
  await vi.advanceTimersByTimeAsync(500)
  expect(
    server()
      .sent.map(({ params }) => params?.[0])
      .slice(2),
  ).toEqual(['one', 'two'])
  for (const { id } of server().sent.slice(2)) await server().say({ msg: 'result', id, result: id })
  expect(await Promise.all([first, second])).toHaveLength(2)
  const hasty = outcome(connection.call('test:now'))
  await server().answer('test:now', { error: busy })
  expect(await hasty).toBe('too-many-requests')
})

test('while a limiting server takes some calls, the others wait no longer each time', async () => {
  await server().accept()
  for (let n = 0; n < 8; n++) connection.apply('test:send', [n], { repeatable: true })
  let answered = 1
  for (let time = 0; time < 8000; time += 100) {
    // At every step the server takes the first new call and refuses the others.
    const [taken, ...refused] = server().sent.slice(answered)
    // Counted before the answers go out, so that whatever they set off is seen in the next step.
    answered = server().sent.length
    if (taken) await server().say({ msg: 'result', id: taken.id, result: {} })
    for (const { id } of refused) await server().say({ msg: 'result', id, error: busy })
    await vi.advanceTimersByTimeAsync(100)
  }
  // With one failure remembered, a pause is at most 500 × 2 = 1000 ms, so seven more rounds fit
  // into the 8 seconds. Pauses that doubled each time would take at least 250 + 500 + 1000 + 2000
  // + 4000 ms for the first five alone, and miss the end.
  expect(connection.busy()).toBe(false)
})

test('what follows a limited text waits until the server has taken it, but a new login does not', async () => {
  connection.introduce = async (call) => void (await call('login', {}))
  await server().accept()
  await server().answer('login', {})
  connection.setUser('ann')
  const wasDone = async () => undefined
  connection.apply('test:send', ['slip'], { repeatable: true, wasDone })
  await server().answer('test:send', { error: busy })
  // A deletion that overtook the sending of the same slip would find nothing to delete. Loading
  // depends on no such order and goes ahead.
  outcome(connection.call('test:delete', 'slip'))
  outcome(connection.call('test:load'))
  await server().break()
  connection.connect()
  await server().accept()
  await server().answer('login', {})
  await vi.advanceTimersByTimeAsync(1000)
  expect(kinds()).toEqual(['connect', 'login', 'test:load', 'test:send'])
  await server().answer('test:send', { result: 'slip' })
  await vi.advanceTimersByTimeAsync(0)
  expect(kinds().at(-1)).toBe('test:delete')
})

test('a call whose answer is lost while the line stays up is sent again, if it only reads', async () => {
  await server().accept()
  const read = connection.call('test:load')
  // It might undo a later one.
  outcome(connection.apply('test:write', [], { repeatable: true }))
  for (let time = 0; time < 40; time += 10) {
    // The pings keep the line alive, so the repeated call can't come from a reconnection.
    await server().say({ msg: 'ping' })
    await vi.advanceTimersByTimeAsync(10_000)
  }
  expect(kinds().filter((kind) => kind !== 'pong')).toEqual(['connect', 'test:load', 'test:write', 'test:load'])
  await server().answer('test:load', { result: 'here' })
  expect(await read).toBe('here')
})

test('what a refused call has changed stays until it is known whether it was done before', async () => {
  const notes = new Collection<Note>()
  connection.stubs({ 'test:add': (_id: string) => void notes.insert({ _id }) })
  await server().accept()
  // If the earlier attempt is found, the call succeeds with it and its record stays. If not, the
  // refusal stands and the record is rolled back, so the 1 in the second row is the note left from
  // the first.
  for (const [id, found, left] of [
    ['done', 'the note', 1],
    ['undone', undefined, 1],
  ] as const) {
    let tell = (_found: unknown) => {}
    const wasDone = () => new Promise<unknown>((resolve) => (tell = resolve))
    const answer = outcome(connection.apply('test:add', [id], { wasDone }))
    await server().answer('test:add', { error: { error: 'duplicate' } })
    // The server has refused, but the search is still open, so the change isn't taken back yet.
    expect(notes.findOne(id)).toBeDefined()
    tell(found)
    expect(await answer).toBe(found ?? 'duplicate')
    expect(notes.find().count()).toBe(left)
  }
})

test('a login without an answer ends its socket after a minute, whatever else the server says', async () => {
  connection.introduce = async (call) => void (await call('login', {}))
  await server().accept()
  const first = server()
  for (let time = 0; time < 70; time += 10) {
    expect(server() === first).toBe(time <= 60)
    // Regular pings rule out silence as the reason for dropping the socket, which leaves the
    // unanswered login.
    await first.say({ msg: 'ping' })
    await vi.advanceTimersByTimeAsync(10_000)
  }
  await server().accept()
  await server().answer('login', {})
  await vi.advanceTimersByTimeAsync(14_000)
  expect(connection.status().connected).toBe(true)
})

test('a server that takes the login and drops the line is left in peace; the longer a connection has held, the sooner it comes back', async () => {
  // Holds an accepted connection for the given time, cuts it, and returns the pause once the next
  // connection stands. The failures add up from one use to the next, so the order of the lines
  // below matters.
  const pauseAfter = async (held: number) => {
    await vi.advanceTimersByTimeAsync(held)
    await server().break()
    const pause = connection.status().retryTime! - Date.now()
    await vi.advanceTimersByTimeAsync(pause + 1)
    await server().accept()
    expect(connection.status().connected).toBe(true)
    return pause
  }
  await server().accept()
  for (let cut = 0; cut < 7; cut++) await pauseAfter(100)
  // Held for 100 ms, up to ten failures count (1.5 × log2(100) ≈ 10). Seven have gathered, which
  // is enough for the longest pause.
  expect(await pauseAfter(100)).toBeGreaterThanOrEqual(15_000)
  // After one second five count: 500 × 2^5 = 16,000 ms, of which chance leaves at least half.
  // After five seconds it is two at most, so up to 2000 ms, and after fifteen none, so up to 500.
  expect(await pauseAfter(1000)).toBeGreaterThanOrEqual(8000)
  expect(await pauseAfter(5000)).toBeLessThanOrEqual(2000)
  expect(await pauseAfter(15_000)).toBeLessThanOrEqual(500)
})

test('the server’s time goes on evenly when the computer’s clock is set', async () => {
  let shown = 0
  // `serverTime` is reactive: this first shows the year of the computer's clock, and runs again
  // when the comparison arrives.
  autorun(() => void (shown = new Date(connection.serverTime()).getUTCFullYear()))
  flush()
  await server().accept()
  await connection.comparedTime()
  const before = connection.serverTime()
  vi.setSystemTime(Date.now() + 3_600_000)
  // The computer's clock has jumped an hour, but the server's time is carried on without it.
  expect(connection.serverTime() - before).toBeLessThan(1000)
  const ask = vi.spyOn(globalThis, 'fetch')
  await server().say({ msg: 'ping' })
  await server().say({ msg: 'ping' })
  // The first message after the jump makes the client compare the clocks again. The second finds
  // that done.
  expect(ask).toHaveBeenCalledOnce()
  expect(shown).toBe(2099)
})
