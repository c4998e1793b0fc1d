export {}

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
