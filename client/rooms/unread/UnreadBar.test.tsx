import { createRoot } from 'solid-js'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { ChatMessage, ChatSubscription } from '../../foundation/data/collections'
import { flush, ReactiveVar } from '../../platform/reactivity'
import { type OpenedRoom, RoomManager } from '../RoomManager'
import { readMessage } from './readMessage'
import { keepReadState } from './readState'
import { UnreadBar } from './UnreadBar'

afterEach(() => vi.restoreAllMocks())

test.each([
  [0, 'since 12:00 AM'],
  [1, 'since yesterday, 12:00 AM'],
])('messages unread for %i days are new %s', (days, text) => {
  const since = new Date()
  since.setHours(-24 * days, 0, 0, 0)
  vi.spyOn(RoomManager, 'getOpenedRoomByRid').mockReturnValue({ unreadSince: new ReactiveVar(since) } as OpenedRoom)
  expect(draw(() => <UnreadBar rid="general" count={3} />).textContent).toContain(`3 new messages ${text}`)
})

test.each([
  ['no mark while the user is at the end', true, undefined],
  ['the unread mark while the user has scrolled up', false, 'new'],
])('a message that arrives in the room on screen gets %s', (_, isAtEnd, marked) => {
  const opened = { unreadSince: new ReactiveVar(undefined), unreadFirstId: new ReactiveVar(undefined) }
  vi.spyOn(RoomManager, 'getOpenedRoomByRid').mockReturnValue(opened as unknown as OpenedRoom)
  vi.spyOn(RoomManager, 'shownRoom').mockReturnValue('general')
  vi.spyOn(readMessage, 'isEnable').mockReturnValue(true)
  const ls = new Date()
  ChatSubscription.replaceAll([{ _id: 's', rid: 'general', t: 'c', name: 'general', u: { _id: 'ann' }, ls }])
  createRoot((end) => {
    onTestFinished(end)
    keepReadState('general', () => 0, { isAtEnd: () => isAtEnd, top: () => undefined, bottom: () => undefined })
  })
  ChatMessage.replaceAll([{ _id: 'new', rid: 'general', msg: 'Hello', ts: ls, u: { _id: 'ben' } }])
  ChatSubscription.update('s', { $set: { alert: true } })
  flush()
  expect(opened.unreadFirstId.get()).toBe(marked)
})
