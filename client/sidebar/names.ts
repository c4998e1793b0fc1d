/*
 * Adds the sidebar's names to the shared interfaces of the platform and foundation by declaration
 * merging, so that their use is checked by type. It holds types only and does nothing at run time.
 */
import type { CustomStatus } from './status/userStatus'

declare module '../platform/methods' {
  interface Methods {
    listCustomUserStatus(): CustomStatus[]
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Accounts_AllowUserStatusMessageChange: boolean
    Discussion_enabled: boolean
    /**
     * Looked up as the name of a type `c` room. An empty name opens none.
     */
    First_Channel_After_Login: string
    Store_Last_Message: boolean
  }
}

declare module '../foundation/users/preferences' {
  interface Preferences {
    sidebarHideAvatar: boolean
    sidebarShowDiscussion: boolean
    /**
     * Any string by type, though the sort menu saves only `alphabetical` or `activity`.
     */
    sidebarSortby: string
    sidebarViewMode: 'extended' | 'medium' | 'condensed'
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'leave-c': true
    'leave-p': true
  }
}

declare module '../platform/router' {
  interface Routes {
    'livechat-queue': true
  }
}

declare module '../platform/reactivity' {
  interface Session {
    'vylo.currentOrganization': { id: number }
  }
}

declare module '../foundation/network/streams' {
  interface LoggedEvents {
    deleteCustomUserStatus(change: { userStatusData: CustomStatus }): void
    updateCustomUserStatus(change: { userStatusData: CustomStatus }): void
  }
}
