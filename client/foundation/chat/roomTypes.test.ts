/*
 * Checks the room types against small in-memory collections: names, pictures, sidebar sections,
 * changeable settings, write access, routes and lookup by URL. The built-in types are registered
 * once and stay in a shared map, while users, rooms, subscriptions and permissions are set anew
 * before each test. The tests then call `roomTypes` with an identifier or a room id, and the
 * result comes from the type's own functions or from the defaults. The last test adds a type that
 * stays registered, so its place at the end matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { grant, setSettings, signInAs } from '../../../testing/given'
import { autorun } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { AuthzCachedCollection, ChatRoom, ChatSubscription, Roles, Users } from '../data/collections'
import type { RoomRecord, SubscriptionRecord } from '../data/records'
import { callbacks } from '../hooks'
import { registerRoomTypes } from './builtInRoomTypes'
import { RoomSettingsEnum, roomTypes } from './roomTypes'

// Once is enough: a type is never taken out of the map, and a second one with the same identifier
// would be ignored.
registerRoomTypes()

/**
 * Replaces both users, so the preferences of an earlier call are dropped rather than merged. Ben
 * is there as the other side of the direct conversation, for his status and status text.
 */
const prefer = (preferences: Record<string, unknown>) =>
  Users.replaceAll([
    { _id: 'ann', roles: ['user'], settings: { preferences } },
    { _id: 'ben', username: 'ben', status: 'busy', statusText: 'In a call' },
  ])

beforeEach(() => {
  signInAs('ann')
  AuthzCachedCollection.ready.set(true)
  Roles.replaceAll([{ _id: 'user', name: 'user', scope: 'Users' }])
  grant()
  prefer({})
  // The discussions differ in their parent: "talk" is public and "secret" private, both under
  // "general", while the parent of "lost" is no room in the collection. "annben" has no name of
  // its own; its names come from the subscription below.
  ChatRoom.replaceAll([
    { _id: 'general', t: 'c', name: 'general', fname: 'General talk' },
    { _id: 'talk', t: 'c', name: 'x7', fname: 'About lunch', prid: 'general' },
    { _id: 'secret', t: 'p', name: 'x8', fname: 'About Ann', prid: 'general' },
    { _id: 'lost', t: 'p', name: 'x9', fname: 'About Ben', prid: 'gone' },
    { _id: 'annben', t: 'd' },
    { _id: 'news', t: 'c', name: 'news', ro: true, muted: ['eve'], unmuted: ['ben'], broadcast: true },
    { _id: 'alien', t: '?', name: 'alien' },
  ] as RoomRecord[])
  // Only these two rooms count as joined, which decides who can send messages. "general" and both
  // private discussions have no subscription.
  ChatSubscription.replaceAll([
    { _id: 's1', rid: 'annben', t: 'd', name: 'ben', fname: 'Ben Stone' },
    { _id: 's2', rid: 'news', t: 'c', name: 'news' },
  ] as SubscriptionRecord[])
})

// Rows with `{}` expect plain names, so a setting turned on by an earlier row must not last.
afterEach(() => setSettings({ UI_Use_Real_Name: false, UI_Allow_room_names_with_special_chars: false }))

test('the sidebar has sections for the types, or one for all conversations', () => {
  const shown = () => roomTypes.getTypes().map(({ identifier }) => identifier)
  grant('view-joined-room')
  setSettings({ Favorite_Rooms: true })
  prefer({ sidebarShowUnread: true, sidebarShowFavorites: true })
  expect(shown()).toEqual(['unread', 'f', 'merged'])
  prefer({ sidebarGroupByType: true, sidebarShowFavorites: true })
  // "unread" is gone because the second `prefer` no longer asks for it, and grouping puts "c" and
  // "d" in place of "merged".
  expect(shown()).toEqual(['f', 'c', 'd'])
  // Takes the place of the earlier grant, so "c" and "d" disappear and "p" is left.
  grant('view-p-room')
  setSettings({ Favorite_Rooms: false })
  expect(shown()).toEqual(['p'])
})

// A discussion shows its `fname` whatever the settings, since its `prid` is set. "news" has no
// `fname`, so it falls back to `name` even where special characters are allowed.
test.each([
  ['a channel', 'general', {}, 'general'],
  ['a channel', 'general', { UI_Allow_room_names_with_special_chars: true }, 'General talk'],
  ['a channel without a full name', 'news', { UI_Allow_room_names_with_special_chars: true }, 'news'],
  ['a discussion', 'talk', {}, 'About lunch'],
  ['a conversation', 'annben', {}, 'ben'],
  ['a conversation', 'annben', { UI_Use_Real_Name: true }, 'Ben Stone'],
])('the name of %s (%s, %o)', (_kind, rid, values, name) => {
  setSettings(values)
  const room = ChatRoom.findOne(rid)!
  expect(roomTypes.getRoomName(room.t, room)).toBe(name)
})

// A public discussion has a picture of its own, a private one borrows its parent's. "lost" still
// points to "gone", so the parent needn't be known. The direct conversation uses the username even
// though real names are on.
test.each([
  ['talk', 'room/talk'],
  ['secret', 'room/general'],
  ['lost', 'room/gone'],
  ['annben', 'ben'],
])('the picture of %s is that of %s', (rid, owner) => {
  setSettings({ UI_Use_Real_Name: true })
  const room = ChatRoom.findOne(rid)!
  expect(roomTypes.getConfig(room.t)!.getAvatarPath(room)).toBe(`/avatar/${owner}`)
})

