import type { Status } from '../../foundation/data/records'
import type { ParlonetTabBar } from '../../shell/TabBar'

export interface CustomStatus {
  _id: string
  name: string
  /** Empty for a status that leaves the presence as it is. */
  statusType?: Status | ''
}

/** What the page gives its panels. */
export interface StatusPanelData {
  tabBar: ParlonetTabBar
  /** The row that was chosen last. */
  status?: CustomStatus
  /** With the id, and unless it was deleted the new fields, of an existing status. */
  onSuccess: (id?: string, fields?: Omit<CustomStatus, '_id'>) => void
}

declare module '../../platform/methods' {
  interface Methods {
    deleteCustomUserStatus(id: string): unknown
    /** Any truthy result means that it is saved. */
    insertOrUpdateUserStatus(status: { _id?: string; previousName?: string; name: string; statusType: string }): unknown
  }
}
