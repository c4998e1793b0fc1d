/*
 * Checks the badge of a room's row in the sidebar and whether the row is marked as unread. The row
 * is drawn by its template name, which importing its module makes available.
 */
import { expect, test } from 'vitest'
import { draw } from '../../testing/draw'
import { registerRoomTypes } from '../foundation/chat/builtInRoomTypes'
import { Include } from '../platform/templates'
import './RoomItem'

registerRoomTypes()

// Without a count there is no badge, even for a mention, though the row can still be unread.
// `hideUnreadStatus` silences a mere alert, but not a count of 1.
test.each<[object, string | undefined, boolean]>([
  [{ t: 'd', unread: 3, userMentions: 1, alert: true }, '3 badge badge--unread badge--dm badge--user-mentions', true],
  [{ t: 'c', unread: 12, groupMentions: 1 }, '12 badge badge--unread badge--group-mentions', true],
  [{ t: 'c', unread: 0, groupMentions: 1, alert: true }, undefined, true],
  [{ t: 'c', unread: 0, alert: true, hideUnreadStatus: true }, undefined, false],
  [{ t: 'c', unread: 1, alert: true, hideUnreadStatus: true }, '1 badge badge--unread', true],
])('%j has the badge %s', (room, expected, isUnread) => {
  const data = { _id: 'row', rid: 'room', name: 'lunch', u: { _id: 'ann' }, ...room }
  draw(() => <Include name="chatRoomItem" data={data} />)
  const badge = document.querySelector('.badge')
  // Text and classes are joined in order, so a case also fixes the order of the classes.
  expect(badge ? [badge.textContent, ...badge.classList].join(' ') : undefined).toBe(expected)
  expect(document.querySelector('.sidebar-item--unread') !== null).toBe(isUnread)
})
