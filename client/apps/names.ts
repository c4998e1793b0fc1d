/*
 * Adds the names that the apps use to the shared interfaces for settings, methods, routes, streams
 * and endpoints, so that calls elsewhere are checked against them. It consists of types alone and
 * has no effect at run time. The imports make it a module, which lets each declaration extend an
 * existing one.
 */
import type { SlashCommand } from '../foundation/chat/slashCommands'
import type { Interaction } from './blocks/model'
import type { AppLanguages } from './records'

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
  // These names repeat the values of `AppEvents`; a new event has to be entered in both places.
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

/**
 * A key joins the HTTP method and the path, with ":id" for the part that varies. Results typed
 * `unknown` must be examined before use.
 */
declare module '../foundation/network/rest' {
  interface Endpoints {
    'DELETE apps/:id': unknown
    'GET apps': { apps?: unknown }
    'GET apps/:id': { app?: unknown }
    'GET apps/:id/apis': { apis?: unknown }
    'GET apps/:id/languages': { languages: AppLanguages }
    'GET apps/:id/logs': { logs?: unknown }
    'GET apps/:id/settings': { settings?: unknown }
    'GET apps/bundles/:id/apps': { apps?: unknown }
    'GET apps/languages': { apps: { id: string; languages: AppLanguages }[] }
    'GET v1/commands.get': { command: SlashCommand }
    'POST apps': { app?: unknown }
    'POST apps/:id': { app?: unknown }
    'POST apps/:id/settings': { updated?: unknown }
    'POST apps/:id/status': { status: string }
    'POST apps/ui.interaction/:id': Interaction | null
  }
}
