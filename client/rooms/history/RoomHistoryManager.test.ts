/*
 * Tests how RoomHistoryManager pages through a room, jumps within it, takes in live changes and
 * catches up after a cut. A small fake server answers from the array stored, and both
 * realtime.apply and realtime.call are led to it. Tests change stored to move the server on,
 * answers to make it reply differently, and gate to hold a reply back while something else
 * happens. The result is read through shown, which lists what the room's own selector lets
 * through.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { flush } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { RoomHistoryManager } from './RoomHistoryManager'
import { watchMessages } from './watchMessages'

const rid = 'general'
/**
 * One message per second, so n fixes the order. A fraction falls in between: 90.5 lies after m90
 * and before m91.
 */
const message = (n: number, fields: Partial<MessageRecord> = {}): MessageRecord => ({
  _id: `m${n}`,
  rid,
  msg: String(n),
  ts: new Date(1_000_000 + n * 1000),
  u: { _id: 'ben' },
  ...fields,
})

/**
 * What the server holds, oldest first. The fake methods cut pages by position, so this order must
 * be kept.
 */
let stored: MessageRecord[] = []
/** Holds replies back until a test releases them. */
let gate = Promise.resolve()

const usual: Record<string, (...args: never[]) => unknown> = {
  // The last messages strictly before end, or the newest ones without an end.
  loadHistory: (_rid: string, end: Date | undefined, limit: number) => ({
    messages: stored.filter(({ ts }) => !end || ts < end).slice(-limit),
  }),
  loadNextMessages: (_rid: string, end: Date, limit: number) => ({
    messages: stored.filter(({ ts }) => ts > end).slice(0, limit),
  }),
  // With m40 and a limit of 20 this cuts from 30 to 50, which gives m30 to m49 and more on both
  // sides.
  loadSurroundingMessages: ({ _id }: { _id: string }, limit: number) => {
    const index = stored.findIndex((other) => other._id === _id)
    const [from, to] = [index - limit / 2, index + limit / 2]
    return { messages: stored.slice(Math.max(0, from), to), moreBefore: from > 0, moreAfter: to < stored.length }
  },
  loadMissedMessages: (_rid: string, since: Date) => stored.filter(({ ts }) => ts > since),
}

/**
 * The methods in use; a test may swap some of them, and beforeEach puts the usual ones back.
 */
let answers = usual

/**
 * Looked up anew at each use, so no test holds on to a room object from before a clear.
 */
const history = () => RoomHistoryManager.getRoom(rid)
const shown = () => ChatMessage.find(history().selector(), { sort: { ts: 1 } }).map(({ _id }) => _id)
/**
 * The end is exclusive: range(30, 50) runs from m30 to m49.
 */
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, i) => `m${from + i}`)

beforeEach(() => {
  vi.restoreAllMocks()
  stored = Array.from({ length: 130 }, (_, n) => message(n))
  gate = Promise.resolve()
  answers = usual
  ChatSubscription.replaceAll([])
  // The manager is shared by all tests here, so the room left by the one before has to go first.
  RoomHistoryManager.clear(rid)
  const apply = vi.spyOn(realtime, 'apply').mockImplementation(async (method, args) => {
    // The answer is worked out before the gate is awaited, so a reply that is held back shows the
    // server as it was when asked.
    const answer = answers[method]!(...(args as never[]))
    await gate
    return answer as never
  })
  // Leads through the same mock as apply, so that one replaced answer or rejection serves both
  // ways of calling.
  vi.spyOn(realtime, 'call').mockImplementation((method, ...args) => apply(method, args))
})

test('older pages load in sequence to the start, whatever the local clock says', async () => {
  // At 0 the clock is behind every message, so a first request that ended at the local time would
  // find nothing.
  vi.spyOn(Date, 'now').mockReturnValue(0)
  for (const [from, hasMore] of [
    [80, true],
    [30, true],
    [0, false],
  ] as const) {
    // Pages hold 50: the first leaves m80 as the oldest, the second m30, and the third finds only
    // 30 more, which marks the start.
    await RoomHistoryManager.getMore(rid)
    expect(shown()).toEqual(range(from, 130))
    expect(RoomHistoryManager.getRoom(rid).hasMore.get()).toBe(hasMore)
  }
})

test('messages with the same timestamp are not skipped at a page boundary', async () => {
  // m70 to m89 share one time, and the first page begins at m80, in the middle of them. Asking
  // only for what is strictly older would lose m70 to m79.
  stored = stored.map((record, n) => (n >= 70 && n < 90 ? { ...record, ts: stored[80]!.ts } : record))
  while (RoomHistoryManager.getRoom(rid).hasMore.get()) await RoomHistoryManager.getMore(rid)
  expect(shown().sort()).toEqual(range(0, 130).sort())
})

