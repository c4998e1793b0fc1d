/*
 * Adds this client's own method signatures, setting, route names and session key to the platform's
 * interfaces by declaration merging, so that the compiler checks their use elsewhere. It declares
 * types alone and does nothing at run time.
 */
import type { Role } from './records'
import type { PlatformSession } from './session/cookies'

declare module '../platform/methods' {
  interface Methods {
    'banner/dismiss'(banner: { id: string }): void
    loginCVPUser(session: PlatformSession): { token: string }
    loginToCVP(email: string, password: string): { token: string }
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Push_enable: boolean
  }
}

declare module '../platform/router' {
  interface Routes {
    about: true
    articleDetail: true
    cafeteria: true
    community: true
    duo: true
    helpdesk: true
    kitchen: true
    organization: true
    service: true
    services: true
  }
}

declare module '../platform/reactivity' {
  interface Session {
    'vylo.currentRole': Role
  }
}
