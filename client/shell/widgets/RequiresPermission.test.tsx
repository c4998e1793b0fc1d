/*
 * Checks that content bound to a permission is drawn for a user whose role grants it, and that the
 * given alternative takes its place otherwise.
 */
import { expect, test } from 'vitest'
import { draw } from '../../../testing/draw'
import { signInAs } from '../../../testing/given'
import { AuthzCachedCollection, ChatPermissions, Roles, Users } from '../../foundation/data/collections'
import type { Permission } from '../../foundation/users/permissions'
import { RequiresPermission } from './RequiresPermission'

test.each<[Permission, string]>([
  ['create-c', 'Create'],
  ['create-p', 'Not allowed'],
])('what requires the permission "%s" shows as "%s"', (permission, text) => {
  signInAs('ann')
  AuthzCachedCollection.ready.set(true)
  // The grant takes two steps: ann has the role `user`, and the record `create-c` lists that role.
  // Nothing lists `create-p`, so that case gets the alternative.
  Users.replaceAll([{ _id: 'ann', roles: ['user'] }])
  Roles.replaceAll([{ _id: 'user', name: 'user', scope: 'Users' }])
  ChatPermissions.replaceAll([{ _id: 'create-c', roles: ['user'] }])
  const page = draw(() => (
    <RequiresPermission permission={permission} otherwise="Not allowed">
      Create
    </RequiresPermission>
  ))
  expect(page.textContent).toBe(text)
})
