/*
 * Checks who may read, write, leave and sign in, by acting as real clients against a running
 * server. Each test calls start for a server of its own, signs users in through visit, and
 * sometimes changes the data directly to set up a case that would take many steps. Changes to the
 * records therefore don't carry over from one test to the next.
 */
import { expect, onTestFinished, test } from 'vitest'
import { connect } from './plainClient'
import { startServer } from './server'

const start = async () => {
  const { url, port, server, stop } = await startServer()
  // Registered before anything else can fail, so the server stops even when the test doesn't pass.
  onTestFinished(stop)
  const visit = async (username: string) => {
    const client = await connect(url)
    await client.signIn(username)
    return client
  }
  const rest = async (path: string, init?: RequestInit) =>
    (await fetch(`http://127.0.0.1:${port}/api/v1/${path}`, init)).json()
  return { server, data: server.data, visit, rest }
}

test('a link quotes a message only for those who may read it', async () => {
  const { visit } = await start()
  const quotesOf = async (username: string) => {
    // The username serves as _id, which keeps the two messages apart. The link points into a group
    // that ann can read and eve cannot; eve's message is still accepted, only without an
    // attachment.
    const message = { _id: username, rid: 'id-general', msg: '[ ](/group/design?msg=id-design-1) Look' }
    return (await (await visit(username)).call('sendMessage', message)).attachments?.length
  }
  expect([await quotesOf('ann'), await quotesOf('eve')]).toEqual([1, undefined])
})

test('a blocked user can no longer write to the one who blocked them', async () => {
  const { visit } = await start()
  // The id of a direct room is made of both user ids, one after the other.
  const [ann, ben, rid] = [await visit('ann'), await visit('ben'), 'id-annid-ben']
  await ann.call('blockUser', { rid, blocked: 'id-ben' })
  await expect(ben.call('sendMessage', { _id: 'one', rid, msg: 'Hello' })).rejects.toMatchObject({
    error: 'error-not-allowed',
  })
})

test('leaving a channel takes the permission', async () => {
  const { data, visit } = await start()
  // With no roles left, nobody holds the permission, so being a member of the room is not enough
  // to leave it.
  data.permissions.update('leave-c', { $set: { roles: [] } })
  await expect((await visit('ann')).call('leaveRoom', 'id-lunch')).rejects.toMatchObject({ error: 'error-not-allowed' })
})

test('a deactivated user loses their connection and their access token', async () => {
  const { visit, rest } = await start()
  const [ann, admin] = [await visit('ann'), await visit('admin')]
  const token = await ann.call('personalAccessTokens:generateToken', { tokenName: 'script' })
  const headers = { 'x-user-id': 'id-ann', 'x-auth-token': token }
  // Shows first that the token works; otherwise the refusal after the deactivation would prove
  // nothing.
  expect((await rest('me', { headers })).success).toBe(true)
  await admin.call('setUserActiveStatus', 'id-ann', false)
  expect((await rest('me', { headers })).success).toBe(false)
  // The closing may come before or after the REST answer, and waitFor finds it either way.
  await ann.waitFor(({ msg }) => msg === 'closed')
})

test('saving preferences keeps the right to broadcast', async () => {
  const { data, visit } = await start()
  // The dotted key sets one field inside settings, next to where the preferences are saved. An
  // overwrite of the whole object would lose it.
  data.users.update('id-ann', { $set: { 'settings.livestream': {} } })
  await (await visit('ann')).call('saveUserPreferences', { hideRoles: true })
  expect(data.users.findOne('id-ann')?.settings).toEqual({ livestream: {}, preferences: { hideRoles: true } })
})

test('a removed member no longer receives the messages of a private group', async () => {
  const { visit } = await start()
  const [ann, ben, rid] = [await visit('ann'), await visit('ben'), 'id-design']
  await ben.listen('room-messages', rid)
  await ann.call('sendMessage', { _id: 'before', rid, msg: 'Bye' })
  await ann.call('removeUserFromRoom', { rid, username: 'ben' })
  await ann.call('sendMessage', { _id: 'after', rid, msg: 'He has gone' })
  // Whatever was sent to him arrives before this answer.
  await ben.call('rooms/get')
  // Frames without fields add nothing to the list. That "before" is in it shows that the
  // subscription worked, so the absence of "after" is due to the removal.
  expect(ben.received.flatMap(({ fields }) => fields?.args[0]._id ?? [])).toEqual(['before'])
})

test('the link that confirms an email address is no way around the second factor', async () => {
  const { server, data, visit } = await start()
  data.users.update('id-ann', { $set: { 'services.totp.enabled': true } })
  // Issued for ann but used by eve, who is signed in as herself. The token alone must not get her
  // into an account that asks for a second factor.
  const { token } = server.credentials.issue('id-ann', 'verify')
  await expect((await visit('eve')).call('verifyEmail', token)).rejects.toMatchObject({ error: 'totp-required' })
})
