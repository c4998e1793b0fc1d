/*
 * Describes OAuth applications as entered and as stored, and merges their methods, endpoints and
 * user field into the shared interfaces, for the compiler only.
 */
import type {} from '../../foundation/data/records'
import type {} from '../../platform/methods'

/** What an administrator enters. The addresses stand one to a line. */
export interface OAuthAppFields {
  name: string
  active: boolean
  redirectUri: string
}

/** An outside application that may ask users for access. */
export interface OAuthAppRecord extends Omit<OAuthAppFields, 'redirectUri'> {
  _id: string
  /**
   * Either form may arrive, so a reader has to accept both. The form joins a list into lines
   * before showing it.
   */
  redirectUri: string | string[]
  clientId: string
  clientSecret: string
  _createdAt: Date | string
  _createdBy?: { username?: string }
}

declare module '../../platform/methods' {
  interface Methods {
    addOAuthApp(application: OAuthAppFields): OAuthAppRecord
    updateOAuthApp(id: string, application: OAuthAppFields): void
    deleteOAuthApp(id: string): void
  }
}

declare module '../../foundation/data/records' {
  interface UserRecord {
    /**
     * Optional at both levels, since a user's record may come without it. Absence therefore
     * doesn't prove that nothing was authorized.
     */
    oauth?: { authorizedClients?: string[] }
  }
}

declare module '../../foundation/network/rest' {
  interface Endpoints {
    'GET v1/oauth-apps.get': { oauthApp?: OAuthAppRecord }
    'GET v1/oauth-apps.list': { oauthApps: OAuthAppRecord[] }
  }
}
