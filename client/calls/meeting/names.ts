/**
 * Adds entries to three interfaces by declaration merging, so that meeting method calls, setting
 * keys and the permission name are type-checked; none of it exists at run time.
 */
declare module '../../platform/methods' {
  interface Methods {
    bbbEnd(room: { rid: string }): void
    /** Starts the room's meeting if none runs. */
    bbbJoin(room: { rid: string }): { url: string } | undefined
  }
}

declare module '../../foundation/settings' {
  interface Settings {
    bigbluebutton_Enabled: boolean
    bigbluebutton_enable_c: boolean
    bigbluebutton_enable_d: boolean
    bigbluebutton_enable_p: boolean
  }
}

declare module '../../foundation/users/permissions' {
  interface Permissions {
    'call-management': true
  }
}
