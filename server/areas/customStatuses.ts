/*
 * Manages the custom statuses that users can pick. They sit in one table per server, which
 * signed-in users may read and holders of manage-user-status may change. The methods only change
 * the table; an observer on it tells the clients about each change.
 */
import type { Status } from '../../client/foundation/data/records'
import { perServer } from '../core/area'
import { check, checkOptional } from '../core/check'
import { ServerError } from '../core/errors'
import { paged } from '../core/paging'
import type { Server } from '../core/server'
import { type Stored, Table } from '../core/table'

export const permissions = {
  'manage-user-status': ['admin'],
}

/** A status that an administrator offers beside the built-in ones. */
interface CustomStatus extends Stored {
  name: string
  statusType?: Status
}

export const customStatuses = perServer(() => new Table<CustomStatus>())

export const register = (server: Server) => {
  server.method('listCustomUserStatus', function () {
    this.requireUser()
    return customStatuses(server).find()
  })

  server.rest('GET', 'custom-user-status.list', (request) => {
    request.requireUser()
    // Unlike the method above, which returns the whole list, this gives one page, sorted by name.
    return paged(request, 'statuses', customStatuses(server).find(), { name: 1 })
  })

  // Returns the id once it is known to name a stored status, so callers can use the result
  // directly.
  const requireStatus = (id: unknown) => {
    check(id, 'string')
    if (!customStatuses(server).findOne(id))
      throw new ServerError('Custom_User_Status_Error_Invalid_User_Status', 'Invalid status')
    return id
  }

  server.method('insertOrUpdateUserStatus', function (status) {
    this.requirePermission('manage-user-status')
    check(status, 'object')
    const { _id, name } = status
    checkOptional(_id, 'string')
    check(name, 'string')
    // An unknown type is not refused: it becomes undefined, and the status is stored without one.
    const statusType = (['online', 'away', 'busy', 'offline'] as const).find((type) => type === status.statusType)
    if (!name) throw new ServerError('error-the-field-is-required', 'The name is required', { field: 'Name' })
    // The record being edited is excluded, so that it can be saved with its name unchanged.
    if (customStatuses(server).findOne({ name, _id: { $ne: _id ?? '' } })) {
      throw new ServerError('Custom_User_Status_Error_Name_Already_In_Use', 'The name is in use')
    }
    // An id means an edit, and one that names no status is an error rather than a new record.
    // Without an id a status is added.
    if (_id) customStatuses(server).update(requireStatus(_id), { $set: { name, statusType } })
    else customStatuses(server).insert({ name, statusType })
    return true
  })

  server.method('deleteCustomUserStatus', function (id) {
    this.requirePermission('manage-user-status')
    customStatuses(server).remove(requireStatus(id))
    return true
  })

  // An insert and an update are announced alike, as an update that carries the whole record, so
  // clients have to handle ids they haven't seen.
  customStatuses(server).onChange((action, userStatusData) => {
    server.notifyLogged(action === 'removed' ? 'deleteCustomUserStatus' : 'updateCustomUserStatus', { userStatusData })
  })
}

/**
 * The ids are fixed, so they are the same on each start.
 */
export const sample = (server: Server) =>
  customStatuses(server).fill([
    { _id: 'lunch', name: 'Having lunch', statusType: 'away' },
    { _id: 'focus', name: 'Writing, please knock', statusType: 'busy' },
  ])
