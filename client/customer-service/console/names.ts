/*
 * Holds types alone and leaves nothing to run. It adds the console's server methods, settings,
 * permissions, routes and REST endpoints to interfaces that other modules own, so that calls
 * elsewhere are checked against them. The imports at the top make this file a module, which is
 * what lets `declare module` add to an existing module instead of declaring a new one. A misspelt
 * name or a wrong argument in the console then fails when types are checked.
 */
import type { CustomField, LivechatAgent } from '../records'
import type { Chat } from './chats/CurrentChats'
import type { Staff } from './people/StaffList'
import type {
  AgentOverview,
  AnalyticsOption,
  CustomFieldData,
  Days,
  DepartmentData,
  FacebookAction,
  FacebookReply,
  Figure,
  LivechatOfficeHour,
  Membership,
  SettingValue,
  TriggerRecord,
} from './records'

declare module '../../platform/methods' {
  // The key is the name of the server method and the parameters are what a caller passes after
  // that name. `call('livechat:removeAgent', username)`, for example, has to match the entry with
  // one string. Where an id may be undefined, as in 'livechat:saveDepartment', the form for a new
  // record passes undefined.
  interface Methods {
    'livechat:addAgent'(username: string): void
    'livechat:addManager'(username: string): void
    'livechat:facebook'(request: { action: FacebookAction; page?: string }): FacebookReply | undefined
    'livechat:getAgentOverviewData'(query: {
      daterange: Days
      chartOptions: AnalyticsOption
    }): AgentOverview | undefined
    'livechat:getAnalyticsChartData'(query: {
      daterange: Days
      chartOptions: AnalyticsOption
    }): { chartLabel?: string; dataLabels?: string[]; dataPoints?: number[] } | undefined
    'livechat:getAnalyticsOverviewData'(query: {
      daterange: Days
      analyticsOptions: AnalyticsOption
    }): Figure[] | undefined
    'livechat:removeAgent'(username: string): void
    /** Without departments, it removes the closed chats of all. */
    'livechat:removeAllClosedRooms'(departmentIds?: string[]): boolean
    'livechat:removeCustomField'(id: string): void
    'livechat:removeDepartment'(id: string): void
    'livechat:removeManager'(username: string): void
    'livechat:removeRoom'(rid: string): void
    'livechat:removeTrigger'(id: string): void
    'livechat:saveAgentInfo'(agentId: string, customFields: object, departmentIds: string[]): void
    'livechat:saveAppearance'(appearance: SettingValue[]): void
    'livechat:saveCustomField'(id: string | undefined, field: CustomFieldData): void
    'livechat:saveDepartment'(id: string | undefined, department: DepartmentData, agents: Membership[]): void
    'livechat:saveDepartmentAgents'(id: string | undefined, agents: Membership[]): void
    'livechat:saveIntegration'(settings: Record<string, string | boolean>): void
    'livechat:saveOfficeHours'(day: string, start: string, finish: string, open: boolean): void
    'livechat:saveTrigger'(trigger: Omit<TriggerRecord, '_id'> & { _id?: string }): void
    'livechat:webhookTest'(): void
  }
}

declare module '../../foundation/settings' {
  // Gives the two settings their type only. Neither gets a value or a default here.
  interface Settings {
    Livechat_allow_online_agents_outside_office_hours: boolean
    Livechat_enable_office_hours: boolean
  }
}

declare module '../../foundation/users/permissions' {
  // Just the keys matter, and `true` is a filler for the value. A name has to be declared before
  // code can use it as a `Permission`, for instance in the list of pages.
  interface Permissions {
    'add-livechat-department-agents': true
    'manage-livechat-agents': true
    'manage-livechat-departments': true
    'manage-livechat-managers': true
    'remove-closed-livechat-rooms': true
    'view-livechat-analytics': true
    'view-livechat-appearance': true
    'view-livechat-current-chats': true
    'view-livechat-customfields': true
    'view-livechat-departments': true
    'view-livechat-facebook': true
    'view-livechat-installation': true
    'view-livechat-officeHours': true
    'view-livechat-real-time-monitoring': true
    'view-livechat-triggers': true
    'view-livechat-webhooks': true
  }
}

declare module '../../platform/router' {
  // These names and those in `pages` belong together: each name here has one page there. A new
  // page needs both, since the page's `name` is typed as a `RouteName`.
  interface Routes {
    'livechat-agents': true
    'livechat-analytics': true
    'livechat-appearance': true
    'livechat-current-chats': true
    'livechat-customfield-edit': true
    'livechat-customfield-new': true
    'livechat-customfields': true
    'livechat-dashboard': true
    'livechat-department-edit': true
    'livechat-department-new': true
    'livechat-departments': true
    'livechat-facebook': true
    'livechat-installation': true
    'livechat-managers': true
    'livechat-officeHours': true
    'livechat-real-time-monitoring': true
    'livechat-trigger-edit': true
    'livechat-trigger-new': true
    'livechat-triggers': true
    'livechat-webhooks': true
  }
}

declare module '../../foundation/network/rest' {
  // Callers leave out the 'GET v1/' in front, so `growingList` takes 'livechat/users/agent'. The
  // answer for agents declares no total while the one for managers does, which fits how their
  // pages load: agents by an ever longer list, managers by offset. Nothing checks an answer
  // against these types at run time.
  interface Endpoints {
    'GET v1/livechat/appearance': { appearance: SettingValue[] }
    'GET v1/livechat/custom-fields/:id': { customField?: CustomField }
    'GET v1/livechat/integrations.settings': { settings: SettingValue[] }
    'GET v1/livechat/office-hours': { officeHours: LivechatOfficeHour[] }
    'GET v1/livechat/rooms': { rooms: Chat[]; total: number }
    'GET v1/livechat/triggers': { triggers: TriggerRecord[] }
    'GET v1/livechat/triggers/:id': { trigger: TriggerRecord }
    'GET v1/livechat/users/agent': { users: Staff[] }
    'GET v1/livechat/users/agent/:id': { user: LivechatAgent }
    'GET v1/livechat/users/manager': { users: Staff[]; total: number }
  }
}
