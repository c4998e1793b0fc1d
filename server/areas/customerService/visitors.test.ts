/*
 * Tests, against a real server on a local port, who may reach a visitor's chat, their files and a
 * chat waiting for a department. Each test calls start for a fresh server with two visitors, one
 * of whom has an open room, then acts through HTTP or a socket client and sometimes looks directly
 * into the server's tables. The accounts, department and other room that the tests name are not
 * created here and have to exist once the server has started.
 */
import { expect, onTestFinished, test } from 'vitest'
import { connect } from '../../plainClient'
import { startServer } from '../../server'
import { tables } from './tables'

/** Two visitors, of whom only "own" has a chat. */
const start = async () => {
  const stand = await startServer()
  // Registered right after the start, so the server stops even if a later step of the setup or the
  // test fails.
  onTestFinished(stand.stop)
  const address = `http://127.0.0.1:${stand.port}`
  // A body makes it a POST, and without one it is a GET. The JSON comes back whatever the status,
  // so refusals can be read from success.
  const ask = async (path: string, body?: object) =>
    (await fetch(`${address}/api/v1/livechat/${path}`, body && { method: 'POST', body: JSON.stringify(body) })).json()
  for (const token of ['own', 'other']) await ask('visitor', { visitor: { token } })
  const { room } = await ask('room?token=own')
  return { ...stand, address, ask, rid: room._id as string }
}

test('a chat is open to its own visitor alone, and a token opens no other room', async () => {
  const { url, ask, rid } = await start()
  const client = await connect(url)
  // The token travels in args, as a visitor has no login. The answer is either a ready frame that
  // lists the id in subs or a refusal with the id itself, so waiting for both keeps a refusal from
  // hanging the test.
  const mayListen = async (token: unknown, room: string, stream: string) => {
    const id = crypto.randomUUID()
    client.send({ msg: 'sub', id, name: `stream-${stream}`, params: [room, { args: [{ token }] }] })
    return (await client.waitFor((frame) => frame.id === id || frame.subs?.includes(id))).msg === 'ready'
  }
  // Tries two endpoints and two streams and gives four results. Expecting no false, or no true,
  // therefore checks all four at once.
  const access = async (token: unknown, room: string) => [
    (await ask(`messages.history/${room}?token=${token}`)).success,
    (await ask('message', { token, rid: room, msg: 'Hello' })).success,
    await mayListen(token, room, 'room-messages'),
    await mayListen(token, room, 'livechat-room'),
  ]
  expect(await access('own', rid)).not.toContain(false)
  expect(await access('other', rid)).not.toContain(true)
  // An object instead of a string would match any visitor if it reached the table search as a
  // condition. It has to be refused before that.
  expect(await access({ $ne: '' }, rid)).not.toContain(true)
  expect(await access('own', 'id-design')).not.toContain(true)
  // The room and token are right but the username is not the visitor's, so the notice must be
  // rejected.
  await expect(client.call('stream-notify-room', `${rid}/typing`, 'sam', true, { token: 'own' })).rejects.toBeDefined()
})

test('a visitor’s file is served with their cookies and no others, and goes with their data', async () => {
  const { address, server, rid } = await start()
  const body = new FormData()
  body.append('file', new File(['secret'], 'a b.txt'))
  await fetch(`${address}/api/v1/livechat/upload/${rid}`, {
    method: 'POST',
    headers: { 'x-visitor-token': 'own' },
    body,
  })
  const link = server.data.messages.findOne({ rid })!.attachments![0].title_link
  // The room and its type stay the same for both visitors, so the token alone makes the difference
  // between 200 and 403.
  const status = async (token: string) =>
    (await fetch(address + link, { headers: { cookie: `pn_rid=${rid}; pn_token=${token}; pn_room_type=l` } })).status
  expect([await status('own'), await status('other')]).toEqual([200, 403])

  await fetch(`${address}/api/v1/livechat/visitor/own`, { method: 'DELETE' })
  // Deleting the visitor has to remove the stored bytes too, not just the messages that link to
  // them.
  expect([...server.files.values()].map(({ name }) => name)).not.toContain('a b.txt')
})

test('a chat that waits for a department is taken only by its agents', async () => {
  const { url, server, ask, rid } = await start()
  await ask('room.transfer', { token: 'own', rid, department: 'id-orders' })
  const take = async (username: string) => {
    const agent = await connect(url)
    await agent.signIn(username)
    return agent.call('livechat:takeInquiry', tables(server).inquiries.findOne({ rid })?._id)
  }
  // The refusal is tried first, while the chat still waits. After sam has taken it, a refusal
  // would prove nothing about departments.
  await expect(take('uma')).rejects.toMatchObject({ error: 'error-not-allowed' })
  await take('sam')
  expect(server.data.rooms.findOne(rid)?.servedBy?.username).toBe('sam')
})
