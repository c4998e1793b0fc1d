/*
 * Measures how long the question about a call stays open after the caller's last status. The
 * status goes in through `dispatch`, and fake time then advances in half seconds until no dialog
 * is left.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { ChatSubscription } from '../../foundation/data/collections'
import type { SubscriptionRecord } from '../../foundation/data/records'
import { Notifications } from '../../foundation/network/streams'
import { flush } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { modal } from '../../shell/overlays/modal'
import { askToAccept } from './askToAccept'
import { WebRTCClass } from './WebRTCClass'

// After a goodbye only the patience counts: 0 ms in a direct call, noticed after the first step of
// 500, and 3000 elsewhere. Without one, the call counts as running for 2000 ms more, and 60,000 of
// patience follow: 62,000.
test.each([
  ['has hung up in a direct call', 'd', true, 500],
  ['has hung up, where others may go on', 'c', true, 3000],
  ['has fallen silent, as during a cut', 'd', false, 62_000],
])('if the caller %s, the question goes in time', (_, t, hasLeft, lifetime) => {
  vi.useFakeTimers()
  vi.spyOn(Notifications, 'onRoom').mockResolvedValue()
  vi.spyOn(realtime, 'status').mockReturnValue({ status: 'connected', connected: true, retryCount: 0 })
  ChatSubscription.replaceAll([{ _id: 's', rid: 'room', t } as SubscriptionRecord])
  const engine = new WebRTCClass('ben', 'room')
  onTestFinished(() => {
    engine.close()
    modal.closeAll()
    vi.restoreAllMocks()
    vi.useRealTimers()
  })
  askToAccept(engine, { from: 'ann' })
  engine.transport.dispatch('status', { from: 'ann', media: {}, hasLeft })
  flush()
  let time = 0
  // The upper limit ends the loop if the question never closes.
  for (; modal.isOpen() && time < 100_000; time += 500) {
    vi.advanceTimersByTime(500)
    flush()
  }
  expect(time).toBe(lifetime)
})
