/*
 * Tests the stub that puts a message into ChatMessage while its sendMessage call is still on the
 * way. A hook on onClientMessageReceived holds the message back until letThrough is called, so a
 * test decides what happens to the collection or the login in the meantime. Such a test calls
 * send, then letThrough, and awaits settled before it looks at the collection. Two tests call
 * postMessage instead, with realtime.apply mocked. The collection, the user and the hook are
 * shared, so beforeEach sets them anew.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { setSettings, signInAs } from '../../../testing/given'
import { ChatMessage, Users } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { promises } from '../../foundation/hooks'
import { RealtimeError, realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'
import { type OpenedRoom, RoomManager } from '../RoomManager'
import { postMessage } from './delivery'
import { registerSendStub } from './sendStub'

registerSendStub()
signInAs('ann')
const complain = vi.spyOn(toast, 'error').mockImplementation(() => {})

/** Releases a message that is held in a receive hook, as encryption would hold it. */
let letThrough: () => void

beforeEach(() => {
  ChatMessage.replaceAll([])
  Users.replaceAll([{ _id: 'ann', username: 'ann', name: 'Ann Hill' }])
  realtime.setUser('ann')
  // The executor runs at once, so letThrough belongs to this test's promise before the test
  // starts.
  const wait = new Promise<void>((resolve) => {
    letThrough = resolve
  })
  // A test may end without releasing its hook, and that hook would then hold back the messages of
  // the next test for good.
  promises.remove('onClientMessageReceived', 'wait')
  promises.add('onClientMessageReceived', (message) => wait.then(() => message), 0, 'wait')
})

const send = (message: Partial<MessageRecord>) => {
  const answer = realtime.call('sendMessage', { rid: 'general', ...message } as MessageRecord)
  // This marks a rejection as handled for tests that ignore the answer. The promise returned is
  // still the original one, so a test can expect it to reject.
  answer.catch(() => {})
  return answer
}

/**
 * A timer fires only after the promise callbacks that are already due, which gives the stub's
 * chain of awaits time to finish.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

test.each([
  [false, { _id: 'ann', username: 'ann' }, undefined],
  [true, { _id: 'ann', username: 'ann', name: 'Ann Hill' }, true],
])('a message shows while it is on its way (real names and receipts: %s)', async (on, u, unread) => {
  setSettings({ UI_Use_Real_Name: on, Message_Read_Receipt_Enabled: on })
  const before = Date.now()
  send({ _id: 'm', msg: 'Hello' })
  letThrough()
  await settled()
  const [message] = ChatMessage.find().fetch()
  expect(message).toMatchObject({ _id: 'm', rid: 'general', msg: 'Hello', u, temp: true })
  expect(message.unread).toBe(unread)
  expect(message.ts.getTime()).toBeGreaterThanOrEqual(before)
  expect(message.ts.getTime()).toBeLessThanOrEqual(Date.now())

  // The hook is already released here, so only the id that is stored can keep this second message
  // out. The stub complains instead of inserting.
  send({ _id: 'm', msg: 'Hello' })
  await settled()
  expect(ChatMessage.find().count()).toBe(1)
  expect(complain).toHaveBeenCalled()
})

test.each([
  ['only blanks', { _id: 'm', msg: ' \n' }],
  ['a message without an id, which the server would show a second time', { msg: 'Hello' }],
])('nothing shows for %s', async (_case, message) => {
  send(message)
  letThrough()
  await settled()
  expect(ChatMessage.find().count()).toBe(0)
})

test("the server's copy stays when it comes first", async () => {
  send({ _id: 'm', msg: 'Hello' })
  // The stub inserts nothing once the id is stored, so the text with the exclamation mark stays
  // and no temp flag appears.
  ChatMessage.insert({ _id: 'm', rid: 'general', msg: 'Hello!', ts: new Date(), u: { _id: 'ann' } })
  letThrough()
  await settled()
  expect(ChatMessage.findOne('m')).toMatchObject({ msg: 'Hello!' })
  expect(ChatMessage.findOne('m')?.temp).toBeUndefined()
})

test('the answer replaces the temporary copy where the room’s stream has missed the message', async () => {
  const message = { _id: 'm', rid: 'general', msg: 'Hello', ts: new Date(), u: { _id: 'ann' } }
  ChatMessage.insert({ ...message, temp: true })
  vi.spyOn(RoomManager, 'getOpenedRoomByRid').mockReturnValueOnce({} as OpenedRoom)
  vi.spyOn(realtime, 'apply').mockResolvedValueOnce(message)
  letThrough()
  await postMessage(message)
  expect(ChatMessage.findOne('m')?.temp).toBeUndefined()
})

test('what the next user can read does not count as delivered for the last one', async () => {
  const message = { _id: 'm', rid: 'general', msg: 'Hello', ts: new Date(), u: { _id: 'ann' } }
  const apply = vi.spyOn(realtime, 'apply').mockResolvedValue(message)
  onTestFinished(() => apply.mockRestore())
  // The single rejection is used up first, and any further call would be answered with the
  // message. The test thus fails if postMessage takes such an answer as proof of delivery.
  apply.mockRejectedValueOnce(new RealtimeError('login-ended'))
  await expect(postMessage(message)).rejects.toThrow('login-ended')
})

test.each(['before', 'after'])('a refusal %s it shows takes it back', async (moment) => {
  const answer = send({ _id: 'm', msg: 'Hello' })
  // In the "before" case the message is still held at logout, and releasing it afterwards must not
  // show it. In the "after" case it is already in the collection and has to be removed.
  if (moment === 'after') letThrough()
  await settled()
  expect(ChatMessage.find().count()).toBe(moment === 'after' ? 1 : 0)
  // Pending calls are rejected at logout.
  realtime.setUser(null)
  letThrough()
  await expect(answer).rejects.toThrow()
  await settled()
  expect(ChatMessage.find().count()).toBe(0)
})
