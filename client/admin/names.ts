/*
 * Adds the admin area's names to interfaces that the platform and foundation modules own.
 * TypeScript merges each `declare module` block into the module it names, so typed lookups by
 * method, route, permission, stream or endpoint name accept these keys as well. Everything here is
 * types and leaves nothing at run time, so the compiler takes each signature on trust and nothing
 * compares it with what the server sends.
 */
import type { RoomRecord, UserRecord } from '../foundation/data/records'
import type {} from '../platform/methods'
import type { Statistics } from './info/statistics'
import type { Invite } from './invites/limits'
import type { LogRecord } from './logs/logLines'
import type { CustomStatus } from './statuses/customStatus'

declare module '../platform/methods' {
  interface Methods {
    refreshClients(): void
    refreshOAuthService(): void
    addOAuthService(name: string): void
    removeOAuthService(name: string): void
    /** The content has one character for each byte. */
    setAsset(content: string, contentType: string, asset: string): void
    unsetAsset(asset: string): void
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Document_Domain: string
  }
}

declare module '../foundation/users/permissions' {
  // These keys must match the strings that the server uses, because a misspelt key still compiles
  // wherever the same spelling is used.
  interface Permissions {
    'access-mailer': true
    'access-permissions': true
    'access-setting-permissions': true
    'bulk-register-user': true
    'create-invite-links': true
    'manage-apps': true
    'manage-emoji': true
    'manage-incoming-integrations': true
    'manage-oauth-apps': true
    'manage-outgoing-integrations': true
    'manage-own-incoming-integrations': true
    'manage-own-outgoing-integrations': true
    'manage-selected-settings': true
    'manage-sounds': true
    'manage-user-status': true
    'run-import': true
    'view-logs': true
    'view-privileged-setting': true
    'view-room-administration': true
    'view-statistics': true
    'view-user-administration': true
  }
}

declare module '../platform/router' {
  // Route names as given to `router.go` and `router.path`, for example 'admin-permissions-edit',
  // which the permission table links to.
  interface Routes {
    admin: true
    'admin-import': true
    'admin-import-new': true
    'admin-import-prepare': true
    'admin-import-progress': true
    'admin-info': true
    'admin-mailer': true
    'admin-oauth-app': true
    'admin-oauth-apps': true
    'admin-permissions': true
    'admin-permissions-edit': true
    'admin-permissions-new': true
    'admin-rooms': true
    'admin-users': true
    'admin-view-logs': true
    'custom-sounds': true
    'emoji-custom': true
    'federation-dashboard': true
    invites: true
    'mailer-unsubscribe': true
    'user-status-custom': true
  }
}

declare module '../foundation/network/streams' {
  interface Streams {
    stdout: { stdout(line: LogRecord): void }
  }
}

declare module '../foundation/network/rest' {
  // A key joins the HTTP method and the path: `APIClient.v1.get('roles.getUsersInRole', …)` is
  // typed by 'GET v1/roles.getUsersInRole'. Where an answer or a field may be undefined, as with
  // the invites and the log queue, the caller has to handle its absence.
  interface Endpoints {
    'DELETE v1/removeInvite/:id': unknown
    'GET v1/custom-user-status.list': { statuses: CustomStatus[]; total: number }
    'GET v1/listInvites': Invite[] | undefined
    'GET v1/roles.getUsersInRole': { users: UserRecord[] }
    'GET v1/rooms.adminRooms': { rooms: RoomRecord[]; total: number }
    'GET v1/statistics': Statistics
    'GET v1/stdout.queue': { queue?: LogRecord[] }
    'GET v1/users.list': { users: UserRecord[] }
  }
}
