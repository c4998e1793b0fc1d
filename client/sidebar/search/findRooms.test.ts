/*
 * Checks how a typed text is matched against the user's own rooms, and how the server's answer is
 * merged with the matches. The collections are filled once, before the cases, so the expected
 * order rests on the unread counts and dates given here.
 */
import { expect, test, vi } from 'vitest'
import { signInAs } from '../../../testing/given'
import { ChatSubscription, Users } from '../../foundation/data/collections'
import type { SubscriptionRecord } from '../../foundation/data/records'
import { realtime } from '../../platform/realtime'
import { RoomManager } from '../../rooms/RoomManager'
import { findOthers, findOwn, ownRooms, parseQuery } from './findRooms'

signInAs('ann')
vi.spyOn(RoomManager, 'shownRoom').mockReturnValue('dee')
Users.replaceAll([{ _id: 'ann', username: 'ann' }])

const rooms: [string, Partial<SubscriptionRecord>][] = [
  ['general', { ls: new Date(1) }],
  ['genes', { ls: new Date(2) }],
  ['news', { unread: 2 }],
  ['c++ (old)', { t: 'p', fname: 'C++ (Old)' }],
  ['gena', { t: 'd', fname: 'Gena Green' }],
  ['dee', { t: 'd', fname: 'Dee Diaz' }],
]
ChatSubscription.replaceAll(
  rooms.map(([name, more]) => ({ _id: name, rid: name, t: 'c', name, unread: 0, ls: new Date(0), ...more }) as never),
)

const find = (text: string) => findOwn(parseQuery(text), ownRooms())

// A case lists names in sort order: "gen" gives genes (date 2), general (date 1), then gena (date
// 0). "na gr" matches only the full name "Gena Green", and "c++ (" would be an invalid pattern if
// it were not escaped.
test.each([
  ['gen', ['genes', 'general', 'gena']],
  [' #GEN ', ['genes', 'general']],
  ['@', ['gena']],
  ['na gr', ['gena']],
  ['c++ (', ['c++ (old)']],
  ['dee', []],
  ['', ['news', 'genes', 'general', 'c++ (old)', 'gena']],
])('"%s" finds %j', (text, names) => expect(find(text).map(({ name }) => name)).toEqual(names))

test('the server adds nobody who is listed, nor the room on the screen', async () => {
  const room = (name: string) => ({ _id: name, t: 'c', name })
  // The null entries must be dropped by the checks. Of the rooms, genes is already found and dee
  // is on the screen, which leaves genetics.
  const call = vi.spyOn(realtime, 'call').mockResolvedValue({
    users: [null as never, { _id: 'gene', username: 'gene', name: 'Gene Gray' }],
    rooms: [null as never, room('genes'), room('dee'), room('genetics')],
  })
  const found = await findOthers(parseQuery('gen'), find('gen'))
  expect(found.map(({ t, name, fname }) => [t, name, fname])).toEqual([
    ['d', 'gene', 'Gene Gray'],
    ['c', 'genetics', undefined],
  ])
  expect(call).toHaveBeenCalledWith('spotlight', 'gen', ['ann', 'gena', 'dee'], { users: true, rooms: true })
})
