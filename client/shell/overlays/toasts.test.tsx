/*
 * Runs the toasts on a fake clock, from their display time to the pause while one has the focus.
 */
import { expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { flush } from '../../platform/reactivity'
import { Toasts, toast } from './toasts'

test('toasts close by themselves, but not while hovered or focused', () => {
  vi.useFakeTimers()
  draw(Toasts)
  const pass = (time: number) => {
    vi.advanceTimersByTime(time)
    flush()
    return Array.from(document.querySelectorAll('.pn-toast'), (notice) => `${notice.role}: ${notice.textContent}`)
  }

  toast.success('Saved')
  toast.error('Lost', 'Oh')
  expect(pass(3000)).toEqual(['status: Saved', 'alert: OhLost'])
  // The repeat replaces the first notice and goes to the end, with a fresh timer.
  toast.success('Saved')
  expect(pass(0)).toEqual(['alert: OhLost', 'status: Saved'])

  const close = document.querySelector<HTMLElement>('.pn-toast button')!
  close.focus()
  // 9000 ms outlast both timers, but the focus holds back the whole stack.
  expect(pass(9000)).toHaveLength(2)
  close.click()
  expect(pass(0)).toEqual(['status: Saved'])
  expect(pass(5000)).toEqual([])

  vi.useRealTimers()
})
