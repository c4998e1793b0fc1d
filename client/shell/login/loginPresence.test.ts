/*
 * Takes one page through three states, with fake timers and a replaced connection: signed in,
 * anonymous reading allowed, and neither. Only the last may disconnect.
 */
import { expect, test, vi } from 'vitest'
import { setSettings, signInAs } from '../../../testing/given'
import { realtime } from '../../platform/realtime'
import { LoginPresence } from './loginPresence'

test('a sign-in page disconnects only after ten minutes without focus', () => {
  vi.useFakeTimers()
  const disconnect = vi.spyOn(realtime, 'disconnect').mockImplementation(() => {})
  const connect = vi.spyOn(realtime, 'connect').mockImplementation(() => {})
  const user = signInAs('ann')
  const leave = () => {
    dispatchEvent(new FocusEvent('blur'))
    vi.advanceTimersByTime(600_000)
    // The count runs over the whole test, so 0, 0 and 1 mean a single disconnect.
    return disconnect.mock.calls.length
  }
  LoginPresence.start()
  expect(leave()).toBe(0)
  user.mockReturnValue(null)
  setSettings({ Accounts_AllowAnonymousRead: true })
  expect(leave()).toBe(0)
  setSettings({ Accounts_AllowAnonymousRead: false })
  expect(leave()).toBe(1)
  // Connecting again has to wait for the focus.
  expect(connect).not.toHaveBeenCalled()
  dispatchEvent(new FocusEvent('focus'))
  expect(connect).toHaveBeenCalledTimes(1)
  vi.useRealTimers()
})
