/*
 * Runs the administrator's methods against a started server over a client connection. One test
 * follows an account from creation through login and avatar to deletion; the other goes through a
 * table of calls that must fail, each with its expected error code.
 */
import { expect, onTestFinished, test } from 'vitest'
import { digest } from '../core/credentials'
import { connect } from '../plainClient'
import { startServer } from '../server'

const zoe = { username: 'zoe', email: 'zoe@parlonet.example', password: 'a long one', roles: ['user'] }

/**
 * Each call starts a server of its own, stopped when the test ends, so ann and admin in the second
 * test don't share data.
 */
const start = async (username: string) => {
  const { url, server, stop } = await startServer()
  onTestFinished(stop)
  const client = await connect(url)
  await client.signIn(username)
  return { url, server, call: client.call }
}

test('a user whom the administrator creates can log in, gets a picture, and leaves nothing when deleted', async () => {
  const { url, server, call } = await start('admin')
  await call('insertOrUpdateUser', { ...zoe, joinDefaultChannels: true })
  // Login takes the digest of the password, the same form that insertOrUpdateUser hands to
  // credentials.
  const password = { digest: digest(zoe.password), algorithm: 'sha-256' }
  const { id } = await (await connect(url)).call('login', { user: { username: 'zoe' }, password })
  await call('setAvatarFromService', 'data:image/gif;base64,R0lG', 'image/gif', 'upload', id)
  expect(server.files.get('/avatar/zoe')?.type).toBe('image/gif')
  // Shows that there were subscriptions to begin with; without this, the empty list after the
  // deletion would prove nothing.
  expect(server.data.subscriptions.find({ 'u._id': id })).not.toEqual([])
  await call('deleteUser', id)
  expect([server.data.users.findOne(id), server.data.subscriptions.find({ 'u._id': id })]).toEqual([undefined, []])
})

test('the server refuses what the caller may not do to others', async () => {
  const [ann, admin] = [await start('ann'), await start('admin')]
  // 'Ben' has to collide with the existing ben: a different case doesn't make a username free.
  const refusals: [typeof ann, string, unknown[], string][] = [
    [ann, 'insertOrUpdateUser', [zoe], 'error-not-allowed'],
    [ann, 'setAdminStatus', ['id-ann', true], 'error-not-allowed'],
    [ann, 'resetAvatar', ['id-ben'], 'error-not-allowed'],
    [ann, 'addRoomOwner', ['id-general', 'id-ann'], 'error-not-allowed'],
    [ann, 'muteUserInRoom', [{ rid: 'id-general', username: 'ben' }], 'error-not-allowed'],
    [ann, 'addUsersToRoom', [{ rid: 'id-random', users: ['ann'] }], 'error-not-allowed'],
    [ann, 'removeRoomOwner', ['id-design', 'id-ann'], 'error-remove-last-owner'],
    [admin, 'insertOrUpdateUser', [{ ...zoe, username: 'Ben' }], 'error-field-unavailable'],
    [admin, 'deleteUser', ['id-admin'], 'error-action-not-allowed'],
  ]
  for (const [{ call }, method, args, error] of refusals) {
    // The method's name is the message of the assertion, so a failure tells which row it was.
    await expect(call(method, ...args), method).rejects.toMatchObject({ error })
  }
})
