/*
 * Adds the names that the shell works with to interfaces of other modules, through TypeScript's
 * declaration merging. Everything here is types, so nothing runs: an entry lets the compiler check
 * a name and its shape, but doesn't create the method, setting or route behind it. The imports
 * also make this a module, without which `declare module` could not extend modules given by a
 * relative path.
 */
import type { RoomRecord, UserRecord } from '../foundation/data/records'
import type { Preferences } from '../foundation/users/preferences'
import type { TemplateName } from '../platform/templates'
import type { ToolbarButtons } from './embedding/externalCommands'
import type { Question } from './overlays/modal'
import type { MissingRoom } from './pages/RoomNotFound'
import type { SoundRecord } from './sounds'
import type { Entry } from './widgets/PopupList'

/**
 * Return types are written as the plain value, although `realtime.call` gives a promise, as its
 * use in `userPresence.ts` shows.
 */
declare module '../platform/methods' {
  interface Methods {
    afterVerifyEmail(): void
    getRoomById(rid: string): RoomRecord
    listCustomSounds(): SoundRecord[]
    logoutCleanUp(user: UserRecord): void
    readMessages(rid: string): void
    /** Without a user id, these two change the caller's own picture. */
    resetAvatar(userId?: string): void
    /**
     * The content type may be undefined but can't be left out, because the service comes after it.
     */
    setAvatarFromService(blob: string, contentType: string | undefined, service: string, userId?: string): void
    /**
     * `Partial` lets a caller pass just the preferences to change. The language is added here
     * because it is accepted along with them.
     */
    saveUserPreferences(chosen: Partial<Preferences> & { language?: string }): boolean
    setUserStatus(status: string | undefined, text?: string): void
    'UserPresence:away'(userId: string): void
    'UserPresence:online'(userId: string): void
    userSetUtcOffset(hours: number): void
  }
}

/**
 * These keys have to match the ids of the settings exactly, including their uneven use of
 * capitals, as in `Accounts_iframe_url` and `Accounts_Iframe_api_url`.
 */
declare module '../foundation/settings' {
  interface Settings {
    Accounts_EmailVerification: boolean
    Accounts_Iframe_api_method: string
    Accounts_Iframe_api_url: string
    Accounts_iframe_enabled: boolean
    Accounts_iframe_url: string
    Accounts_TwoFactorAuthentication_Enabled: boolean
    Custom_Script_Logged_In: string
    Custom_Script_Logged_Out: string
    Custom_Script_On_Logout: string
    FileUpload_MediaTypeWhiteList: string
    Iframe_Integration_receive_enable: boolean
    Iframe_Integration_receive_origin: string
    Iframe_Integration_send_enable: boolean
    Iframe_Integration_send_target_origin: string
    Language: string
    Layout_Home_Body: string
    Layout_Home_Title: string
    Layout_Legal_Notice: string
    Layout_Privacy_Policy: string
    Layout_Terms_of_Service: string
    Show_Setup_Wizard: 'pending' | 'in_progress' | 'completed'
    Site_Name: string
  }
}

declare module '../foundation/users/preferences' {
  interface Preferences {
    dontAskAgainList: Question[]
    enableAutoAway: boolean
    hideUsernames: boolean
    idleTimeLimit: number
    unreadAlert: boolean
  }
}

/**
 * Serves as a set of route names: the value is `true` throughout, so the information is in the
 * keys.
 */
declare module '../platform/router' {
  interface Routes {
    customer: true
    home: true
    index: true
    'legal-notice': true
    login: true
    'privacy-policy': true
    'room-not-found': true
    'setup-wizard': true
    'terms-of-service': true
  }
}

declare module '../platform/reactivity' {
  interface Session {
    Accounts_EmailVerification_Warning: boolean
    /**
     * These three are also keys of `Settings` above, so renaming one there means renaming it here.
     */
    cmsPage: 'Layout_Terms_of_Service' | 'Layout_Privacy_Policy' | 'Layout_Legal_Notice'
    customer: string
    'flex-nav-data': object
    'flex-nav-template': TemplateName
    forceLogin: boolean
    isMenuOpen: boolean
    /** The room shown last, even while another page is open. It is the room to go back to, and its call continues. */
    openedRoom: string
    /** The room on the screen; none while another page is shown. */
    shownRoom: string
    roomNotFound: MissingRoom
    toolbarButtons: ToolbarButtons
    /**
     * Either a count or a text, so check the type before calculating with it.
     */
    unread: number | string
  }
}

declare module '../foundation/hooks' {
  interface Hooks {
    'focus-composer'(): void
    'search-shortcut'(): void
    /** Only when the user asks for it, unlike `afterLogoutCleanUp`. */
    userLogsOut(): void
    userAvatarSet(service: string): void
  }
}

/**
 * Both events wrap the record in an object, so a handler has to unpack `soundData` first.
 */
declare module '../foundation/network/streams' {
  interface PublicEvents {
    deleteCustomSound(change: { soundData: SoundRecord }): void
    updateCustomSound(change: { soundData: SoundRecord }): void
  }
}

/**
 * A key joins the HTTP verb and the path with a space. Both answers carry `items` in the entry
 * type of `PopupList`.
 */
declare module '../foundation/network/rest' {
  interface Endpoints {
    'GET v1/rooms.autocomplete.channelAndPrivate': { items: Entry[] }
    'GET v1/users.autocomplete': { items: Entry[] }
  }
}
