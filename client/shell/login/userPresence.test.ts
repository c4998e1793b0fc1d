/*
 * Drives the presence reporting with fake timers and DOM events, while a mock in place of the
 * server call collects the reported statuses in `reports`. The `UserPresence` object keeps its
 * state from one test to the next, so the hook after each test has to bring it back to online
 * before the next one starts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { signInAs } from '../../../testing/given'
import { flush, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { UserPresence } from './userPresence'

const connected = new ReactiveVar(true)
const seconds = (count: number) => vi.advanceTimersByTime(count * 1000)
const move = () => document.dispatchEvent(new MouseEvent('mousemove'))
const reports: string[] = []

beforeEach(() => {
  vi.useFakeTimers()
  signInAs('ann')
  vi.spyOn(realtime, 'status').mockImplementation(() => ({
    status: connected.get() ? 'connected' : 'waiting',
    connected: connected.get(),
    retryCount: 0,
  }))
  vi.spyOn(realtime, 'call').mockImplementation(async (method, userId) => {
    if (userId === 'ann') reports.push(method.slice('UserPresence:'.length))
  })
  UserPresence.awayTime = 300_000
  UserPresence.start()
})

afterEach(() => {
  // A test may end with the user away. The move and the second that sends it restore 'online', and
  // clearing `reports` afterwards keeps that call out of the next test.
  move()
  seconds(1)
  reports.length = 0
  vi.useRealTimers()
})

test('an idle user is reported away once, online at the first key, and away again when idle', () => {
  // The idle time ends at 300 s and the batch at 301 s, so one report is due by 302 s.
  seconds(302)
  expect(reports).toEqual(['away'])
  seconds(3000)
  expect(reports).toEqual(['away'])
  document.dispatchEvent(new KeyboardEvent('keydown'))
  seconds(1)
  expect(reports).toEqual(['away', 'online'])
  seconds(302)
  expect(reports).toEqual(['away', 'online', 'away'])
})

test('an active user stays online without calls to the server, and comes back while still moving', () => {
  for (let second = 0; second < 400; second++) {
    move()
    seconds(1)
  }
  expect(reports).toEqual([])
  UserPresence.setAway()
  seconds(1)
  // Twenty steps of 0.1 s make 2 s without a pause. The report still goes out after 1 s, because
  // later moves don't restart a batch that is already waiting.
  for (let step = 0; step < 20; step++) {
    move()
    seconds(0.1)
  }
  expect(reports).toEqual(['away', 'online'])
})

test('a status change that is reverted at once is not sent', () => {
  UserPresence.setAway()
  seconds(0.5)
  move()
  seconds(2)
  expect(reports).toEqual([])
})

test('a status that the server has refused is reported again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const refuseOnce = () => vi.mocked(realtime.call).mockRejectedValueOnce(new Error('busy'))
  refuseOnce()
  // The async variant lets the rejection be handled between timers. The refused call at 301 s
  // restarts the idle time, so the next one follows at 602 s, within the 604 s of both advances.
  await vi.advanceTimersByTimeAsync(302_000)
  expect(reports).toEqual([])
  await vi.advanceTimersByTimeAsync(302_000)
  expect(reports).toEqual(['away'])
  refuseOnce()
  for (const expected of [['away'], ['away', 'online']]) {
    move()
    await vi.advanceTimersByTimeAsync(1000)
    expect(reports).toEqual(expected)
  }
})

test('a new connection starts online, and without an away time the user never goes away automatically', () => {
  connected.set(false)
  flush()
  seconds(1000)
  expect(reports).toEqual([])
  connected.set(true)
  flush()
  seconds(302)
  expect(reports).toEqual(['away'])
  move()
  seconds(1)
  // The timer has to be restarted, because the one already running keeps the old idle time.
  UserPresence.awayTime = undefined
  UserPresence.start()
  seconds(10_000)
  expect(reports).toEqual(['away', 'online'])
})
