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
  const jitsiTimeout = renewedAgo && new Date(SERVER_TIME - renewedAgo + 30_000)
  ChatRoom.replaceAll([{ _id: 'r', t: 'p', jitsiTimeout } as RoomRecord])
  const call = vi.spyOn(realtime, 'call').mockResolvedValue(undefined)
  const participation = new AbortController()
  const stop = () => participation.abort()
  const onOffline = vi.fn(stop)
  startHeartbeat('r', participation.signal, onOffline)
  return { call, onOffline, stop }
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
  vi.advanceTimersByTime(29_999)
  stop()
  vi.advanceTimersByTime(60_000)
  expect(call.mock.calls).toEqual(Array(3).fill(['jitsi:updateTimeout', 'r']))
})

test('without a connection it gives up, for good', () => {
  const { call, onOffline } = beat(undefined, false)
  vi.advanceTimersByTime(60_000)
  expect(call).not.toHaveBeenCalled()
  expect(onOffline).toHaveBeenCalledOnce()
})
