import type {} from '../platform/methods'
import type { LogRecord } from './logs/logLines'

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
  interface Permissions {
    'access-mailer': true
    'access-permissions': true
    'access-setting-permissions': true
    'bulk-register-user': true
    'create-invite-links': true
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
