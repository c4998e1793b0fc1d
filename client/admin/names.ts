import type {} from '../platform/methods'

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
