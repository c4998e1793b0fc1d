/*
 * Checks which values `ParlonetAnnouncement` sends to the server, with the call replaced by a spy
 * that resolves at once.
 */
import { expect, test, vi } from 'vitest'
import { realtime } from '../../platform/realtime'
import { ChatRoom } from '../data/collections'
import type { RoomRecord } from '../data/records'
import { ParlonetAnnouncement } from './announcement'

test('an announcement is read from a room and written back unchanged', () => {
  const call = vi.spyOn(realtime, 'call').mockResolvedValue(undefined)
  const announcement = new ParlonetAnnouncement({ message: 'Now', callback: 'openBroadcast' })
  // An unknown room gives null and leaves the values from the constructor alone.
  expect(announcement.getByRoom('r')).toBe(null)
  expect(announcement.getMessage()).toBe('Now')
  ChatRoom.replaceAll([
    { _id: 'r', t: 'c', announcement: 'Lunch', announcementDetails: { style: 'loud' } } as RoomRecord,
  ])
  announcement.getByRoom('r')?.save()
  // Loading a room resets the fields it lacks to null, so `openBroadcast` is not carried over into
  // this one.
  const sent = { message: 'Lunch', callback: null, style: 'loud' }
  expect(call).toHaveBeenLastCalledWith('saveRoomSettings', 'r', 'roomAnnouncement', sent)
  announcement.clear()
  expect(call).toHaveBeenLastCalledWith('saveRoomSettings', 'r', 'roomAnnouncement', {})
})
