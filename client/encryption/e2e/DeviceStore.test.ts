import { expect, onTestFinished, test, vi } from 'vitest'
import { signInAs } from '../../../testing/given'
import { indexedStore } from '../../platform/storage'
import { DeviceStore } from './DeviceStore'

test('a read that gives up on a slow database does not cost the stored keys', async () => {
  signInAs('ann')
  onTestFinished(() => localStorage.clear())
  const device = new DeviceStore('ann')
  await device.write('private_key', 'secret')
  vi.spyOn(indexedStore, 'get').mockResolvedValueOnce(undefined)
  expect(await device.read('private_key')).toBe('secret')
})
