/*
 * Drives the login code and the realtime connection over a scripted socket, on which a test plays
 * the server and answers call by call. Three things are compared throughout: the user id in
 * memory, the login in local storage, and the events in `heard`, where '+ann' is a login and
 * '-ann' a logout. A typical test starts the client, leaves a call open, changes something from
 * outside, and then checks which calls were sent and in what order. Accounts and connection are
 * shared by the tests, so the cleanup must bring both back to the logged-out state.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ScriptedSocket } from '../../testing/scriptedSocket'
import { accounts } from './accounts'
import { type RealtimeError, realtime } from './realtime'

/**
 * Looked up at each use, because a reconnect creates a new socket and a kept reference would point
 * to the old one.
 */
const server = () => ScriptedSocket.latest
const admission = (id: string, token = `${id}'s token`) => ({ result: { id, token } })
/**
 * Catches at once, so a call that is refused before the test awaits it causes no unhandled
 * rejection. A refusal becomes its error code, a success stays its result.
 */
const outcome = (call: Promise<unknown>) => call.catch((error: RealtimeError) => error.error)

/** The login and logout events so far. */
const heard: string[] = []
// Registered once for the whole run and not removed, so it also hears the logout in the cleanup.
accounts.onLogin((id) => heard.push(`+${id}`))
accounts.onLogout((id) => heard.push(`-${id}`))

/**
 * The token must be in storage before `accounts.start`, which takes up a stored login.
 */
const start = async (token?: string) => {
  if (token) localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token }))
  accounts.start()
  realtime.connect()
  await server().accept()
}

const login = async (id: string) => {
  // Not awaited yet: the promise settles only after the answer on the next line.
  const done = accounts.login({ anything: id })
  await server().answer('login', admission(id))
  await done
}

/** Simulates another tab changing the shared storage. */
const elsewhere = (login?: { userId: string; token: string }) => {
  if (login) localStorage.setItem('pn-login', JSON.stringify(login))
  else localStorage.removeItem('pn-login')
  // A browser doesn't send the storage event to the tab that made the change, so it is dispatched
  // by hand.
  dispatchEvent(new StorageEvent('storage', { key: 'pn-login' }))
  // Moves the clock by nothing, but lets pending promises and timers that are due run.
  return vi.advanceTimersByTimeAsync(0)
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async () => new Response(''))
  ScriptedSocket.install()
})

afterEach(async () => {
  // Without a token there is nothing that the next test's server must hear of.
  localStorage.removeItem('pn-login')
  // Disconnecting first lets the logout finish without an answer, which no one would script here.
  realtime.disconnect()
  await accounts.logout()
  // Emptied after the logout, which may itself add an entry, and in place, since the listeners
  // hold this same array.
  heard.length = 0
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a password leaves the page as a digest, also where the browser has no cryptography of its own', async () => {
  await start()
  const digest = '5e884898da28047151d0e56f8dc6292773603d0d6aabbdd62a11ef721d1542d8'
  // What is typed decides the field: with an '@' it is sent as an email address, otherwise as a
  // username.
  for (const [typed, user] of [
    ['ann', { username: 'ann' }],
    ['ann@chat.example', { email: 'ann@chat.example' }],
  ] as const) {
    const done = accounts.loginWithPassword(typed, 'password')
    // The digest is computed asynchronously, so the login call isn't on the socket right away.
    await vi.waitFor(
      () => expect(server().called('login')?.params).toEqual([{ user, password: { digest, algorithm: 'sha-256' } }]),
      { timeout: 10_000 },
    )
    expect(accounts.loggingIn()).toBe(true)
    await server().answer('login', admission('ann'))
    await done
    // Takes the browser's cryptography away for the second round, which must still arrive at the
    // same digest.
    vi.stubGlobal('crypto', {})
  }
  expect(accounts.stored()).toEqual({ userId: 'ann', token: "ann's token" })
  expect([accounts.userId(), accounts.loggingIn()]).toEqual(['ann', false])
  // Two logins of the same user in a row count as one, so there is a single event.
  expect(heard).toEqual(['+ann'])
})

const refused = { error: { error: 403, reason: 'Please log in again' } }

