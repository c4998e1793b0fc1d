import type { CustomField, LivechatDepartment } from '../records'

/** An agent's place in a department, as the form holds and sends it. */
export interface Membership {
  agentId: string
  username: string
  count: string
  order: string
}

export type DepartmentData = Required<Omit<LivechatDepartment, '_id' | 'numAgents'>>

export type CustomFieldData = Required<Omit<CustomField, '_id'>> & { field: string }

export interface TriggerRecord {
  _id: string
  name: string
  description: string
  enabled: boolean
  runOnce?: boolean
  /** Each one fires the trigger by itself. */
  conditions: { name: string; value: string }[]
  actions: { name: string; params: { sender: string; msg: string; name?: string } }[]
}

export interface LivechatOfficeHour {
  /** Its English name. */
  day: string
  /** "HH:mm". The server keeps both in UTC. */
  start: string
  finish: string
  open: boolean
}

export interface SettingValue {
  _id: string
  value?: string | boolean
}

/** One number of the analytics, under the key of its text. */
export interface Figure {
  title: string
  value: string | number
}

export interface AnalyticsOption {
  name: string
  value: string
}

/** Local midnight of the first and of the last day, as ISO texts. */
export interface Days {
  from: string
  to: string
}

export interface AgentOverview {
  head: { name: string }[]
  data: { name: string; value: string | number }[]
}

export interface FacebookPage {
  id: string
  name: string
  subscribed: boolean
}

export type FacebookAction = 'initialState' | 'list-pages' | 'enable' | 'disable' | 'subscribe' | 'unsubscribe'

export interface FacebookReply {
  success?: boolean
  enabled?: boolean
  hasToken?: boolean
  pages?: FacebookPage[]
  type?: string
  /** Where the manager must sign in first. */
  url?: string
}
