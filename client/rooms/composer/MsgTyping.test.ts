/*
 * Checks the throttling and expiry of MsgTyping on a fake clock, with the room notifications
 * replaced by spies. One spy records what is announced, and another captures the listener so that
 * a test can play the part of other users.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setSettings, signInAs } from '../../../testing/given'
import { Users } from '../../foundation/data/collections'
import { Notifications } from '../../foundation/network/streams'
import { MsgTyping } from './MsgTyping'

const seconds = 1000
const notify = vi.spyOn(Notifications, 'notifyRoom').mockImplementation(() => {})
/**
 * Splicing empties the record, so each call returns only what was announced since the previous
 * one.
 */
const announced = () => notify.mock.calls.splice(0).map(([, , name, typing]) => [name, typing])
let hear!: (name: string, typing: boolean) => void
vi.spyOn(Notifications, 'onRoom').mockImplementation((_room, _event, listener) => {
  hear = listener
  return Promise.resolve()
})
vi.spyOn(Notifications, 'unRoom').mockImplementation(() => {})
signInAs('ann')

beforeEach(() => {
  vi.useFakeTimers()
  Users.replaceAll([{ _id: 'ann', username: 'ann', name: 'Ann Hill' }])
})
afterEach(() => {
  vi.useRealTimers()
})

test('typing notifications are throttled, and the stop is announced', () => {
  setSettings({ UI_Use_Real_Name: true })
  // The ten starts fall between 0 and 3.6 seconds, inside the 5 second interval, so only the first
  // is announced. The clock ends at 4 seconds.
  for (let i = 0; i < 10; i++) {
    MsgTyping.start('general')
    vi.advanceTimersByTime(0.4 * seconds)
  }
  expect(announced()).toEqual([['Ann Hill', true]])
  vi.advanceTimersByTime(2 * seconds)
  MsgTyping.start('general')
  expect(announced()).toEqual([['Ann Hill', true]])
  // The second announcement came at 6 seconds and restarted the 15 second timer. The stop is
  // therefore due at 21, and the clock now reads 20.
  vi.advanceTimersByTime(14 * seconds)
  expect(announced()).toEqual([])
  vi.advanceTimersByTime(1 * seconds)
  expect(announced()).toEqual([['Ann Hill', false]])
  expect(MsgTyping.selfTyping).toBe(false)
  MsgTyping.start('general')
  MsgTyping.stop('general')
  MsgTyping.start('general')
  expect(announced().map(([, typing]) => typing)).toEqual([true, false, true])
})

test('a user who stops sending typing updates expires', () => {
  setSettings({ UI_Use_Real_Name: false })
  MsgTyping.addStream('general')
  hear('ann', true)
  hear('ben', true)
  vi.advanceTimersByTime(10 * seconds)
  hear('cy', true)
  // This renews ben's timer, moving his expiry from 15 to 25 seconds, but keeps his place ahead of
  // cy. The user's own name, ann, was ignored.
  hear('ben', true)
  expect(MsgTyping.get('general')).toEqual(['ben', 'cy'])
  hear('cy', false)
  vi.advanceTimersByTime(14 * seconds)
  expect(MsgTyping.get('general')).toEqual(['ben'])
  vi.advanceTimersByTime(1 * seconds)
  expect(MsgTyping.get('general')).toEqual([])
  hear('dee', true)
  MsgTyping.cancel('general')
  expect(MsgTyping.get('general')).toEqual([])
})
