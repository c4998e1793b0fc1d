/*
 * Drives `after` with fake timers through a delay longer than one browser timer can take.
 */
import { expect, test, vi } from 'vitest'
import { after } from './timing'

test('a time longer than a browser’s timer takes is waited for, and can be stopped', () => {
  vi.useFakeTimers()
  const days = (count: number) => count * 24 * 3_600_000
  const work = vi.fn()
  after(days(60), work)
  const stop = after(days(60), work)
  // Day 59 falls in the third chained timer, after two of some 24.8 days each.
  vi.advanceTimersByTime(days(59))
  expect(work).not.toHaveBeenCalled()
  stop()
  vi.advanceTimersByTime(days(2))
  expect(work).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
