import { expect, onTestFinished, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { realtime } from '../../platform/realtime'
import { Status } from './Status'

test('the countdown ends at one second', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(realtime, 'status').mockReturnValue({ ...realtime.status(), status: 'waiting', retryTime: Date.now() + 100 })
  expect(draw(() => <Status />).textContent).toContain('one second')
})
