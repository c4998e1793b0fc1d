/*
 * Checks how permissions are resolved from the roles a user holds, and how editing and deleting
 * messages combine permissions with settings and a time limit. Before each test the collections
 * are filled anew: a permission lists roles, a role's scope says where to look for it, and the
 * user's record or room subscription says whether it is held. The message tests then replace the
 * permissions with their own.
 */
import { beforeEach, expect, test } from 'vitest'
import { setSettings, signInAs } from '../../../testing/given'
import { AuthzCachedCollection, ChatPermissions, ChatSubscription, Roles, Users } from '../data/collections'
import type { SubscriptionRecord } from '../data/records'
import { canDeleteMessage } from './canDeleteMessage'
import {
  canEditMessage,
  hasAllPermission,
  hasAtLeastOnePermission,
  hasRole,
  type Permission,
  userHasAllPermission,
} from './permissions'

beforeEach(() => {
  signInAs('ann')
  AuthzCachedCollection.ready.set(true)
  // Ann holds "unknown", which `Roles` below does not describe. So `view-logs` lists a role that
  // she has, yet is not granted, because the role's scope can't be found.
  Users.replaceAll([{ _id: 'ann', roles: ['user', 'unknown'] }])
  ChatSubscription.replaceAll([
    { _id: 's', rid: 'general', t: 'c', name: 'general', roles: ['owner'] },
  ] as SubscriptionRecord[])
  Roles.replaceAll([
    { _id: 'user', name: 'user', scope: 'Users' },
    { _id: 'owner', name: 'owner', scope: 'Subscriptions' },
  ])
  ChatPermissions.replaceAll([
    { _id: 'create-c', roles: ['admin', 'user'] },
    { _id: 'edit-room', roles: ['owner'] },
    { _id: 'view-logs', roles: ['unknown'] },
  ])
})

test.each<[string, Permission[], string | undefined, boolean]>([
  ['a global role counts everywhere', ['create-c'], undefined, true],
  ['a room role counts in that room', ['edit-room'], 'general', true],
  ['and in no other', ['edit-room'], 'random', false],
  ['and not without a room', ['edit-room'], undefined, false],
  ['every one is needed', ['create-c', 'edit-room'], undefined, false],
  ['nothing asked, nothing missing', [], undefined, true],
  ['a role that has not arrived grants nothing', ['view-logs'], undefined, false],
  ['an unknown permission is held by nobody', ['create-p'], undefined, false],
])('%s', (_name, permissions, scope, held) => {
  // Traced for `edit-room` in "general": the permission lists "owner", whose scope is
  // "Subscriptions", so the roles come from the subscription with that `rid`. For "random" there
  // is no subscription, and without a scope none is looked up.
  expect(hasAllPermission(permissions, scope)).toBe(held)
})

test('one of several is enough where that is asked', () => {
  expect(hasAtLeastOnePermission(['create-p', 'create-c'])).toBe(true)
  expect(hasAtLeastOnePermission([])).toBe(false)
  // Ben has no record in `Users`, so he holds no roles, although the permission would be granted
  // to Ann.
  expect(userHasAllPermission('create-c', undefined, 'ben')).toBe(false)
})

test('nothing is permitted before the permissions have loaded, or without a login', () => {
  AuthzCachedCollection.ready.set(false)
  // An empty list would pass by itself, since `every` is true for it. The refusal can therefore
  // only come from the check for loaded permissions, and further down from the one for a login.
  expect(hasAllPermission([])).toBe(false)
  AuthzCachedCollection.ready.set(true)
  signInAs(null)
  expect(hasAllPermission([])).toBe(false)
})

test('a role is held by the record or by the room, also one that the server has not described', () => {
  // Unlike a permission check, `hasRole` treats a role without a description as a global one and
  // looks for it in the user's record.
  expect(hasRole('ann', 'unknown')).toBe(true)
  // One match is enough: "admin" is not held, but "owner" is found in the subscription to
  // "general". Without the room, as in the next line, it is not.
  expect(hasRole('ann', ['admin', 'owner'], 'general')).toBe(true)
  expect(hasRole('ann', 'owner')).toBe(false)
})

test.each([
  ['own, in time', 'ann', 4.9, true],
  ['own, too late', 'ann', 5, false],
  ["another user's", 'ben', 1, false],
  ["another user's, where the user may delete", 'ben', 1, true, 'delete-message'],
  ['whenever the user may force it', 'ben', 60, true, 'force-delete-message'],
])('deleting a message: %s', (_name, uid, minutes, may, permission = '') => {
  setSettings({ Message_AllowDeleting: true, Message_AllowDeleting_BlockDeleteInMinutes: 5 })
  ChatPermissions.replaceAll(['delete-own-message', permission].map((_id) => ({ _id, roles: ['user'] })))
  const ts = new Date(Date.now() - minutes * 60_000)
  // The limit itself is already too late: 4.9 minutes are 294,000 ms, below the 300,000 ms
  // allowed, while 5 minutes are not. Only the row with `force-delete-message` gets past it, at 60
  // minutes.
  expect(canDeleteMessage({ rid: 'general', ts, uid })).toBe(may)
  setSettings({ Message_AllowDeleting: false })
  // With deleting switched off, owning the message or holding `delete-message` no longer helps.
  expect(canDeleteMessage({ rid: 'general', ts, uid })).toBe(permission === 'force-delete-message')
  setSettings({ Message_AllowDeleting: true })
  ChatPermissions.replaceAll([])
  // Even one's own recent message can't be deleted once `delete-own-message` is granted to nobody.
  expect(canDeleteMessage({ rid: 'general', ts, uid })).toBe(false)
})

test.each([
  ['own, in time', 'ann', 4.9, true],
  ['own, too late', 'ann', 5, false],
  ["another user's", 'ben', 1, false],
  ["another user's, where the user may edit", 'ben', 1, true, 'edit-message'],
])('editing a message: %s', (_name, uid, minutes, may, permission = '') => {
  setSettings({ Message_AllowEditing: true, Message_AllowEditing_BlockEditInMinutes: 5 })
  ChatPermissions.replaceAll([{ _id: permission, roles: ['user'] }])
  const ts = new Date(Date.now() - minutes * 60_000)
  // Nothing is being sent here, so the extra minute that `canEditMessage` grants for `sending`
  // does not apply, and 5 minutes are too late.
  expect(canEditMessage({ rid: 'general', ts, uid })).toBe(may)
  setSettings({ Message_AllowEditing: false })
  // The setting covers only one's own messages. With `edit-message` the 1-minute-old message stays
  // editable, as it is still within the limit.
  expect(canEditMessage({ rid: 'general', ts, uid })).toBe(permission === 'edit-message')
})
