/*
 * Tests when `startHeartbeat` renews a room's mark, by counting calls to the server under fake
 * timers. The server's time stands still at a fixed value, so the age of the last renewal stays as
 * given while the timers advance.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ChatRoom } from '../../foundation/data/collections'
import type { RoomRecord } from '../../foundation/data/records'
import { realtime } from '../../platform/realtime'
import { startHeartbeat } from './heartbeat'

/** Far from the browser's own clock. */
const SERVER_TIME = Date.UTC(2099, 0, 1)

const beat = (renewedAgo: number | undefined, connected = true) => {
  vi.useFakeTimers()
  vi.spyOn(realtime, 'serverTime').mockReturnValue(SERVER_TIME)
  vi.spyOn(realtime, 'status').mockReturnValue({ status: 'connected', connected, retryCount: 0 })
  // A renewal sets the mark 30 s ahead. Renewed 4000 ms ago, it has 26,000 ms left, and 30,000 -
  // 26,000 = 4000 is under the 5000 of `DEBOUNCE`, so nothing is sent. At 6000 ms it is.
  const jitsiTimeout = renewedAgo && new Date(SERVER_TIME - renewedAgo + 30_000)
  ChatRoom.replaceAll([{ _id: 'r', t: 'p', jitsiTimeout } as RoomRecord])
  const call = vi.spyOn(realtime, 'call').mockResolvedValue(undefined)
  const participation = new AbortController()
  startHeartbeat('r', participation.signal)
  return { call, stop: () => participation.abort() }
}

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each([
  [undefined, 1],
  [4000, 0],
  [6000, 1],
])('%s ms after the last renewal, %i are sent', (renewedAgo, sent) => {
  expect(beat(renewedAgo).call).toHaveBeenCalledTimes(sent)
})

test('it renews every ten seconds until it is stopped', () => {
  const { call, stop } = beat(undefined)
  // Renewals go out at 0, 10 and 20 s. The fourth was due one millisecond later.
  vi.advanceTimersByTime(29_999)
  stop()
  vi.advanceTimersByTime(60_000)
  expect(call.mock.calls).toEqual(Array(3).fill(['jitsi:updateTimeout', 'r']))
})

test('it sends nothing during a cut, and goes on after it', () => {
  const { call } = beat(undefined, false)
  vi.advanceTimersByTime(10_000)
  expect(call).not.toHaveBeenCalled()
  vi.mocked(realtime.status).mockReturnValue({ status: 'connected', connected: true, retryCount: 0 })
  // The timer has kept running through the cut, so the beat at 20 s is the first to be sent.
  vi.advanceTimersByTime(10_000)
  expect(call).toHaveBeenCalledOnce()
})