test('a record from elsewhere neither moves the next page nor enters the list', async () => {
  await RoomHistoryManager.getMore(rid)
  // m3 is older than the loaded stretch and m90.5 is hidden within it. If the next page were asked
  // for from the oldest record in the collection, it would end at m3 instead of m80.
  ChatMessage.insert(message(3))
  ChatMessage.insert(message(90.5, { _hidden: true }))
  expect(shown()).toEqual(range(80, 130))
  await RoomHistoryManager.getMore(rid)
  expect(shown()).toEqual(range(30, 130))
})

test('around a message far back, pages lead to the newest without a hole, and only then live messages join', async () => {
  await RoomHistoryManager.getMore(rid)
  await RoomHistoryManager.getSurroundingMessages({ _id: 'm40', rid }, 20)
  expect(shown()).toEqual(range(30, 50))
  expect(history().wanted.get()).toEqual({ _id: 'm40' })
  // The stretch ends at m49, so taking in m201 would leave a hole before it. The result false says
  // that it was not added.
  expect(await history().receive(message(201))).toBe(false)
  // An unsent message waits in the collection too and shows up only once the pages have reached
  // the newest.
  ChatMessage.insert(message(200, { temp: true }))
  expect(shown()).toEqual(range(30, 50))
  while (RoomHistoryManager.getRoom(rid).hasMoreNext.get()) await RoomHistoryManager.getMoreNext(rid, 30)
  expect(shown()).toEqual([...range(30, 130), 'm200'])
  expect(await history().receive(message(201))).toBe(true)
})

test('a page that comes after the room was closed is dropped, and the first one is asked for again', async () => {
  let release = () => {}
  // The reply stays pending until release is called, which leaves time to close the room after
  // asking.
  gate = new Promise((resolve) => {
    release = resolve
  })
  const late = RoomHistoryManager.getMore(rid)
  RoomHistoryManager.clear(rid)
  release()
  await late
  expect(ChatMessage.find({ rid }).count()).toBe(0)
  expect(history().isEmpty()).toBe(true)
})

test('a jump to a missing message shows the newest ones', async () => {
  answers = { ...usual, loadSurroundingMessages: () => false }
  const first = RoomHistoryManager.getMore(rid)
  // The first page and the failing jump run side by side, and whichever ends last must leave the
  // newest 50.
  await Promise.all([first, RoomHistoryManager.getSurroundingMessages({ _id: 'gone', rid })])
  expect(shown()).toEqual(range(80, 130))
})

test('messages sent, edited or deleted while a page loads are not undone by it', async () => {
  await RoomHistoryManager.getSurroundingMessages({ _id: 'm100', rid }, 20)
  let release = () => {}
  gate = new Promise((resolve) => {
    release = resolve
  })
  // The page covers m120 and m121 in their old state, since stored is not changed. The live edit
  // and deletion that come before the release must win over it.
  const late = RoomHistoryManager.getMoreNext(rid)
  await history().receive(message(130))
  await history().receive(message(120, { msg: 'edited', _updatedAt: new Date() }))
  history().remove('m121')
  release()
  await late
  await expect.poll(shown).toEqual([...range(90, 121), ...range(122, 131)])
  expect(ChatMessage.findOne('m120')?.msg).toBe('edited')
})

test('what is deleted while the room catches up after a cut stays deleted', async () => {
  await RoomHistoryManager.getMore(rid)
  let release = () => {}
  gate = new Promise((resolve) => {
    release = resolve
  })
  const late = history().catchUp()
  // The server's reply still contains m121, so the deletion has to be remembered until the
  // catch-up is through.
  history().remove('m121')
  release()
  await late
  expect(shown()).toEqual([...range(80, 121), ...range(122, 130)])
})

test('after paging far back, everything stays loaded and live messages still arrive', async () => {
  stored = Array.from({ length: 1000 }, (_, n) => message(n))
  // Ten pages of 50 reach from m999 back to m500, and none of it may be dropped when m1000
  // arrives.
  for (let page = 0; page < 10; page++) await RoomHistoryManager.getMore(rid)
  expect(await history().receive(message(1000))).toBe(true)
  expect(shown()).toEqual(range(500, 1001))
})

test('watchers get deletions and messages outside the loaded range, but no jumps', async () => {
  const heard: unknown[] = []
  onTestFinished(watchMessages(rid, { changed: ({ _id }) => heard.push(_id), deleted: (gone) => heard.push(gone) }))
  await RoomHistoryManager.getMore(rid)
  await RoomHistoryManager.getSurroundingMessages({ _id: 'm40', rid }, 20)
  // m130 and m100 both lie outside the stretch m30 to m49, yet watchers hear of them. The loaded
  // page and the jump add nothing to heard.
  await history().receive(message(130))
  history().remove('m100')
  history().removeMany({ rid, pinned: true })
  expect(heard).toEqual(['m130', { _id: 'm100' }, { rid, pinned: true }])
})