// Each row ends Ann's login in its own way, and the body then demands the same result. Two of the
// rows reconnect, and the refusal there answers the attempt to resume her token.
test.each<[door: string, leave: () => unknown]>([
  ['the button', () => accounts.logout()],
  [
    'the button while offline',
    async () => {
      realtime.disconnect()
      await accounts.logout()
      realtime.connect()
      await server().accept()
      await server().answer('login', refused)
    },
  ],
  ['another tab', () => elsewhere()],
  [
    'the server',
    async () => {
      await server().break()
      realtime.connect()
      await server().accept()
      await server().answer('login', refused)
    },
  ],
])('a login that ends by %s leaves nothing behind', async (_door, leave) => {
  await start()
  await login('ann')
  const ended = accounts.duringLogin((signal) => signal)
  // Left unanswered on purpose, to see that the end of the login settles it.
  const late = outcome(realtime.call('rooms/get'))
  vi.stubGlobal('reportError', () => {})
  // Throws before the next listener has its turn. That one must still be told, and the logout must
  // still complete.
  const stopBroken = accounts.onLogout(() => {
    throw new Error('broken')
  })
  // Tells a listener that was never called from one that found storage already empty, which gives
  // undefined.
  let storedAtLogout: unknown = 'not told'
  const stop = accounts.onLogout(() => (storedAtLogout = accounts.stored()))
  const done = leave()
  await vi.advanceTimersByTimeAsync(0)
  // Only some of the doors send a logout on the current socket, so it is answered only if it was
  // sent.
  if (server().called('logout')) await server().answer('logout', {})
  await done
  stop()
  stopBroken()
  expect(heard).toEqual(['+ann', '-ann'])
  expect(ended.aborted).toBe(true)
  expect([accounts.userId(), accounts.stored(), storedAtLogout]).toEqual([null, undefined, undefined])
  // The code depends on what came first for this call: the loss of the line or the end of the
  // login.
  expect(['login-ended', 'connection-lost']).toContain(await late)
  await accounts.logout()
  // Logging out again without a login tells nobody.
  expect(heard).toHaveLength(2)
})

test('a stored login applies at once, and is confirmed before anything else is sent', async () => {
  // Asked for before there is a user, so it doesn't belong to Ann's login and must survive its
  // end.
  const before = outcome(realtime.call('public-settings/get'))
  await start('kept')
  const rooms = outcome(realtime.call('rooms/get'))
  // The user is set and announced although the server hasn't answered yet.
  expect([accounts.userId(), ...heard]).toEqual(['ann', '+ann'])
  // Skips the first thing sent on the socket. After it comes the login alone: both calls made so
  // far are held back until the login is settled.
  expect(
    server()
      .sent.slice(1)
      .map(({ method, params }) => [method, params]),
  ).toEqual([['login', [{ resume: 'kept' }]]])
  // A busy server, or one that has yet to start, has not rejected the login.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // With each of these codes the login is kept and the connection goes to 'waiting'. The loop then
  // reconnects by hand, which makes the client try the same token again.
  for (const error of ['too-many-requests', 'error-too-many-requests', 'internal-error', 'unheard-of', 429, 502]) {
    await server().answer('login', { error: { error } })
    expect([accounts.userId(), realtime.status().status]).toEqual(['ann', 'waiting'])
    realtime.connect()
    await server().accept()
  }
  // A 403 is a real refusal: it ends the login and with it the call made in Ann's name.
  await server().answer('login', refused)
  expect(heard).toEqual(['+ann', '-ann'])
  expect(await rooms).toBe('login-ended')
  // Calls made without a user still resolve.
  await server().answer('public-settings/get', { result: 'settings' })
  expect(await before).toBe('settings')
})

test('another user’s login ends the current one first', async () => {
  await start()
  await login('ann')
  const ended = accounts.duringLogin((signal) => signal)
  const late = outcome(realtime.call('rooms/get'))
  // Shows what storage holds when listeners are told: Ann's login is already gone and Ben's is not
  // yet there.
  const stop = accounts.onLogout(() => heard.push(`kept: ${accounts.stored()?.userId}`))
  await login('ben')
  stop()
  // The order is the point: Ann's data must be cleared before anyone hears of Ben.
  expect(heard).toEqual(['+ann', '-ann', 'kept: undefined', '+ben'])
  expect([ended.aborted, await late, accounts.userId()]).toEqual([true, 'login-ended', 'ben'])
  // The connection already belongs to ben, so no logout may be sent.
  expect(server().called('logout')).toBeUndefined()
})

test('follows the logins of other tabs', async () => {
  await start()
  await elsewhere({ userId: 'ann', token: 'a' })
  expect(server().called('login')?.params).toEqual([{ resume: 'a' }])
  await server().answer('login', admission('ann', 'a'))
  // A new token for the same user causes no event, as the expected list at the end shows.
  await elsewhere({ userId: 'ann', token: 'newer' })
  await elsewhere({ userId: 'ben', token: 'b' })
  // Ann is gone at once, but Ben isn't the user until the server has confirmed his token.
  expect([accounts.userId(), accounts.stored()?.userId]).toEqual([null, 'ben'])
  await server().answer('login', admission('ben', 'b'))
  expect(heard).toEqual(['+ann', '-ann', '+ben'])
})

