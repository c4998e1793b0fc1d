import type {
  MessageRecord,
  PermissionRecord,
  RoleRecord,
  RoomRecord,
  SubscriptionRecord,
  UserRecord,
} from '../../client/foundation/data/records'
import type { DeclaredSetting, StoredSetting } from './settings'
import { type Stored, Table } from './table'

/**
 * The tables that all areas share; an area keeps its own with `perServer`. A change to one of them reaches the clients
 * on the right streams by itself.
 */
export class Data {
  readonly users = new Table<UserRecord>('username')
  readonly rooms = new Table<RoomRecord>('name')
  readonly subscriptions = new Table<SubscriptionRecord>('rid', 'u._id')
  readonly messages = new Table<MessageRecord>('rid')
  readonly settings = new Table<StoredSetting>()
  readonly permissions = new Table<PermissionRecord>()
  readonly roles = new Table<RoleRecord & Stored>()
  #nextSorter = 0

  #declared(id: string) {
    const setting = this.settings.findOne(id)
    if (!setting) throw new Error(`No area declares the setting "${id}"`)
    return setting
  }

  setting(id: DeclaredSetting) {
    return this.#declared(id).value
  }

  setSetting(id: string, value: unknown) {
    this.settings.update(this.#declared(id)._id, { $set: { value } })
  }

  /** Also creates the groups that don't exist yet. */
  addSettings(settings: StoredSetting[]) {
    for (const setting of settings) {
      const { _id, group } = setting
      if (group && !this.settings.findOne({ _id: group, type: 'group' })) {
        this.addSettings([{ _id: group, type: 'group', i18nLabel: group, i18nDescription: `${group}_Description` }])
      }
      if (this.settings.findOne(_id)) throw new Error(`The setting "${_id}" is registered twice`)
      this.settings.insert({ sorter: this.#nextSorter++, ...setting })
    }
  }

  addPermission(_id: string, roles: string[]) {
    if (this.permissions.findOne(_id)) throw new Error(`The permission "${_id}" is registered twice`)
    this.permissions.insert({ _id, roles })
  }
}
