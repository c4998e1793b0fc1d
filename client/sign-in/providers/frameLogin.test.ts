/*
 * Checks which messages may log the user in, and when the framed site is asked again after a
 * logout. The listeners are registered once for the whole file, so each case resets its spy before
 * counting.
 */
import { expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { accounts } from '../../platform/accounts'
import { iframeLogin } from '../../shell/embedding/embedding'
import { startFrameLogin } from './frameLogin'

startFrameLogin()

test.each([
  ['https://id.example/login', 'https://id.example', true],
  ['https://id.example/login', 'https://id.example.evil', false],
  // What a sandboxed frame has, and what this address would have.
  ['about:blank', 'null', false],
  [undefined, location.origin, false],
])('with the sign-in page %s, %s may log in: %s', (address, origin, may) => {
  const login = vi.spyOn(iframeLogin, 'loginWithToken').mockReset().mockResolvedValue()
  setSettings({ Accounts_iframe_url: address })
  // The handler runs synchronously up to its first await, so the call can be counted right after
  // the dispatch.
  dispatchEvent(new MessageEvent('message', { origin, data: { event: 'login-with-token', token: 't' } }))
  expect(login).toHaveBeenCalledTimes(Number(may))
})

test.each([
  ['ends', 1, null],
  ['gives way to another', 0, { userId: 'ben', token: 'b' }],
])('when a login %s, the framed site is asked %s times who comes next', async (_, times, next) => {
  const ask = vi.spyOn(iframeLogin, 'tryLogin').mockReset().mockResolvedValue()
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 'a' }))
  accounts.start()
  accounts.logout()
  // Stored after the logout but before the queued microtask runs, just as a replacing login would
  // do it.
  localStorage.setItem('pn-login', JSON.stringify(next))
  await Promise.resolve()
  expect(ask).toHaveBeenCalledTimes(times)
})
