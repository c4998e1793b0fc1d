import { expect, onTestFinished, test, vi } from 'vitest'
import { Notifications } from '../../foundation/network/streams'
import { flush } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { modal } from '../../shell/overlays/modal'
import { askToAccept } from './askToAccept'
import { WebRTCClass } from './WebRTCClass'

test.each([
  ['has hung up', true, 3000],
  ['has fallen silent, as during a cut', false, 62_000],
])('if the caller %s, the question goes after a while', (_, hasLeft, lifetime) => {
  vi.useFakeTimers()
  vi.spyOn(Notifications, 'onRoom').mockResolvedValue()
  vi.spyOn(realtime, 'status').mockReturnValue({ status: 'connected', connected: true, retryCount: 0 })
  const engine = new WebRTCClass('ben', 'room')
  onTestFinished(() => {
    engine.close()
    modal.closeAll()
    vi.restoreAllMocks()
    vi.useRealTimers()
  })
  askToAccept(engine, { from: hasLeft ? 'ann' : 'eve' })
  engine.transport.dispatch('status', { from: 'ann', media: {}, hasLeft })
  flush()
  const isAskedAfter = (time: number) => {
    vi.advanceTimersByTime(time)
    flush()
    return modal.isOpen()
  }
  expect(isAskedAfter(2000)).toBe(true)
  expect(isAskedAfter(lifetime - 2001)).toBe(true)
  expect(isAskedAfter(1)).toBe(false)
})
