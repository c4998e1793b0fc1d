/*
 * Declares the data that the account pages exchange with the server and adds the methods,
 * settings, permission, route and endpoint they use to the shared interfaces. It holds types only,
 * so nothing here runs or checks a value at run time.
 */
import type { AvatarChoice } from '../shell/forms/avatarChoice'

export interface PersonalAccessToken {
  /**
   * Identifies the token when it is regenerated or removed, and is the key of its row.
   */
  name: string
  /**
   * A date as text, which the page parses before formatting.
   */
  createdAt: string
  /**
   * The end of the token, enough to recognise it but not to use it.
   */
  lastTokenPart: string
}

/** What is left out stays as it is. */
export interface ProfileChanges {
  /** The digest of the current password. */
  typedPassword?: string
  newPassword?: string
  realname?: string
  statusText?: string
  username?: string
  email?: string
}

/** By the name of the service, which may have no picture to offer. */
export type AvatarSuggestions = Record<string, AvatarChoice | null | undefined>

/**
 * The answer to a request for the user's data. requested tells of a newly made request, while
 * exportOperation describes an earlier one.
 */
export interface DataDownload {
  requested: boolean
  /**
   * Left out, it counts as 0 in the text shown to the user.
   */
  pendingOperationsBeforeMyRequest?: number
  exportOperation?: { status: string }
  /**
   * Used only when the status is "completed", and may be missing even then.
   */
  url?: string
}

/**
 * Merges into the existing interface, so a name or type here must match what the server really
 * offers.
 */
declare module '../platform/methods' {
  interface Methods {
    checkUsernameAvailability(username: string): boolean
    /** Takes the digest of the password, or the username of a user who has none. */
    deleteUserOwnAccount(proof: string): void
    getAvatarSuggestion(): AvatarSuggestions
    removeWebdavAccount(accountId: string): void
    requestDataDownload(request: { fullExport: boolean }): DataDownload
    saveUserProfile(profile: ProfileChanges, customFields: Record<string, string>): boolean

    'personalAccessTokens:generateToken'(request: { tokenName: string }): string
    'personalAccessTokens:regenerateToken'(request: { tokenName: string }): string
    'personalAccessTokens:removeToken'(request: { tokenName: string }): void
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Accounts_AllowDeleteOwnAccount: boolean
    Accounts_AllowEmailChange: boolean
    Accounts_AllowEmailNotifications: boolean
    Accounts_AllowPasswordChange: boolean
    Accounts_AllowRealNameChange: boolean
    Accounts_AllowUserAvatarChange: boolean
    Accounts_AllowUsernameChange: boolean
    Accounts_AllowUserProfileChange: boolean
    UserData_EnableDownload: boolean
    Webdav_Integration_Enabled: boolean
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'create-personal-access-tokens': true
  }
}

declare module '../platform/router' {
  interface Routes {
    account: true
  }
}

declare module '../foundation/network/rest' {
  interface Endpoints {
    'GET v1/users.getPersonalAccessTokens': { tokens: PersonalAccessToken[] }
  }
}
