/*
 * Declares the records of the customer service area and builds the tables that hold them. A
 * visitor, their chat and its queue entry are three separate records: the room and the inquiry
 * each carry a small copy of the visitor under v, and the inquiry points to its room through rid.
 * Other modules call tables(server) and work on the tables it returns, so the handlers of one
 * server share the same records.
 */
import type { LivechatTag } from '../../../client/customer-service/records'
import type { RoomRecord, UserRecord, UserRef } from '../../../client/foundation/data/records'
import type { Department, Trigger } from '../../../widget/server/records'
import { perServer } from '../../core/area'
import { type Stored, Table } from '../../core/table'

type CustomValues = Record<string, string>

export interface VisitorRecord extends Stored {
  token: string
  username: string
  name?: string
  status: string
  department?: string
  visitorEmails?: { address: string; verified?: boolean }[]
  phone?: { phoneNumber: string }[]
  livechatData?: CustomValues
  userAgent?: string
  ip?: string
  createdAt: Date
  lastLogin?: Date
}

export interface LivechatRoom extends RoomRecord {
  /**
   * A copy of the visitor's details, status included. A change to the visitor record does not
   * reach it by itself, so whoever changes the status there has to write it here too.
   */
  v: UserRef & { status?: string }
  departmentId?: string
  tags?: string[]
  livechatData?: CustomValues
  closedAt?: Date
  closedBy?: UserRef
  closer?: 'user' | 'visitor'
}

export interface AgentRecord extends UserRecord {
  statusLivechat?: 'available' | 'not-available'
}

/** A chat as the queue knows it. */
export interface InquiryRecord extends Stored {
  rid: string
  t: 'l'
  name?: string
  status: 'queued' | 'taken'
  ts: Date
  department?: string
  /**
   * The second copy of the visitor's status, next to the one in the room. Both need the same
   * update.
   */
  v: { _id: string; status?: string }
}

interface DepartmentRecord extends Department, Stored {
  enabled: boolean
  description: string
  email: string
  requestTagBeforeClosingChat: boolean
  numAgents: number
}

/**
 * Links one agent to one department, so an agent of two departments has two of these.
 */
interface DepartmentAgentRecord extends Stored {
  agentId: string
  departmentId: string
  username: string
  count: number
  order: number
}

export interface TriggerRecord extends Trigger, Stored {
  name: string
  description: string
  enabled: boolean
}

interface CustomFieldRecord extends Stored {
  label: string
  /**
   * Decides which record keeps the value: the visitor's own or that of their open chat.
   */
  scope: 'visitor' | 'room'
  visibility: 'visible' | 'hidden'
  regexp?: string
}

/** A page that somebody opened before they had a chat. It moves into their room once there is one. */
export interface PageVisitRecord extends Stored {
  token: string
  ts: Date
  page: { change: string; title: string; location: { href: string } }
}

export const tables = perServer(() => ({
  visitors: new Table<VisitorRecord>('token'),
  inquiries: new Table<InquiryRecord>('rid'),
  departments: new Table<DepartmentRecord>(),
  departmentAgents: new Table<DepartmentAgentRecord>('departmentId'),
  triggers: new Table<TriggerRecord>(),
  customFields: new Table<CustomFieldRecord>(),
  tags: new Table<LivechatTag & Stored>(),
  /** The knowledge base: an answer is suggested once the visitor has used its keyword. */
  answers: new Table<Stored & { keyword: string; msg: string }>(),
  pageVisits: new Table<PageVisitRecord>('token'),
}))
