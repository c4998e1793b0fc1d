import type { RoomRecord, Status, UserRecord, UserRef } from '../foundation/data/records'

/** By the id of a custom field. */
export type CustomValues = Record<string, string>

declare module '../foundation/data/records' {
  interface UserRecord {
    statusLivechat?: 'available' | 'not-available'
  }
}

/** The conversation between one visitor and the agents. Over REST its dates arrive as texts. */
export interface LivechatRoom extends RoomRecord {
  label?: string
  v?: { _id: string; status?: string }
  departmentId?: string
  tags?: string[]
  livechatData?: CustomValues
  sms?: object
  facebook?: { page?: { name?: string } }
  closedAt?: Date
  closedBy?: UserRef
  /** "user" or "visitor". */
  closer?: string
}

/** A room as the queue knows it. */
export interface Inquiry {
  _id: string
  rid: string
  t: string
  name?: string
  /** "queued" while it waits. */
  status: string
  ts: Date
  department?: string
  v?: { _id: string; status?: string }
}

export interface Visitor {
  _id: string
  username: string
  name?: string
  status?: Status
  visitorEmails?: { address: string; verified?: boolean }[]
  phone?: { phoneNumber: string }[]
  livechatData?: CustomValues
  userAgent?: string
  ip?: string
  createdAt?: string
  lastLogin?: string
  utc?: number
  userTime?: string
}

export type LivechatAgent = UserRecord

export interface LivechatDepartment {
  _id: string
  enabled: boolean
  name: string
  description?: string
  showOnRegistration?: boolean
  showOnOfflineForm?: boolean
  email?: string
  requestTagBeforeClosingChat?: boolean
  numAgents?: number
}

export interface LivechatDepartmentAgent {
  agentId: string
  departmentId: string
  username: string
  count: number
  order: number
}

export interface CustomField {
  _id: string
  label: string
  scope: 'visitor' | 'room'
  visibility: 'visible' | 'hidden'
  regexp?: string
}

export interface LivechatTag {
  name: string
  /** Empty for a tag of every department. */
  departments: string[]
}

/** What the server's routing method allows. */
export interface RoutingConfig {
  showQueue?: boolean
  showQueueLink?: boolean
  previewRoom?: boolean
  returnQueue?: boolean
  enableTriggerAction?: boolean
}
