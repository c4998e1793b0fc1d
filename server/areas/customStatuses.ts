import type { Status } from '../../client/foundation/data/records'
import { perServer } from '../core/area'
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

  customStatuses(server).onChange((action, userStatusData) => {
    server.notifyLogged(action === 'removed' ? 'deleteCustomUserStatus' : 'updateCustomUserStatus', { userStatusData })
  })
}

export const sample = (server: Server) =>
  customStatuses(server).fill([
    { _id: 'lunch', name: 'Having lunch', statusType: 'away' },
    { _id: 'focus', name: 'Writing, please knock', statusType: 'busy' },
  ])
