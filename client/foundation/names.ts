import type { CommandCall } from './chat/slashCommands'
import type { UserRecord } from './data/records'

declare module '../platform/methods' {
  interface Methods {
    [stream: `stream-${string}`]: (event: string, ...args: unknown[]) => void
    getUserRoles(): { _id: string; username: string; roles: string[] }[]
    saveRoomSettings(rid: string, setting: string, value: unknown): unknown
    saveSetting(id: string, value: unknown): void
    saveSettings(changes: { _id: string; value: unknown; editor?: string }[]): void
    slashCommand(call: CommandCall): unknown
  }
}

declare module './settings' {
  interface Settings {
    Accounts_AllowAnonymousRead: boolean
    Accounts_AvatarExternalProviderUrl: string
    Accounts_OAuth_Proxy_host: string
    Accounts_OAuth_Proxy_services: string
    CDN_PREFIX: string
    Custom_Translations: string
    E2E_Enable: boolean
    Favorite_Rooms: boolean
    Force_SSL: boolean
    Message_AllowDeleting: boolean
    Message_AllowDeleting_BlockDeleteInMinutes: number
    Message_AllowEditing: boolean
    Message_AllowEditing_BlockEditInMinutes: number
    Message_DateFormat: string
    Message_TimeAndDateFormat: string
    Message_TimeFormat: string
    Site_Url: string
    UI_Allow_room_names_with_special_chars: boolean
    UI_Use_Real_Name: boolean
    UTF8_Names_Validation: string
  }
}

declare module './users/preferences' {
  interface Preferences {
    clockMode: number
    sidebarGroupByType: boolean
    sidebarShowFavorites: boolean
    sidebarShowUnread: boolean
  }
}

declare module './users/permissions' {
  interface Permissions {
    'add-user-to-any-c-room': true
    'add-user-to-any-p-room': true
    'add-user-to-joined-room': true
    'delete-message': true
    'delete-own-message': true
    'edit-message': true
    'force-delete-message': true
    'post-readonly': true
    'view-c-room': true
    'view-d-room': true
    'view-joined-room': true
    'view-p-room': true
  }
}

declare module '../platform/router' {
  interface Routes {
    channel: true
    direct: true
    group: true
  }
}

declare module '../platform/reactivity' {
  interface Session {
    /** When an avatar last changed. Added to its URL to bypass the cache. */
    [user: `avatar_random_${string}`]: number
    [room: `room_avatar_random_${string}`]: number
  }
}

declare module './hooks' {
  interface Hooks {
    afterLogoutCleanUp(user?: UserRecord): void
    openRoom(type: string, name: string): void
    roomExit(): void
  }
}
