/*
 * Checks that `refreshEncryption` writes the server's answer only if the stored room record isn't
 * newer.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { setSettings } from '../../testing/given'
import { ChatRoom } from '../foundation/data/collections'
import type { RoomRecord } from '../foundation/data/records'
import { realtime } from '../platform/realtime'
import { isEncrypted, refreshEncryption } from './confidential'

test('an answer that an event has overtaken leaves a room encrypted, a newer one decides', async () => {
  setSettings({ E2E_Enable: true })
  const room = (second: number, encrypted: boolean): RoomRecord => ({
    _id: 'vault',
    t: 'p',
    encrypted,
    _updatedAt: new Date(second * 1000),
  })
  // Replaced by the promise's `resolve` once the request is made, so the test decides when the
  // server answers.
  let answer = (_room: RoomRecord) => {}
  const ask = vi
    .spyOn(realtime, 'apply')
    .mockImplementation(() => new Promise((resolve) => (answer = resolve as never)))
  onTestFinished(() => ask.mockRestore())
  // The event is stamped 3. An answer stamped 2 is older and gets ignored, so the room stays
  // encrypted. One stamped 4 is applied and ends the encryption.
  for (const [second, expected] of [
    [2, true],
    [4, false],
  ] as const) {
    ChatRoom.replaceAll([room(1, false)])
    const asked = refreshEncryption('vault')
    ChatRoom.update('vault', room(3, true))
    answer(room(second, false))
    await asked
    expect(isEncrypted('vault')).toBe(expected)
  }
})
