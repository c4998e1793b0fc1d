import { expect, test } from 'vitest'
import { promises } from '../foundation/hooks'
import { registerEncryption } from './register'

registerEncryption()

test('a message off the record shows nothing of its cipher text once the session has ended', async () => {
  const message = { _id: 'm', rid: 'annben', t: 'otr', msg: 'cipher', ts: new Date(), u: { _id: 'ben' } }
  expect(await promises.run('onClientMessageReceived', message)).toMatchObject({ msg: '', cipherText: 'cipher' })
})
