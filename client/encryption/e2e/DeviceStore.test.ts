/*
 * Tests how keys are kept on the device when something goes wrong: a slow database, a logout,
 * denied locks, or a login that ends midway. Most use a real `DeviceStore` and fail one browser or
 * account call.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { signInAs } from '../../../testing/given'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { indexedStore } from '../../platform/storage'
import { DeviceStore, oneTabAtATime } from './DeviceStore'
import { forgetKeys } from './deviceEntries'
import { UserKeys } from './UserKeys'

test('a read that gives up on a slow database does not cost the stored keys', async () => {
  signInAs('ann')
  onTestFinished(() => localStorage.clear())
  const device = new DeviceStore('ann')
  await device.write('private_key', 'secret')
  // Only the first lookup finds nothing. A new device key is then made but added, not set, so the
  // second lookup still gives the old key, which opens the entry.
  vi.spyOn(indexedStore, 'get').mockResolvedValueOnce(undefined)
  expect(await device.read('private_key')).toBe('secret')
})

test('a logout takes only the keys of its own user, and none are written after it', async () => {
  onTestFinished(() => localStorage.clear())
  const eve = new DeviceStore('eve')
  await eve.write('private_key', 'secret')
  forgetKeys('ann')
  expect(await eve.read('private_key')).toBe('secret')
  forgetKeys('eve')
  // Must come before the constructor, where the store takes its signal.
  vi.spyOn(accounts, 'duringLogin').mockImplementationOnce((work) => work(AbortSignal.abort()))
  await new DeviceStore('eve').write('private_key', 'secret')
  expect(localStorage.getItem('private_key')).toBeNull()
})

test('a browser that denies its locks encrypts all the same', async () => {
  const denied = new DOMException('', 'SecurityError')
  for (const name of ['query', 'request'] as const) {
    // Once `query` is refused, the work runs without a lock.
    const ask = vi.spyOn(navigator.locks, name).mockRejectedValue(denied)
    onTestFinished(() => ask.mockRestore())
  }
  expect(await oneTabAtATime('any', async () => 'done')).toBe('done')
})

test('keys that are made while the login ends do not become those of the next user', async () => {
  const login = new AbortController()
  vi.spyOn(accounts, 'duringLogin').mockImplementation((work) => work(login.signal))
  const call = vi
    .spyOn(realtime, 'call')
    .mockResolvedValueOnce({})
    .mockImplementation(async () => {
      // The server is asked again just before it gets the keys.
      login.abort()
      return {}
    })
  await new UserKeys('ann').start()
  // Two reads and nothing else: the new keys were never sent.
  expect(call.mock.calls).toEqual([['e2e.fetchMyKeys'], ['e2e.fetchMyKeys']])
})
