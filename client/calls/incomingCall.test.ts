/*
 * Tests `askAboutCall` through the dialogs on the page, under fake timers: who may ring again, and
 * when, depends on how the last question ended.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { modal } from '../shell/overlays/modal'
import { askAboutCall } from './incomingCall'

test('a caller is asked about once at a time, and not for a while after the user has said no', () => {
  vi.useFakeTimers()
  onTestFinished(() => {
    modal.closeAll()
    vi.useRealTimers()
  })
  const join = vi.fn()
  const ring = (caller: string) => askAboutCall(caller, { title: caller, showCancelButton: true }, join)
  const questions = () => Array.from(document.querySelectorAll('dialog h2'), (title) => title.textContent)
  const press = (button: 'js-close' | 'js-confirm') =>
    document.querySelector<HTMLElement>(`.pn-modal-wrapper .pn-modal__footer .${button}`)!.click()

  const isOver = ring('eve')!
  expect(ring('eve')).toBeUndefined()
  expect(questions()).toEqual(['eve'])
  // Taken back unanswered, the question leaves no silence, so eve can ring again at once. The same
  // holds after a yes.
  isOver()
  ring('eve')
  press('js-confirm')
  expect(join).toHaveBeenCalledOnce()

  ring('eve')
  press('js-close')
  // The question is closed already, so taking it back must not lift the silence that the no began.
  isOver()
  // One second short of the 30, eve is still silent. Ann isn't, as the silence is kept by caller.
  vi.advanceTimersByTime(29_000)
  ring('eve')
  expect(questions()).toEqual([])
  ring('ann')
  vi.advanceTimersByTime(1000)
  ring('eve')
  expect(questions()).toEqual(['ann', 'eve'])
})
