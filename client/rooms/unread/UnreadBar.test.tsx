/*
 * Tests the wording of the unread bar, where the unread mark is put and when a room is reported as
 * read. Spies stand in for the opened room and for the reading, and reactive variables behind them
 * let a test change the conditions. Each change is followed by flush(), so that the reactions have
 * run before the next step or check.
 */
import { createRoot } from 'solid-js'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import { flush, ReactiveVar } from '../../platform/reactivity'
import { RoomHistoryManager } from '../history/RoomHistoryManager'
import { type OpenedRoom, RoomManager } from '../RoomManager'
import { readMessage } from './readMessage'
import { keepReadState } from './readState'
import { UnreadBar } from './UnreadBar'

// The spies sit on objects shared by all the tests, so they must not outlast one.
afterEach(() => vi.restoreAllMocks())

test.each([
  [0, 'since 12:00 AM'],
  [1, 'since yesterday, 12:00 AM'],
])('messages unread for %i days are new %s', (days, text) => {
  const since = new Date()
  // Negative hours count back from today's midnight in local time: 0 is today at 00:00, -24 is
  // yesterday at 00:00.
  since.setHours(-24 * days, 0, 0, 0)
  vi.spyOn(RoomManager, 'getOpenedRoomByRid').mockReturnValue({ unreadSince: new ReactiveVar(since) } as OpenedRoom)
  expect(draw(() => <UnreadBar rid="general" count={3} />).textContent).toContain(`3 new messages ${text}`)
})

test.each([
  ['no mark while the user is at the end', true, undefined],
  ['the unread mark while the user has scrolled up', false, 'new'],
])('a message that arrives in the room on screen gets %s', (_, isAtEnd, marked) => {
  // Just the two fields this test needs, hence the cast below.
  const opened = { unreadSince: new ReactiveVar(undefined), unreadFirstId: new ReactiveVar(undefined) }
  vi.spyOn(RoomManager, 'getOpenedRoomByRid').mockReturnValue(opened as unknown as OpenedRoom)
  vi.spyOn(RoomManager, 'shownRoom').mockReturnValue('general')
  vi.spyOn(readMessage, 'isEnable').mockReturnValue(true)
  const ls = new Date()
  ChatSubscription.replaceAll([{ _id: 's', rid: 'general', t: 'c', name: 'general', u: { _id: 'ann' }, ls }])
  // The root owns the reactive computations, and ending it after the test stops them from reacting
  // to later data.
  createRoot((end) => {
    onTestFinished(end)
    const list = { isAtEnd: () => isAtEnd, top: () => undefined, bottom: () => undefined }
    keepReadState(
      'general',
      () => 0,
      list,
      () => false,
    )
  })
  ChatMessage.replaceAll([{ _id: 'new', rid: 'general', msg: 'Hello', ts: ls, u: { _id: 'ben' } }])
  // The message is already stored, so the reactions in flush() find both it and the alert.
  ChatSubscription.update('s', { $set: { alert: true } })
  flush()
  expect(opened.unreadFirstId.get()).toBe(marked)
})

test('what comes while nobody looks is not read by the time that had begun before', () => {
  // Reading may wait on a timer; fake ones let the test run out any delay at once.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const opened = { unreadSince: new ReactiveVar(undefined), unreadFirstId: new ReactiveVar(undefined) }
  vi.spyOn(RoomManager, 'getOpenedRoomByRid').mockReturnValue(opened as unknown as OpenedRoom)
  vi.spyOn(RoomManager, 'shownRoom').mockReturnValue('general')
  const isLooking = new ReactiveVar(true)
  // Going through the variable makes isEnable reactive, so a switch of isLooking is noticed.
  vi.spyOn(readMessage, 'isEnable').mockImplementation(() => isLooking.get())
  const readNow = vi.spyOn(readMessage, 'readNow').mockResolvedValue()
  const news = { _id: 'new', rid: 'general', msg: 'Hello', ts: new Date(), u: { _id: 'ben' } }
  ChatMessage.replaceAll([news])
  ChatSubscription.replaceAll([{ _id: 's', rid: 'general', t: 'c', name: 'general', u: { _id: 'ann' }, alert: true }])
  const above = new ReactiveVar(0)
  createRoot((end) => {
    onTestFinished(end)
    vi.spyOn(RoomHistoryManager.getRoom('general'), 'isEmpty').mockReturnValue(false)
    const list = { isAtEnd: () => true, top: () => undefined, bottom: () => news }
    keepReadState(
      'general',
      () => above.get(),
      list,
      () => false,
    )
  })
  // The value above rises to 20 while nobody looks. Looking again must not read the room, even
  // after every timer has run, because that value is still 20.
  isLooking.set(false)
  flush()
  above.set(20)
  flush()
  isLooking.set(true)
  flush()
  vi.runAllTimers()
  expect(readNow).not.toHaveBeenCalled()
  // Back at 0 with the user looking, the same wait does lead to reading, which shows that the
  // earlier silence came from the value above.
  above.set(0)
  flush()
  vi.runAllTimers()
  expect(readNow).toHaveBeenCalled()
})
