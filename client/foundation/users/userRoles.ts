import { realtime } from '../../platform/realtime'
import { listOf, passing, record, title } from '../data/checks'
import { RoomRoles, UserRoles } from '../data/collections'
import { mirror } from '../data/mirror'
import type { UserRef } from '../data/records'
import { Notifications } from '../network/streams'

export interface RoleChange {
  type: string
  /** The role. */
  _id: string
  u: UserRef
  /** The room in which the role is held. Absent for a global role. */
  scope?: string
}

const checkHolder = record<UserRef & { username: string; roles: string[] }>([[listOf(title), 'roles']], ['_id'])

const changed = ({ type, _id: role, u, scope }: RoleChange) => {
  if (type === 'added') {
    if (scope) RoomRoles.upsert({ rid: scope, 'u._id': u._id }, { $set: { u }, $addToSet: { roles: role } })
    else UserRoles.upsert(u._id, { $set: { username: u.username }, $addToSet: { roles: role } })
  } else if (type === 'removed') {
    if (scope) RoomRoles.update({ rid: scope, 'u._id': u._id }, { $pull: { roles: role } })
    else UserRoles.update(u._id, { $pull: { roles: role } })
  }
}

/** Tracks who holds which role, for the badges beside user names. */
export const startUserRoles = () => {
  Notifications.onLogged('roles-change', changed)
  mirror(
    () => realtime.call('getUserRoles'),
    (holders) => UserRoles.replaceAll(passing(checkHolder, holders)),
  )
}
