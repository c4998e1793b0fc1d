/*
 * Checks what sets the organisation layer's rooms apart from ordinary private groups: which
 * settings are fixed, whose picture a discussion shows, who counts as a help desk agent and which
 * badge a sidebar row gets. The room types are registered once for the whole run, and the tests
 * then fill the shared settings and collections that they need.
 */
import { expect, test } from 'vitest'
import { setSettings } from '../../testing/given'
import { RoomSettingsEnum, roomTypes } from '../foundation/chat/roomTypes'
import { ChatRoom, Users } from '../foundation/data/collections'
import type { SidebarItemData } from '../sidebar/RoomItem'
import { isUserHelpdeskAgentInRoom } from './organizations'
import { registerOrganizationRooms } from './roomTypes'
import { badgeOf } from './sidebar/rows'

registerOrganizationRooms()

// `systemMessages` is judged by the rule for `encrypted`, so the two are fixed together without
// encryption and free together with it. `roomAvatar` is in neither list, as it may be changed in
// any of these rooms.
test.each([
  [false, {}, ['reactWhenReadOnly', 'joinCode', 'broadcast', 'systemMessages', 'encrypted']],
  [true, { broadcast: true, ro: true, prid: 'parent' }, ['readOnly', 'reactWhenReadOnly', 'joinCode']],
])('with encryption %s, a kitchen %j has the fixed settings %j', (E2E_Enable, fields, fixed) => {
  setSettings({ E2E_Enable })
  const { allowRoomSettingChange } = roomTypes.getConfig('w')!
  const room = { _id: 'room', t: 'w', ...fields }
  expect(Object.values(RoomSettingsEnum).filter((name) => !allowRoomSettingChange(room, name))).toEqual(fixed)
})

test("a discussion in a service room has the service's picture", () => {
  ChatRoom.replaceAll([{ _id: 'tax', t: 's', name: 'tax' }])
  // A room with a `prid` takes the private group's way to a picture, which has to end at the
  // parent service. The `@` before its name is encoded as `%40`.
  expect(roomTypes.getConfig('s')!.getAvatarPath({ rid: 'talk', prid: 'tax' })).toMatch(/\/avatar\/%40tax$/)
})

test('the agents of a help desk are the members of its partner', () => {
  const roles = [{ type: 'EMPLOYEE', organization: { id: 5, name: 'Five' } }]
  Users.replaceAll([{ _id: 'ann', cvpData: { id: 1, roles } }])
  // Only the first room meets both conditions. The second has another partner, the third has none,
  // and the last has the right partner but isn't a help desk.
  ChatRoom.replaceAll([
    { _id: 'ours', t: 'h', cvpPartner: { id: 5 } },
    { _id: 'theirs', t: 'h', cvpPartner: { id: 9 } },
    { _id: 'orphan', t: 'h' },
    { _id: 'duo', t: 'x', cvpPartner: { id: 5 } },
  ])
  const rooms = ['ours', 'theirs', 'orphan', 'duo']
  expect(rooms.filter((roomId) => isUserHelpdeskAgentInRoom({ userId: 'ann', roomId }))).toEqual(['ours'])
})

// The kind of room goes before the client: a duo with a client still reads "Duo". The abbreviation
// goes before the full name, and `fname` before `name`.
test.each<[SidebarItemData, string | undefined]>([
  [{ t: 's', cvpService: { _id: 'tax', name: 'Tax' } }, 'Service (Tax)'],
  [{ t: 's' }, 'Service'],
  [{ t: 'x', cvpType: 'client', name: 'bakery' }, 'Duo'],
  [{ t: 'd', cvpType: 'client', cvpClient: { name: 'Fontaine Bakery', abbreviation: 'FB' } }, 'FB'],
  [{ t: 'p', cvpType: 'client', name: 'bakery', fname: 'The bakery' }, 'The bakery'],
  [{ t: 'd', cvpType: 'employee', name: 'ben' }, undefined],
])('the row %j has the badge %s', (room, badge) => expect(badgeOf(room)).toBe(badge))
