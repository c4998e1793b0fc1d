/*
 * Clicks an announcement in the browser and records which callbacks run.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { ChatRoom } from '../../foundation/data/collections'
import type { RoomRecord } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { Announcement } from './Announcement'

test('an announcement opens a broadcast, and reaches no other hook', async () => {
  const run = vi.spyOn(callbacks, 'run')
  const place = draw(() => <Announcement rid="r" />)
  // The second name belongs to another hook. Its click must run no callback, so the single
  // recorded call comes from the first round.
  for (const callback of ['openBroadcast', 'afterLogoutCleanUp']) {
    const room = { _id: 'r', t: 'c', announcement: 'Lunch', announcementDetails: { callback } }
    ChatRoom.replaceAll([room as RoomRecord])
    // The button has no handler itself: its click bubbles up to the announcement's.
    await page.elementLocator(place).getByRole('button').click()
  }
  expect(run.mock.calls).toEqual([['openBroadcast', 'r']])
})