test("a link to another room's message changes nothing", async () => {
  await RoomHistoryManager.getMore(rid)
  answers = {
    ...usual,
    // Both the foreign message and its moreAfter must be ignored; otherwise the room would wait
    // for newer pages that do not exist.
    loadSurroundingMessages: () => ({ messages: [message(500, { rid: 'other' })], moreAfter: true }),
  }
  await RoomHistoryManager.getSurroundingMessages({ _id: 'm500', rid })
  expect(shown()).toEqual(range(80, 130))
  expect(RoomHistoryManager.getRoom(rid).hasMoreNext.get()).toBe(false)
  expect(ChatMessage.findOne('m500')).toBeUndefined()
})

test('a live message after a failed catch-up does not hide the gap from the next one', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  await RoomHistoryManager.getMore(rid)
  stored = Array.from({ length: 231 }, (_, n) => message(n))
  // Only the first catch-up fails. The live m230 arrives next, and the second one must still start
  // from m129, or m130 to m229 would be missing.
  vi.mocked(realtime.apply).mockRejectedValueOnce(new Error('cut again'))
  history().catchUp()
  await history().receive(message(230))
  await history().catchUp()
  expect(shown()).toEqual(range(80, 231))
})

// Each row gives a name, the way to load, and the range shown afterwards: 120 back from m129
// begins at m10, and 20 around m20 are m10 to m29.
test.each([
  ['far up in a long stretch', () => RoomHistoryManager.getMore(rid, 120), 10, 130],
  ['in an old stretch', () => RoomHistoryManager.getSurroundingMessages({ _id: 'm20', rid }, 20), 10, 30],
])('after a cut, edits and deletions are caught up %s, also from small pages', async (_case, load, from, to) => {
  await load()
  // Removing m12 leaves the places before it untouched, so index 11 is still m11.
  stored = stored.filter(({ _id }) => _id !== 'm12').with(11, message(11, { msg: 'edited' }))
  // Gives at most 7 messages whatever limit was asked for, so one reply does not cover the stretch
  // and the catch-up has to go on asking.
  answers = { ...usual, loadHistory: (...[room, end]) => usual.loadHistory(room, end, 7 as never) }
  await history().catchUp()
  expect(shown()).toEqual([...range(from, 12), ...range(13, to)])
  expect(ChatMessage.findOne('m11')?.msg).toBe('edited')
})

test('after a cut, new messages, edits and deletions are caught up', async () => {
  await RoomHistoryManager.getMore(rid)
  ChatMessage.insert(message(129.5, { temp: true }))
  stored = [...stored.filter(({ _id }) => _id !== 'm120'), ...range(130, 200).map((_, i) => message(130 + i))]
  stored = stored.map((record) => (record._id === 'm125' ? { ...record, msg: 'edited' } : record))
  // Without m120 there are 129 old messages, so cutting at 140 leaves eleven new ones, m130 to
  // m140. The unsent m129.5 is unknown to the server and must not be taken for a deleted one.
  stored = stored.slice(0, 140)
  await history().catchUp()
  flush()
  expect(shown()).toEqual([...range(80, 120), ...range(121, 130), 'm129.5', ...range(130, 141)])
  expect(ChatMessage.findOne('m125')?.msg).toBe('edited')
})

test('a malformed record is skipped, and paging continues', async () => {
  // 49 good records and one with an unusable time make a full page of 50. It must count as full,
  // so hasMore stays true although only 49 are shown.
  answers = { ...usual, loadHistory: () => ({ messages: [...stored.slice(-49), { ...message(1), ts: 'soon' }] }) }
  await RoomHistoryManager.getMore(rid)
  expect(shown()).toEqual(range(81, 130))
  expect(RoomHistoryManager.getRoom(rid).hasMore.get()).toBe(true)
})

test('a failed page can be asked for again', async () => {
  // Fails just once. The error is kept for display and loading is over, so the second call can
  // start, clear the error and bring the 50 messages.
  vi.mocked(realtime.apply).mockRejectedValueOnce(new Error('no'))
  await RoomHistoryManager.getMore(rid)
  expect(history().error.get()).toBeInstanceOf(Error)
  expect(RoomHistoryManager.getRoom(rid).isLoading.get()).toBe(false)
  await RoomHistoryManager.getMore(rid)
  expect(history().error.get()).toBeUndefined()
  expect(shown()).toHaveLength(50)
})
