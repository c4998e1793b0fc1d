import type { Interaction } from './blocks/model'

declare module '../foundation/settings' {
  interface Settings {
    Apps_Framework_Development_Mode: boolean
  }
}

declare module '../platform/methods' {
  interface Methods {
    'apps/is-enabled'(): boolean
    'apps/go-enable'(): void
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'manage-apps': true
  }
}

declare module '../platform/router' {
  interface Routes {
    'app-install': true
    'app-logs': true
    'app-manage': true
    apps: true
    'apps-what-is-it': true
    marketplace: true
    'marketplace-app': true
  }
}

declare module '../foundation/network/streams' {
  interface UserEvents {
    uiInteraction(interaction: Interaction): void
  }
  interface Streams {
    apps: {
      'app/added'(appId: string): void
      'app/removed'(appId: string): void
      'app/settingUpdated'(app: { appId: string }): void
      'app/statusUpdate'(app: { appId: string; status: string }): void
      'app/updated'(appId: string): void
      'command/added'(name: string): void
      'command/disabled'(name: string): void
      'command/removed'(name: string): void
      'command/updated'(name: string): void
    }
  }
}
