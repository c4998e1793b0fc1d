/*
 * Runs the two hooks that registerEncryption adds, the way a caller of promises would, with spies
 * in place of the server call, the cipher and the login. Registration happens once for all tests.
 * The spies are undone after each test but settings and rooms are not, so the tests that send set
 * their own.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { setSettings, signInAs } from '../../testing/given'
import { ChatRoom } from '../foundation/data/collections'
import type { RoomRecord } from '../foundation/data/records'
import { promises } from '../foundation/hooks'
import { settings } from '../foundation/settings'
import { accounts } from '../platform/accounts'
import { realtime } from '../platform/realtime'
import { e2e } from './e2e/e2e'
import { registerEncryption } from './register'

registerEncryption()

afterEach(() => vi.restoreAllMocks())

test('a message off the record shows nothing of its cipher text once the session has ended', async () => {
  const message = { _id: 'm', rid: 'annben', t: 'otr', msg: 'cipher', ts: new Date(), u: { _id: 'ben' } }
  expect(await promises.run('onClientMessageReceived', message)).toMatchObject({ msg: '', cipherText: 'cipher' })
})

const known = [{ _id: 'vault', encrypted: true }] as RoomRecord[]
const send = () => promises.run('onClientBeforeSendMessage', { _id: 'm', rid: 'vault', msg: 'walrus' })

// After the name come the rooms known locally, the server's answer, the value of E2E_Enable that
// arrives late, and the text or error that must come out.
test.each([
  ['is encrypted', known, true, true, 'cipher'],
  ['is encrypted and has not arrived', [], true, true, 'cipher'],
  ['is open and has not arrived', [], false, true, 'walrus'],
  ['turns out to be no longer encrypted', known, true, false, 'No_longer_encrypted'],
])('what is written before the settings arrive waits for them: the room %s', async (_, rooms, encrypted, on, sent) => {
  signInAs('ann')
  ChatRoom.replaceAll(rooms)
  vi.spyOn(realtime, 'call').mockResolvedValue({ encrypted })
  vi.spyOn(e2e, 'encryptMessage').mockImplementation(async (message) => ({ ...message, msg: 'cipher' }))
  setSettings({ E2E_Enable: undefined })
  settings.cachedCollection.ready.set(false)
  const outcome = send().then(
    ({ msg }) => msg,
    ({ message }) => message,
  )
  // beforeSend has to get past its own import of this module and reach its wait before the
  // settings arrive. Otherwise the case would pass without any waiting.
  await import('./outgoing')
  await new Promise((resolve) => setTimeout(resolve))
  setSettings({ E2E_Enable: on })
  settings.cachedCollection.ready.set(true)
  expect(await outcome).toBe(sent)
})

test('nothing is sent once the login has ended', async () => {
  setSettings({ E2E_Enable: true })
  ChatRoom.replaceAll([])
  vi.spyOn(realtime, 'call').mockResolvedValue({ encrypted: false })
  // The room is open, so the message would go out as it is; only the check after the encryption
  // step stops it.
  vi.spyOn(accounts, 'duringLogin').mockImplementationOnce((work) => work(AbortSignal.abort()))
  await expect(send()).rejects.toThrow('login-ended')
})