test('a direct conversation shows the other user’s name and status', () => {
  setSettings({ UI_Use_Real_Name: true })
  // With real names on, "Ben Stone" is the main name, which leaves the username for the place
  // beside it.
  expect(roomTypes.getSecondaryRoomName('d', { _id: 'annben' })).toBe('ben')
  expect(roomTypes.getUserStatus('d', 'annben')).toBe('busy')
  expect(roomTypes.getUserStatusText('d', 'annben')).toBe('In a call')
  expect(roomTypes.getUserStatus('d', 'unknown')).toBeUndefined()
})

test.each([
  ['c', { ro: true }, 'broadcast encrypted'],
  ['c', { ro: true, broadcast: true }, 'readOnly reactWhenReadOnly encrypted'],
  ['p', {}, 'reactWhenReadOnly joinCode broadcast'],
  ['p', { prid: 'general' }, 'roomAvatar reactWhenReadOnly joinCode broadcast'],
  ['d', {}, 'roomName roomDescription readOnly reactWhenReadOnly archiveOrUnarchive joinCode systemMessages'],
])('settings that cannot be changed: %s %o', (type, room, expected) => {
  setSettings({ E2E_Enable: true })
  const { allowRoomSettingChange } = roomTypes.getConfig(type)!
  // Collects the refused settings in the order of `RoomSettingsEnum`, so the expected strings must
  // list them in that order too.
  const refused = Object.values(RoomSettingsEnum).filter((it) => !allowRoomSettingChange(room as RoomRecord, it))
  expect(refused.join(' ')).toBe(expected)
})

test('who may write in a read-only room', () => {
  const readOnly = (username: string, rid = 'news') => roomTypes.readOnly(rid, { _id: username, username })
  // Ann is neither muted nor unmuted, so `ro` stops her. Ben is in `unmuted`, Eve in `muted`, and
  // without a user the username is empty and matches neither list.
  expect([readOnly('ann'), readOnly('ben'), readOnly('eve'), roomTypes.readOnly('news')]).toEqual([
    true,
    false,
    true,
    true,
  ])
  grant('post-readonly')
  // The permission frees Ann but not Eve, because `muted` is checked first. "general" isn't
  // read-only, and an unknown room gives false since it has no type to ask.
  expect([readOnly('ann'), readOnly('eve'), readOnly('ann', 'general'), readOnly('ann', 'unknown')]).toEqual([
    false,
    true,
    false,
    false,
  ])
})

test('members write, everybody in a public discussion, and channels can be joined', () => {
  const rooms = ['news', 'general', 'talk', 'secret', 'unknown']
  // "talk" passes without a subscription because it is a public discussion; "secret" is private
  // and "general" no discussion.
  expect(rooms.filter(roomTypes.verifyCanSendMessage)).toEqual(['news', 'talk'])
  expect(rooms.filter(roomTypes.verifyShowJoinLink)).toEqual(['news', 'general', 'talk'])
})

test('a page opens its room by type and name, and reports when it is left', () => {
  const heard: unknown[] = []
  callbacks.add('openRoom', (type: string, name: string) => void heard.push([type, name]))
  callbacks.add('roomExit', () => void heard.push('exit'))
  // The space is encoded in the path, yet the hook below receives the decoded "ben stone".
  expect(roomTypes.getRouteLink('d', { name: 'ben stone' })).toBe('/direct/ben%20stone')
  roomTypes.openRouteLink('d', { name: 'ben stone' }, { reply: 'm1' })
  expect(location.search).toBe('?reply=m1')
  roomTypes.openRouteLink('c', { name: 'news' })
  router.go('/home')
  // Going from one room straight to another runs the exit of the first before the second opens.
  expect(heard).toEqual([['d', 'ben stone'], 'exit', ['c', 'news'], 'exit'])
  // "f" is a section of the sidebar without a route, so there is nothing to link to.
  expect(roomTypes.getRouteLink('f', { name: 'news' })).toBeUndefined()
})

test('rooms are found by the name in their URL', () => {
  expect(roomTypes.findRoom('c', 'news')?._id).toBe('news')
  // The type in the URL must match as well: "news" exists, but its `t` is "c".
  expect(roomTypes.findRoom('p', 'news')).toBeUndefined()
  expect(roomTypes.findRoom('d', 'ben')).toBeUndefined()
  // Direct rooms are found through the other user's name, and only with this permission.
  grant('view-d-room')
  expect(roomTypes.findRoom('d', 'ben')?._id).toBe('annben')
  expect(roomTypes.findRoom('d', 'eve')).toBeUndefined()
})

test('the first type with an identifier stays', () => {
  // Has no effect, as "c" is taken: the icon remains "hashtag" instead of "lock".
  roomTypes.add({ identifier: 'c', order: 1, icon: 'lock' })
  expect(roomTypes.getIcon({ t: 'c' })).toBe('hashtag')
  expect(roomTypes.getIcon({ t: 'c', prid: 'general' })).toBe('discussion')
})

test('a room that is drawn before its type is added gets its icon and its link then', async () => {
  let row: unknown[] = []
  // The first run finds no type "late", and that miss makes it depend on later additions.
  const drawing = autorun(() => {
    row = [roomTypes.getIcon({ t: 'late' }), roomTypes.getRouteLink('late', { name: 'show' })]
  })
  // Its default `condition` returns true, so from here on `getTypes` would list "late" as well. A
  // test of the sidebar's sections can't follow this one unchanged.
  roomTypes.add({ identifier: 'late', order: 99, icon: 'lock', route: { name: 'kitchen', path: '/late/:name' } })
  // Polls, since the new run of the computation needn't happen within `add`.
  await expect.poll(() => row).toEqual(['lock', '/late/show'])
  drawing.stop()
})
