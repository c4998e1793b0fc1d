/*
 * Drives the status line with a faked connection and a faked clock, from the countdown through a
 * retry by hand to the connection's return.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { flush, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { Status } from './Status'

test('without a server the client counts down to its next try, and can retry at once', () => {
  // The clock must be faked before `retryTime` is computed and before drawing starts the interval,
  // or both would run on real time.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // Read at 0, 1000 and 2000 ms, the 2400 ms left round to 2, then 1, then 0, which is raised to
  // 1.
  const state = new ReactiveVar<object>({ status: 'waiting', retryTime: Date.now() + 2400 })
  vi.spyOn(realtime, 'status').mockImplementation(() => state.get() as never)
  const reconnect = vi.spyOn(realtime, 'connect').mockImplementation(() => state.set({ status: 'connected' }))
  const line = draw(() => <Status />)
  for (const left of ['2 seconds', 'one second', 'one second']) {
    expect(line.querySelector('p')!.textContent).toContain(left)
    expect(line.querySelector('[role=status]')!.textContent).toBe('The server connection failed')
    vi.advanceTimersByTime(1000)
    flush()
  }
  line.querySelector('button')!.click()
  flush()
  expect(reconnect).toHaveBeenCalledOnce()
  // The visible paragraph has gone, so this is the text of the `role=status` element alone.
  expect(line.textContent).toBe('Connected')
  expect(line.querySelector('p')).toBeNull()
})
