/*
 * Checks on a fake clock that a debounced callback waits for the calls to end.
 */
import { useDebouncedCallback } from '@parlonet/quenra/hooks'
import { expect, test, vi } from 'vitest'

test('a debounced callback runs once after the last call, with its arguments', () => {
  vi.useFakeTimers()
  const save = vi.fn()
  const saveSoon = useDebouncedCallback(save, 70)
  for (const text of ['a', 'ab', 'abc']) {
    saveSoon(text)
    // One short of the wait: a call that didn't restart it would let `save` run early.
    vi.advanceTimersByTime(69)
  }
  vi.advanceTimersByTime(1)
  vi.useRealTimers()
  expect(save).toHaveBeenCalledExactlyOnceWith('abc')
})
