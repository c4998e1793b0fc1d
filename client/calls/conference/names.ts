/**
 * Adds the conference's server methods and settings to the shared interfaces, so that calls and
 * reads by these names are checked for their types.
 */
declare module '../../platform/methods' {
  interface Methods {
    'jitsi:generateAccessToken'(rid: string): string
    'jitsi:updateTimeout'(rid: string): void
  }
}

declare module '../../foundation/settings' {
  interface Settings {
    Jitsi_Chrome_Extension: string
    Jitsi_Domain: string
    Jitsi_Enable_Channels: boolean
    Jitsi_Enabled: boolean
    Jitsi_Enabled_TokenAuth: boolean
    Jitsi_Open_New_Window: boolean
    Jitsi_SSL: boolean
    Jitsi_URL_Room_Prefix: string
    uniqueID: string
  }
}
