/*
 * Holds types only and adds nothing to the running program. It merges the server methods,
 * settings, routes, session value and hooks used for signing in into the interfaces of the shared
 * modules, so that a call such as `settings.get('LDAP_Enable')` is checked by name and type. The
 * names are plain strings at run time, so renaming one here does not rename it where it is defined
 * or used.
 */
import type { RoomRecord } from '../foundation/data/records'
import type { State } from './loginRequests'

/** An image that the administrator may have replaced. */
interface Asset {
  /**
   * Both are optional. The login layout takes `url` first and falls back to `defaultUrl` if it is
   * missing or empty.
   */
  url?: string
  defaultUrl?: string
}

/**
 * The result of validating the first code and of generating new codes. Both methods may also give
 * undefined, which callers must handle before reading `codes`.
 */
export interface BackupCodes {
  codes: string[]
}

/**
 * Declarations of the same interface add up, so these entries join those from other modules. Names
 * with a colon need quotes.
 */
declare module '../platform/methods' {
  interface Methods {
    checkRegistrationSecretURL(hash: string): boolean
    findTokenChannels(): RoomRecord[]
    samlLogout(provider: string): string
    getUsernameSuggestion(): string
    sendConfirmationEmail(address: string): boolean
    sendForgotPasswordEmail(address: string): boolean
    setUsername(username: string): string
    setUserPassword(password: string): boolean

    '2fa:checkCodesRemaining'(): { remaining: number }
    '2fa:disable'(code: string): boolean
    '2fa:enable'(): { secret: string; url: string }
    '2fa:regenerateCodes'(code: string): BackupCodes | undefined
    '2fa:validateTempToken'(code: string): BackupCodes | undefined
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Accounts_ConfirmPasswordPlaceholder: string
    /**
     * JSON text, not an object. It is parsed in `customFields`, which also copes with blank or
     * invalid text.
     */
    Accounts_CustomFields: string
    Accounts_EmailOrUsernamePlaceholder: string
    Accounts_ManuallyApproveNewUsers: boolean
    Accounts_OAuth_Dolphin_URL: string
    Accounts_OAuth_Nextcloud_URL: string
    Accounts_OAuth_Wordpress_authorize_path: string
    Accounts_OAuth_Wordpress_scope: string
    Accounts_OAuth_Wordpress_server_type: string
    Accounts_PasswordPlaceholder: string
    Accounts_PasswordReset: boolean
    Accounts_RegistrationForm: 'Public' | 'Disabled' | 'Secret URL'
    Accounts_RegistrationForm_LinkReplacementText: string
    Accounts_RequireNameForSignUp: boolean
    Accounts_RequirePasswordConfirmation: boolean
    Accounts_ShowFormLogin: boolean
    API_Drupal_URL: string
    API_GitHub_Enterprise_URL: string
    API_Gitlab_URL: string
    API_Wordpress_URL: string
    Assets_background: Asset
    Assets_logo: Asset
    CAS_login_url: string
    /**
     * Both popup sizes are strings, so convert them before calculating with them.
     */
    CAS_popup_height: string
    CAS_popup_width: string
    CROWD_Enable: boolean
    Layout_Login_Terms: string
    LDAP_Enable: boolean
  }
}

declare module '../platform/router' {
  interface Routes {
    blockstackValidate: true
    resetPassword: true
  }
}

declare module '../platform/reactivity' {
  interface Session {
    /**
     * Uses the type of the form states, so that a new state has to be added in one place only.
     */
    loginDefaultState: State
  }
}

declare module '../foundation/hooks' {
  // Only the first hook hands its callbacks an argument; the others just signal that something has
  // happened.
  interface Hooks {
    loginPageStateChange(state: State): void
    userConfirmationEmailRequested(): void
    userForgotPasswordEmailRequested(): void
    usernameSet(): void
    userPasswordReset(): void
    userRegistered(): void
  }
}
