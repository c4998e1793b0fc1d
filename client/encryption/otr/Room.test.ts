/*
 * Tests the handshake of a Room as ann's tab sees it, with ben played by events handed straight to
 * onUserStream and the server's calls replaced by a spy. Before each test a real key exchange
 * brings the room to established, so a test that needs an idle room ends or forgets the session
 * first. Timers are faked and the waits of 10 and 30 seconds pass at once, while the cryptography
 * still takes real time, which is why some results are polled for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatSubscription } from '../../foundation/data/collections'
import { realtime } from '../../platform/realtime'
import { modal } from '../../shell/overlays/modal'
import { exportJWKKey } from '../helper'
import { Room } from './Room'
import { generateKeyPair } from './sessionKey'

let room: Room
let publicKey: string

const receive = (type: string, more = {}) =>
  room.onUserStream(type, { roomId: 'annben', userId: 'ben', publicKey, ...more })
const press = (name: string) =>
  [...document.querySelectorAll('button')].find((button) => button.textContent?.trim() === name)!.click()
const isAsked = () => document.body.textContent.includes('ben wants to start OTR')
/**
 * The second argument of a stream call is the event's type. A call that has only a room id yields
 * the empty array, which flatMap drops.
 */
const sent = () => vi.mocked(realtime.apply).mock.calls.flatMap(([, args]) => (args as unknown[])[1] ?? [])
const isToldAsEnded = () => document.body.textContent.includes('ben ended the OTR session')

beforeEach(async () => {
  vi.spyOn(realtime, 'apply').mockResolvedValue(undefined as never)
  // performance must move together with setTimeout: the time left for an answer and the silence
  // after a No are both measured with it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  ChatSubscription.replaceAll([{ _id: 'a', rid: 'annben', t: 'd', name: 'ben', u: { _id: 'ann' } }])
  publicKey = await exportJWKKey((await generateKeyPair()).publicKey)
  room = new Room('ann', 'annben')
  // An acknowledgement counts only while the room holds its own key pair, so the request must be
  // complete before ben answers.
  await room.handshake()
  receive('acknowledge')
  await room.agreed
  expect(room.state()).toBe('established')
})

afterEach(() => {
  // Comes first, while clearTimeout is still the fake one that knows the room's timer.
  room.forget()
  modal.closeAll()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[string, () => unknown]>([
  ['a request without an answer', () => receive('handshake')],
  ['a second request before the answer', () => [receive('handshake'), receive('handshake')]],
  ['a request that the user refuses', () => [receive('handshake'), press('No')]],
  ['a key that fails', () => [receive('handshake', { publicKey: '{}' }), press('Yes')]],
  ['a refresh with a key that fails', () => receive('handshake', { publicKey: '{}', refresh: true })],
  ['an own refresh without an answer', () => room.handshake(true)],
])('the user is told of a session that ends with %s', async (_, request) => {
  await request()
  await vi.advanceTimersByTimeAsync(10_000)
  await expect.poll(isToldAsEnded).toBe(true)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([isToldAsEnded(), room.state()]).toEqual([true, undefined])
})

// In the second row ben's request finds the room establishing, so it opens a question without a
// reset. His acknowledgement then establishes the session and takes the question back.
test.each<[string, string | undefined, () => unknown]>([
  ['a new one takes its place', 'established', () => [receive('handshake'), press('Yes')]],
  [
    'both ask for a new one at once',
    'established',
    () => room.handshake(true).then(() => [receive('handshake'), receive('acknowledge')]),
  ],
  ['the user ends it', undefined, () => room.end()],
  ['the login ends during a request', undefined, () => [receive('handshake'), room.forget()]],
])('a session is not told as ended when %s', async (_, state, request) => {
  await request()
  await expect.poll(() => room.state()).toBe(state)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([isToldAsEnded(), room.state()]).toEqual([false, state])
})

test('who has said No is not asked again for half a minute', async () => {
  room.end()
  receive('handshake')
  press('No')
  await vi.advanceTimersByTimeAsync(29_000)
  receive('handshake')
  expect(isAsked()).toBe(false)
  // 29 + 1 seconds is exactly the end of the silence, and only an earlier time is refused.
  await vi.advanceTimersByTimeAsync(1000)
  receive('handshake')
  expect(isAsked()).toBe(true)
  // Ben has given up, or closed his page.
  receive('end')
  expect([isAsked(), isToldAsEnded()]).toEqual([false, false])
  // A question that ben takes back is no refusal by ann, so it starts no silence and he may ask
  // again at once.
  receive('handshake')
  expect(isAsked()).toBe(true)
})

test('who is blocked can ask nothing', () => {
  room.end()
  ChatSubscription.update('a', { $set: { blocker: true } })
  receive('handshake')
  expect(isAsked()).toBe(false)
  ChatSubscription.update('a', { $set: { blocker: false } })
  receive('handshake')
  expect(isAsked()).toBe(true)
})

test("the user's other tabs take no part in the session", () => {
  room.forget()
  vi.mocked(realtime.apply).mockClear()
  // Without a state or a key pair, this room has nothing that a refresh, an answer or an end could
  // apply to.
  for (const type of ['handshake', 'acknowledge', 'deny', 'end']) receive(type, { refresh: true })
  expect([isAsked(), isToldAsEnded(), room.state(), sent()]).toEqual([false, false, undefined, []])
})

test.each<[string, () => unknown]>([
  ['a request without an answer', () => room.handshake()],
  [
    'a Yes that does not arrive',
    () => {
      // Never settles, so the session is not established before the 10 seconds run out.
      vi.mocked(realtime.apply).mockImplementation(() => new Promise(() => {}))
      receive('handshake')
      press('Yes')
    },
  ],
])('after %s neither side believes in a session', async (_, begin) => {
  room.end()
  vi.mocked(realtime.apply).mockClear()
  await begin()
  await vi.advanceTimersByTimeAsync(10_000)
  expect([room.state(), sent().at(-1)]).toEqual([undefined, 'end'])
})
