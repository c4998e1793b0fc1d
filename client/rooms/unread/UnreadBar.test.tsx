import { afterEach, expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { ReactiveVar } from '../../platform/reactivity'
import { type OpenedRoom, RoomManager } from '../RoomManager'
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
