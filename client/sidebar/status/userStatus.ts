import { ownUser } from '../../foundation/data/collections'
import { mirror } from '../../foundation/data/mirror'
import type { Status } from '../../foundation/data/records'
import { Notifications } from '../../foundation/network/streams'
import { passing, record } from '../../platform/checks'
import { realtime } from '../../platform/realtime'

/** A status that the user can pick. */
export interface StatusChoice {
  id: string
  /** The text itself, or with `localizeName` its key. */
  name: string
  localizeName: boolean
  /** Absent for a custom status that leaves the type unchanged. */
  statusType?: Status
}

export interface CustomStatus {
  _id: string
  name: string
  statusType?: Status
}

const checkStatus = record<CustomStatus>([], ['_id', 'name'])

const builtIn = (name: string, statusType = name as Status): [string, StatusChoice] => [
  name,
  { id: statusType, name, localizeName: true, statusType },
]

/** The available statuses, in menu order. */
export const userStatus = {
  list: new Map([builtIn('online'), builtIn('away'), builtIn('busy'), builtIn('invisible', 'offline')]),
}

/** The status to save when the user picks none. "offline" may only mean that the connection is down. */
export const presentStatus = (): Status => {
  const { status = 'offline', statusDefault = 'online' } = ownUser() ?? {}
  return status === 'offline' ? statusDefault : status
}

export const updateCustomUserStatus = ({ _id, name, statusType }: CustomStatus) => {
  userStatus.list.set(_id, { id: _id, name, localizeName: false, statusType })
}

export const deleteCustomUserStatus = ({ _id }: Pick<CustomStatus, '_id'>) => {
  userStatus.list.delete(_id)
}

const replaceCustom = (statuses: CustomStatus[]) => {
  for (const { id, localizeName } of userStatus.list.values()) if (!localizeName) userStatus.list.delete(id)
  for (const status of passing(checkStatus, statuses)) updateCustomUserStatus(status)
}

/** Keeps the custom statuses in sync with the server. */
export const startUserStatuses = () => {
  mirror(() => realtime.call('listCustomUserStatus'), replaceCustom)
  Notifications.onLogged('updateCustomUserStatus', ({ userStatusData }) => updateCustomUserStatus(userStatusData))
  Notifications.onLogged('deleteCustomUserStatus', ({ userStatusData }) => deleteCustomUserStatus(userStatusData))
}
