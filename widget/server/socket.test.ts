/*
 * Runs `Socket` against a scripted transport on fake timers, so that limits of many seconds pass
 * at once and to the millisecond. The fakes are put in place before each test and removed after
 * it, as both replace globals.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ScriptedSocket } from '../../testing/scriptedSocket'
import { Socket } from './socket'

beforeEach(() => {
  vi.useFakeTimers()
  ScriptedSocket.install()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const open = async () => {
  const onClose = vi.fn()
  const socket = new Socket('https://chat.example/help', onClose)
  const wire = ScriptedSocket.latest
  await wire.accept()
  await socket.opened
  return { socket, wire, onClose }
}

test('a silent server is pinged after 20 seconds and given up after 40, with all that waits for it', async () => {
  const { socket, wire, onClose } = await open()
  expect(wire.address).toBe('wss://chat.example/help/websocket')
  const outcome = socket.call('slow').catch(() => 'failed')
  await vi.advanceTimersByTimeAsync(20_000)
  // The handshake was the first frame sent, so it is cut off here and the call gets number 1.
  expect(wire.sent.slice(1)).toEqual([{ msg: 'method', id: 'ddp-1', method: 'slow', params: [] }, { msg: 'ping' }])
  await wire.say({ msg: 'pong' })
  // The pong has started the count again: a ping after 20,000 ms, the end after 40,000, so one
  // millisecond earlier the connection still stands.
  await vi.advanceTimersByTimeAsync(39_999)
  expect(onClose).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(await outcome).toBe('failed')
  // Closing once more must not report the end twice.
  socket.close()
  expect(onClose).toHaveBeenCalledOnce()
})

test('a handshake that is never answered ends after 20 seconds', async () => {
  const outcome = new Socket('http://chat.example', () => {}).opened.catch(() => 'failed')
  await vi.advanceTimersByTimeAsync(20_000)
  expect([await outcome, ScriptedSocket.latest.readyState]).toEqual(['failed', 3])
})

test('ending all subscriptions spares those that are made right afterwards', async () => {
  const { socket, wire } = await open()
  const heard: string[] = []
  socket.subscribe('stream', 'old', 'token', () => heard.push('old'))
  socket.unsubscribeAll()
  socket.subscribe('stream', 'new', 'token', () => heard.push('new'))
  // Answers the old subscription, which has number 1; ending it took number 2, so the new one has
  // 3.
  await wire.say({ msg: 'nosub', id: 'ddp-1' })
  await wire.say('not JSON')
  for (const eventName of ['old', 'new'])
    await wire.say({ msg: 'changed', collection: 'stream', fields: { eventName } })
  expect(heard).toEqual(['new'])
})
