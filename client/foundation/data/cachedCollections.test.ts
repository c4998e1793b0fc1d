/*
 * Checks how a cached collection loads, syncs, stores and forgets its records. Server calls are
 * mocked and wait in a shared list until a test answers or fails them, so a test decides what
 * happens between request and response: an event, a logout, another login. Record dates are small
 * numbers of seconds after a fixed moment, which makes older and newer easy to read. A typical
 * test logs in, creates a cache, takes its pending call from the list, answers it and compares the
 * texts left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { indexedStore } from '../../platform/storage'
import { StreamerCentral } from '../network/streams'
import { CachedCollection, CachedCollectionManager, type CachedRecord } from './cachedCollections'

interface Note extends CachedRecord {
  text?: string
}

const anHourAgo = Date.now() - 3_600_000
const at = (second: number) => new Date(anHourAgo + second * 1000)
const note = (_id: string, second: number, text = '') => ({ _id, _updatedAt: at(second), text })

/** Pending server calls, which each test resolves by hand. */
const calls: { method: string; args: unknown[]; answer(result: unknown): Promise<void>; fail(): Promise<void> }[] = []

/**
 * Advancing by zero lets promise callbacks and timers that are already due run, without moving the
 * clock on.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

/**
 * Waits until the method has been called and takes that call off the list, so that asking again
 * waits for a new one. `waitUntil` goes on until it gets a truthy value, hence the index plus one:
 * a call at position 0 would otherwise look like none.
 */
const asked = async (method: string) => {
  const index = await vi.waitUntil(() => {
    const found = calls.findIndex((call) => call.method === method)
    return found < 0 ? undefined : found + 1
  })
  return calls.splice(index - 1, 1)[0]!
}

/**
 * Plays a change sent by the server. The event name contains the current user's id, so a user must
 * be logged in when it is called.
 */
const event = (name: string, action: string, record: CachedRecord) =>
  StreamerCentral.dispatch({
    msg: 'changed',
    collection: 'stream-notify-user',
    fields: { eventName: `${accounts.userId()}/${name}-changed`, args: [action, record] },
  })

/**
 * The stored login has to be written before `start`, which picks it up from there.
 */
const login = (userId: string, token = `${userId}'s token`) => {
  localStorage.setItem('pn-login', JSON.stringify({ userId, token }))
  accounts.start()
}

/**
 * Joins id and text, so a note "a" with the text " new" reads "a new", and one without text just
 * "a".
 */
const texts = (notes: CachedCollection<Note>) => notes.collection.find({}).map(({ _id, text }) => _id + text)

CachedCollectionManager.start()
let count = 0
/** Each test has a cache of its own, since they live as long as the page. */
const newCache = () => new CachedCollection<Note>({ name: `notes${++count}` as 'rooms' })

beforeEach(() => {
  // Only timeouts are faked. Dates stay real, and the storage can finish its own asynchronous
  // work.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(realtime, 'call').mockImplementation(
    (method, ...args) =>
      new Promise((resolve, reject) => {
        // Settles the call and then waits for what follows from it, so a test can check the
        // collection right after `await answer(...)`.
        const then = (settle: (value: unknown) => void) => async (value?: unknown) => {
          settle(value)
          await settled()
        }
        calls.push({ method, args, answer: then(resolve as () => void), fail: then(() => reject(new Error('no'))) })
      }),
  )
  // Second 50 is later than the records' dates used here, so a sync date taken from the clock
  // can't be confused with one taken from a record.
  vi.spyOn(realtime, 'comparedTime').mockResolvedValue(at(50).getTime())
})

