import type { CustomField, CustomValues, Inquiry, LivechatTag, RoutingConfig } from '../records'
import type { QueueEvent } from './inquiryFeed'

declare module '../../platform/methods' {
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
    Livechat_guest_pool_max_number_incoming_livechats_displayed: number
    Livechat_request_comment_when_closing_conversation: boolean
    Livechat_show_queue_list_link: boolean
  }
}

declare module '../../foundation/users/permissions' {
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
  interface Routes {
    live: true
  }
}

declare module '../../foundation/network/streams' {
  interface UserEvents {
    departmentAgentData(change: { departmentId: string }): void
  }
  interface Streams {
    'livechat-inquiry-data-observer': { [inquiryId: string]: (inquiry: Inquiry) => void }
    'livechat-queue-stream': { [queue: string]: (event: QueueEvent) => void }
  }
}
