/*
 * Adds the names and types that this folder uses to the interfaces of the platform and of its own
 * modules, so that calls with these names are type-checked. The imports make it a module, which is
 * why each `declare module` extends an existing one instead of declaring a new one. Everything
 * here is erased when compiled: a wrong type goes unnoticed at run time.
 */
import type { CommandCall, SlashCommand } from './chat/slashCommands'
import type { RoleRecord, UserRecord } from './data/records'
import type { UserChange } from './users/ownUser'
import type { RoleChange } from './users/userRoles'

declare module '../platform/methods' {
  interface Methods {
    /**
     * Matches every method name that starts with "stream-", so that a new stream needs no entry of
     * its own here.
     */
    [stream: `stream-${string}`]: (event: string, ...args: unknown[]) => void
    getUserRoles(): { _id: string; username: string; roles: string[] }[]
    saveRoomSettings(rid: string, setting: string, value: unknown): unknown
    saveSetting(id: string, value: unknown): void
    saveSettings(changes: { _id: string; value: unknown; editor?: string }[]): void
    slashCommand(call: CommandCall): unknown
  }
}

declare module './settings' {
  // These types are promises about the server's values, not checks. `applyCustomTranslations`
  // still tests for a string before it parses its setting.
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
  // Only the keys carry information; the value type is `true` throughout.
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
    /**
     * The same for a room, with the room in the key so that each has its own entry.
     */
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

/**
 * The payload of `user-status` is one tuple, read by position: the user name keeps its place even
 * when it is `undefined`, and only the text may be left off the end.
 */
declare module './network/streams' {
  interface LoggedEvents {
    'roles-change'(change: RoleChange): void
    updateAvatar(user: { username?: string }): void
    updateRoomAvatar(room: { roomId?: string }): void
    'user-status'(presence: [userId: string, username: string | undefined, status: number, text?: string]): void
    'Users:Deleted'(user: { userId: string }): void
    'Users:NameChanged'(user: { _id: string; name?: string; username?: string }): void
  }
  interface UserEvents {
    userData(change: UserChange): void
  }
  // The outer name is the stream, the inner one an event on it; here both are called `roles`.
  interface Streams {
    roles: { roles(role: RoleRecord & { type: string }): void }
  }
}

declare module './network/rest' {
  // A key is the method, a space and the path, as `Known` and `Answer` in `rest.ts` put it
  // together: `APIClient.v1.get('me')` looks up "GET v1/me" and resolves to a `UserRecord`. Leave
  // out any query, since `Pattern` cuts it off before the lookup.
  interface Endpoints {
    'GET v1/commands.list': { commands: SlashCommand[] }
    'GET v1/me': UserRecord
    'GET v1/roles.list': { roles: RoleRecord[] }
    'GET v1/users.presence': { users: UserRecord[] }
  }
}