test.each([
  ['another user has logged in', { userId: 'ben', token: 'b' }],
  ['the user has logged out', null],
])('a page that slept while %s finds out before its new connection is used', async (_, login) => {
  await start('kept')
  await server().answer('login', admission('ann', 'kept'))
  // A page that sleeps misses the event.
  localStorage.setItem('pn-login', JSON.stringify(login))
  // The break stands for the sleep: the page learns of the changed storage only as it connects
  // again.
  await server().break()
  realtime.connect()
  await server().accept()
  // Checked before any login is answered, so Ann's end comes from storage and not from a refusal.
  expect([accounts.userId(), ...heard]).toEqual([null, '+ann', '-ann'])
})

test('a logout while the login is being resumed reaches the server', async () => {
  await start('kept')
  // Not awaited, because the logout can go out only after the resumed login has been answered.
  accounts.logout()
  await server().answer('login', admission('ann', 'kept'))
  await server().answer('logout', {})
  // Only the login ends; the connection stays up for calls without a user.
  expect([accounts.userId(), realtime.status().connected, ...heard]).toEqual([null, true, '+ann', '-ann'])
})

test.each<[line: string, leave: () => unknown]>([
  [
    'was already broken',
    async () => {
      await server().break()
      await accounts.logout()
    },
  ],
  [
    'breaks before the answer',
    async () => {
      const done = accounts.logout()
      await server().break()
      await done
    },
  ],
])('a logout on a line that %s reaches the server later, before the next user’s login', async (_line, leave) => {
  await start()
  await login('ann')
  // Makes a last call in the name of the user who leaves. It may fail on a broken line, so its
  // error is swallowed.
  const stop = accounts.onLeaving((_id, call) => call('rooms/get').catch(() => {}))
  await leave()
  // For the page the logout is complete, although the server doesn't know of it yet.
  expect([accounts.userId(), accounts.stored(), ...heard]).toEqual([null, undefined, '+ann', '-ann'])
  // Asked for while the line is down, so it must queue behind the logout that is still owed.
  const next = login('ben')
  realtime.connect()
  await server().accept()
  // The new connection belongs to nobody, so Ann's token is resumed first; without that the server
  // couldn't tell whose logout follows.
  expect(server().called('login')?.params).toEqual([{ resume: "ann's token" }])
  await server().answer('login', admission('ann'))
  // What is still said in her name comes before it.
  expect(
    server()
      .sent.slice(-2)
      .map(({ method }) => method),
  ).toEqual(['rooms/get', 'logout'])
  stop()
  await server().answer('logout', {})
  await server().answer('login', admission('ben'))
  await next
  // Her belated login and logout leave Ben's stored login untouched.
  expect([accounts.userId(), accounts.stored()?.userId]).toEqual(['ben', 'ben'])

  await server().break()
  realtime.connect()
  await server().accept()
  // The debt is paid once: a further reconnect goes straight to Ben's token.
  expect(server().called('login')?.params).toEqual([{ resume: "ben's token" }])
})

test('a token that was replaced while it was refused is not lost', async () => {
  await start('old')
  // Storage changes while the check of 'old' is still under way, so the refusal that follows
  // concerns a token no longer stored.
  await elsewhere({ userId: 'ann', token: 'new' })
  await server().answer('login', refused)
  expect(server().called('login')?.params).toEqual([{ resume: 'new' }])
  await server().answer('login', admission('ann', 'new'))
  // There is no '-ann': the user stayed the same and one of her tokens was good.
  expect([accounts.stored()?.token, ...heard]).toEqual(['new', '+ann'])
})

test('a login that was asked for while the old one was checked outlives its refusal', async () => {
  await start('old')
  // Unlike a token from another tab, this one is not in storage yet, so the refusal of 'old' does
  // end the current login.
  const next = accounts.loginWithToken('new')
  await server().answer('login', refused)
  expect(accounts.userId()).toBeNull()
  await server().answer('login', admission('ann', 'new'))
  await next
  // Ann leaves and returns, so listeners that clear data at a logout have run in between.
  expect([accounts.stored()?.token, ...heard]).toEqual(['new', '+ann', '-ann', '+ann'])
})

test('logs out other clients and stays logged in', async () => {
  await start()
  await login('ann')
  const done = accounts.logoutOtherClients()
  await server().answer('getNewToken', { result: { token: 'fresh' } })
  // The fresh token is stored before the others are removed. If the line broke in between, the
  // page would still hold a token that works.
  expect(accounts.stored()).toMatchObject({ userId: 'ann', token: 'fresh' })
  await server().answer('removeOtherTokens', {})
  await done
  // Changing the token is neither a logout nor a new login, so nothing is added to the events.
  expect(heard).toEqual(['+ann'])
})
