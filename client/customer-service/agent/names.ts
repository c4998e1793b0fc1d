/*
 * Adds the livechat names to the shared types of the platform: server methods, settings,
 * permissions, routes, streams and REST endpoints. It holds types alone and leaves nothing at run
 * time, so its imports from the screens create no cycle there. Each block merges into an interface
 * of the named module, and calls elsewhere are checked against the result. The types are promises
 * about the server, not checks of what it sends.
 */
import type {
  CustomField,
  CustomValues,
  Inquiry,
  LivechatDepartment,
  LivechatDepartmentAgent,
  LivechatTag,
  RoutingConfig,
} from '../records'
import type { QueueEvent } from './inquiryFeed'
import type { QueueEntry } from './QueuePage'
import type { PastChat } from './visitor/VisitorHistory'
import type { PageVisit } from './visitor/VisitorNavigation'

declare module '../../platform/methods' {
  // Each entry gives the arguments and the result of one server method.
  // `livechat:changeLivechatStatus` takes no wanted state and returns none, so callers learn the
  // new state from the user record.
  interface Methods {
    'livechat:changeLivechatStatus'(): void
    'livechat:closeRoom'(rid: string, comment: string): void
    'livechat:getCustomFields'(): CustomField[]
    'livechat:getRoutingConfig'(): RoutingConfig
    'livechat:getTagsList'(): LivechatTag[]
    'livechat:returnAsInquiry'(rid: string): void
    'livechat:saveInfo'(
      guest: { _id: string; name: string; email: string; phone?: string; livechatData: CustomValues },
      room: { _id: string; topic: string; tags: string[]; livechatData: CustomValues },
    ): void
    'livechat:takeInquiry'(inquiryId: string): void
    /** Returns false if no agent was available. */
    'livechat:transfer'(transfer: { roomId: string; userId?: string; departmentId?: string }): boolean
  }
}

declare module '../../foundation/settings' {
  interface Settings {
    Livechat_continuous_sound_notification_new_livechat_room: boolean
    Livechat_enable_inquiry_fetch_by_stream: boolean
    Livechat_enabled: boolean
    /**
     * The sidebar takes 0 to mean no limit.
     */
    Livechat_guest_pool_max_number_incoming_livechats_displayed: number
    Livechat_request_comment_when_closing_conversation: boolean
    Livechat_show_queue_list_link: boolean
  }
}

declare module '../../foundation/users/permissions' {
  // The keys are what counts: they are the names that may be asked for, and `true` carries no
  // further meaning.
  interface Permissions {
    'close-others-livechat-room': true
    'save-others-livechat-room-info': true
    'transfer-livechat-guest': true
    'view-l-room': true
    'view-livechat-manager': true
    'view-livechat-queue': true
    'view-livechat-rooms': true
  }
}

declare module '../../platform/router' {
  // The same name as the route in `LivechatRoomType`, so the two change together.
  interface Routes {
    live: true
  }
}

declare module '../../foundation/network/streams' {
  interface UserEvents {
    /**
     * The queue feed ignores the argument and reloads all the departments on any such event.
     */
    departmentAgentData(change: { departmentId: string }): void
  }
  // The keys are open strings, because event names are put together at run time, such as
  // `livechat-inquiry-queue-observer/` followed by a department id. Queue events carry a `type`
  // beside the inquiry's fields; events for a single inquiry are declared without one.
  interface Streams {
    'livechat-inquiry-data-observer': { [inquiryId: string]: (inquiry: Inquiry) => void }
    'livechat-queue-stream': { [queue: string]: (event: QueueEvent) => void }
  }
}

declare module '../../foundation/network/rest' {
  // Keys join the HTTP verb and the path, with `:id` where an id goes. Lists marked as nullable
  // have to be tested before use, and records typed `unknown` have to pass a check before any
  // field is read.
  interface Endpoints {
    'GET v1/livechat/agents/:id/departments': { departments: LivechatDepartmentAgent[] }
    'GET v1/livechat/custom-fields': { customFields?: CustomField[] | null; total: number }
    'GET v1/livechat/department': { departments: LivechatDepartment[] }
    'GET v1/livechat/department/:id': { department?: LivechatDepartment; agents?: LivechatDepartmentAgent[] | null }
    'GET v1/livechat/inquiries.getOne': { inquiry?: Inquiry }
    'GET v1/livechat/inquiries.queued': { inquiries: Inquiry[] }
    'GET v1/livechat/messages.external/:id': { messages: { msg: string }[]; total: number }
    'GET v1/livechat/queue': { queue: QueueEntry[]; total: number }
    'GET v1/livechat/visitors.chatHistory/room/:id/visitor/:id': { history: PastChat[]; total: number }
    'GET v1/livechat/visitors.info': { visitor: unknown }
    'GET v1/livechat/visitors.pagesVisited/:id': { pages: PageVisit[]; total: number }
    'GET v1/rooms.info': { room: unknown }
  }
}