afterEach(async () => {
  // Comes first, while server calls are still mocked; whatever it leaves in the list is cleared
  // next.
  accounts.logout()
  calls.length = 0
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('events during the first load take precedence over its response', async () => {
  login('ann')
  const notes = newCache()
  const load = await asked(`${notes.name}/get`)
  event(notes.name, 'updated', note('a', 9, ' new'))
  event(notes.name, 'removed', note('b', 1))
  expect(notes.ready.get()).toBe(false)
  // "a" from second 1 loses to the event from second 9. "b" stays away although its date equals
  // that of the removal.
  await load.answer([note('a', 1, ' old'), note('b', 1), note('c', 2)])
  expect(texts(notes).sort()).toEqual(['a new', 'c'])
  expect(notes.ready.get()).toBe(true)
})

test('an event applies unless it is older than the record, and only malformed records are dropped', async () => {
  login('ann')
  const notes = newCache()
  // The null and the record without an id are skipped, and "b" after them is still stored.
  await (await asked(`${notes.name}/get`)).answer([note('a', 5), null, { text: 'no id' }, note('b', 5)])
  // Without a date it can't be called older, so it applies. The next event has second 4 against
  // the stored 5 and is ignored.
  event(notes.name, 'updated', { _id: 'a', text: ' timeless' } as Note)
  event(notes.name, 'updated', note('b', 4, ' older'))
  expect(texts(notes)).toEqual(['a timeless', 'b'])
})

test('no data of one user reaches the next, however late the responses arrive', async () => {
  login('ann')
  const notes = newCache()
  const late = await asked(`${notes.name}/get`)
  accounts.logout()
  login('ben')
  const own = await asked(`${notes.name}/get`)
  // Ann's response arrives when Ben is already logged in. It must neither add records nor make the
  // collection ready, which only Ben's own response may do.
  await late.answer([note('of ann', 1)])
  expect(texts(notes)).toEqual([])
  expect(notes.ready.get()).toBe(false)
  await own.answer([note('of ben', 1)])
  expect(texts(notes)).toEqual(['of ben'])
})

test('a first load that fails is tried again with growing pauses', async () => {
  login('ann')
  const notes = newCache()
  // Fixes the random part of the pauses, which are then exactly 500 and 1000 ms.
  vi.spyOn(Math, 'random').mockReturnValue(1)
  for (const pause of [500, 1000]) {
    await (await asked(`${notes.name}/get`)).fail()
    // One millisecond before the end of the pause there must be no new call; the next millisecond
    // brings it.
    await vi.advanceTimersByTimeAsync(pause - 1)
    expect(calls.filter(({ method }) => method === `${notes.name}/get`)).toEqual([])
    await vi.advanceTimersByTimeAsync(1)
  }
  await (await asked(`${notes.name}/get`)).answer([note('a', 1)])
  expect(notes.ready.get()).toBe(true)
})

test('a failed load that is started anew does not make the collection ready', async () => {
  login('ann')
  const notes = newCache()
  await (await asked(`${notes.name}/get`)).fail()
  expect(notes.error.get()).toEqual(new Error('no'))
  // Clears the error and starts over. The new call is left unanswered, so even after the old retry
  // would have been due, the collection may not claim to be ready.
  notes.init()
  await vi.advanceTimersByTimeAsync(1000)
  expect([notes.ready.get(), notes.error.get()]).toEqual([false, undefined])
})

test('a returning client shows what it kept, and asks only for what has changed since', async () => {
  login('ann')
  const first = newCache()
  await (await asked(`${first.name}/get`)).answer([note('a', 1), note('b', 2), note('c', 3)])
  // Gives the first cache time to write its records to the storage, from which the second one
  // starts.
  await vi.advanceTimersByTimeAsync(1000)
  // Another page of the same browser, opened later.
  const again = new CachedCollection<Note>({ name: first.name })
  const sync = await asked(`${first.name}/get`)
  expect(again.ready.get()).toBe(true)
  expect(texts(again)).toEqual(['a', 'b', 'c'])
  // The latest of the stored dates 1, 2 and 3 is where the sync begins.
  expect(sync.args).toEqual([at(3)])
  event(first.name, 'updated', note('b', 20, ' newest'))
  await sync.answer({
    update: [note('b', 10, ' older'), note('a', 4, ' changed')],
    remove: [{ _id: 'a', _updatedAt: at(1), _deletedAt: at(5) }],
  })
  // "b" keeps the event of second 20 over the update of second 10. "a" is updated at 4 but deleted
  // at 5, so it goes, although the removal carries an `_updatedAt` of 1.
  expect(texts(again)).toEqual(['b newest', 'c'])
  expect(JSON.stringify(await indexedStore.get(first.name))).not.toContain("ann's token")
})

// The numbers are the seconds of the deletion, of the held record and, in two rows, of the removed
// record's own stamp. Deleted at 3 but held from 5 means that it came back, so it stays. Deleted
// at 7 it goes, and a stamp of 8 doesn't save it.
test.each([
  ['is there again', 3, 5, ['a']],
  ['is there again, and whose old record comes along', 3, 5, ['a'], 2],
  ['is gone', 7, 5, []],
  ['is gone, and whose record was stamped as it went', 7, 5, [], 8],
])('a sync is told of what was removed and %s', async (_name, removed, held, left, stamped?: number) => {
  login('ann')
  const notes = newCache()
  await (await asked(`${notes.name}/get`)).answer([note('a', held)])
  notes.trySync()
  const dates = { _deletedAt: at(removed), ...(stamped && { _updatedAt: at(stamped) }) }
  // Some servers send dates as text.
  await (await asked(`${notes.name}/get`)).answer({ remove: [JSON.parse(JSON.stringify({ _id: 'a', ...dates }))] })
  expect(texts(notes)).toEqual(left)
})

test('a sync without news moves the date on only once the clocks have been compared', async () => {
  login('ann')
  const notes = newCache()
  await (await asked(`${notes.name}/get`)).answer([note('a', 3)])
  const sync = async () => {
    notes.trySync()
    const { args, answer } = await asked(`${notes.name}/get`)
    await answer({})
    return args
  }
  // The first comparison of clocks never ends, so the second sync still asks from second 3. The
  // second comparison yields 50, which the third sync uses.
  vi.mocked(realtime.comparedTime).mockReturnValueOnce(new Promise(() => {}))
  expect([await sync(), await sync(), await sync()]).toEqual([[at(3)], [at(3)], [at(50)]])
})

// One null makes the whole stored list unusable, unlike in a server response, where just the bad
// entry is dropped. The next load is then a full one.
test.each([
  ['an older version', { version: 7 }, false],
  ['a newer version', { version: 9 }, true],
  ['another login', { token: 'other' }, false],
  ['no records', { records: [] }, false],
  ['thirty days', { updatedAt: new Date(Date.now() - 30 * 24 * 60 * 60 * 1000) }, false],
  ['an unreadable date', { updatedAt: 'soon' }, false],
  ['an unreadable list', { records: 'a' }, false],
  ['which one is unreadable', { records: [note('a', 1), null] }, false],
])('stored records of %s', async (_name, difference, used) => {
  login('ann')
  const first = newCache()
  await (await asked(`${first.name}/get`)).answer([note('a', 1)])
  await vi.advanceTimersByTimeAsync(1000)
  const kept = await indexedStore.get<object>(first.name)
  // The fresh date rules out age as a reason for refusal, except in the rows that override it.
  await indexedStore.set(first.name, { ...kept, updatedAt: new Date(), ...difference })
  const again = new CachedCollection<Note>({ name: first.name })
  // A sync passes the date to start from, a full load passes no argument.
  expect((await asked(`${first.name}/get`)).args).toHaveLength(used ? 1 : 0)
  expect(texts(again)).toEqual(used ? ['a'] : [])
})

test('a logout empties memory and storage of what was personal, and nothing comes back', async () => {
  login('ann')
  const notes = newCache()
  // Not tied to a user, so its record must outlast the logout both in memory and in storage.
  const open = new CachedCollection<Note>({ name: `open${count}` as 'rooms', eventType: 'onAll', userRelated: false })
  await (await asked(`${notes.name}/get`)).answer([note('a', 1)])
  await (await asked(`${open.name}/get`)).answer([note('b', 1)])
  accounts.logout()
  // Long enough for a write planned before the logout to come due; it must not bring Ann's records
  // back.
  await vi.advanceTimersByTimeAsync(2000)
  expect(texts(notes)).toEqual([])
  expect(await indexedStore.get(notes.name)).toBeUndefined()
  expect(texts(open)).toEqual(['b'])
  expect(await indexedStore.get(open.name)).toBeDefined()
})
