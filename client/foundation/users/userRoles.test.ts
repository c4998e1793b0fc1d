/*
 * Checks that the role holders fetched at login are stored, and that later role events are applied
 * on top of them. Global roles end up in `UserRoles` by user, room roles in `RoomRoles` by room
 * and user.
 */
import { expect, test, vi } from 'vitest'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { RoomRoles, UserRoles } from '../data/collections'
import { StreamerCentral } from '../network/streams'
import { startUserRoles } from './userRoles'

const ben = { _id: 'ben', username: 'ben' }

const change = (type: string, _id: string, scope?: string) =>
  StreamerCentral.dispatch({
    msg: 'changed',
    collection: 'stream-notify-logged',
    fields: { eventName: 'roles-change', args: [{ type, _id, u: ben, scope }] },
  })

test('global and room roles are loaded at login', async () => {
  vi.spyOn(realtime, 'call').mockResolvedValue([{ ...ben, roles: ['admin'] }])
  localStorage.setItem('pn-login', JSON.stringify({ userId: 'ann', token: 't' }))
  startUserRoles()
  accounts.start()
  // The events have to wait for this, since the fetched list replaces the whole collection and
  // would wipe out changes applied before it.
  await vi.waitFor(() => expect(UserRoles.findOne('ben')?.roles).toEqual(['admin']))

  for (const [type, role, scope] of [
    ['added', 'bot'],
    ['added', 'bot'],
    ['removed', 'admin'],
    ['added', 'owner', 'general'],
    ['added', 'leader', 'general'],
    ['removed', 'owner', 'general'],
    ['added', 'owner', 'random'],
  ]) {
    change(type, role, scope)
  }
  // Starting from "admin", adding "bot" twice stores it once, and removing "admin" leaves only
  // "bot". The room roles given to the same user don't show up here.
  expect(UserRoles.findOne('ben')?.roles).toEqual(['bot'])
  expect(RoomRoles.find().map(({ rid, u, roles }) => [rid, u, roles])).toEqual([
    ['general', ben, ['leader']],
    ['random', ben, ['owner']],
  ])
})
