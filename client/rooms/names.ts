/*
 * Describes history pages, bulk deletions and uploads, and merges the names that rooms use into
 * interfaces owned by the platform and foundation modules. Through these `declare module` blocks,
 * method calls, settings, preferences, permissions, session keys, hooks and streams are checked by
 * the compiler against one list of names and types. None of it exists at run time, so it can't
 * catch a server that answers differently.
 */
import type { CommandCall, PreviewItem, Previews } from '../foundation/chat/slashCommands'
import type { MessageRecord, RoomRecord, Status, UserRecord, UserRef } from '../foundation/data/records'
import type { Outgoing } from './composer/slashCommand'

/**
 * Each field is optional, so a reader has to cope with a page that has no messages or doesn't say
 * whether there are more on either side.
 */
export interface HistoryPage {
  messages?: MessageRecord[]
  unreadNotLoaded?: number
  firstUnread?: MessageRecord
  moreBefore?: boolean
  moreAfter?: boolean
}

export interface BulkDeletion {
  /**
   * Query operators with their dates: `{ $gt: new Date(0) }` matches whatever was sent after the
   * start of 1970.
   */
  ts: Record<string, Date>
  excludePinned?: boolean
  ignoreDiscussion?: boolean
  users?: string[]
}

/** An upload in progress, or a failed one. */
export interface UploadEntry {
  id: string
  rid: string
  name: string
  percentage: number
  /** All its bytes have arrived: it is too late to cancel. */
  isUploaded?: boolean
  isPosted?: boolean
  error?: string
}

/**
 * Parameters are listed in the order in which a call passes them. The stubs in `registerMethods`
 * receive the same arguments, so a changed signature has to be followed there.
 */
declare module '../platform/methods' {
  interface Methods {
    archiveRoom(rid: string): void
    createDirectMessage(username: string): { rid: string }
    eraseRoom(rid: string): void
    getChannelTokenpass(rid: string): { tokens?: unknown[] }
    /**
     * The type is only a claim about the answer: `fetchRoom` still passes it through `checkRoom`,
     * and throws if that returns nothing.
     */
    getRoomByTypeAndName(type: string, name: string): RoomRecord
    getRoomRoles(rid: string): { rid: string; u: UserRef; roles: string[] }[]
    getUserStatusText(userId: string): string | undefined
    hideRoom(rid: string): void
    joinRoom(rid: string, code?: string): boolean
    leaveRoom(rid: string): void
    openRoom(rid: string): void
    toggleFavorite(rid: string, favourite: boolean): void
    unarchiveRoom(rid: string): void
    unreadMessages(first: { _id: string } | null, rid?: string): void

    /**
     * May be answered with nothing, on which `getPermaLink` throws `message-not-found`.
     */
    getSingleMessage(id: string): MessageRecord | undefined
    loadHistory(rid: string, end: Date | undefined, limit: number, lastSeen?: Date): HistoryPage
    /**
     * The answer can be `false` in place of a list, so test it before looping over it.
     */
    loadMissedMessages(rid: string, since: Date): MessageRecord[] | false
    loadNextMessages(rid: string, end: Date, limit: number): HistoryPage
    loadSurroundingMessages(message: { _id: string; rid: string }, limit: number): HistoryPage | false

    deleteMessage(message: { _id: string }): void
    executeSlashCommandPreview(call: CommandCall, item: PreviewItem): void
    getSlashCommandPreviews(call: CommandCall): Previews | undefined
    sendMessage(message: Outgoing): MessageRecord
    setReaction(emoji: string, messageId: string): void
    /**
     * The stub does nothing when `msg` equals the stored text, so a change to other fields alone
     * shows only once the server has made it.
     */
    updateMessage(message: Outgoing): void

    /** An empty form registers a guest and returns a login token. Otherwise returns the new user's id. */
    registerUser(form: Record<string, string | undefined>): string | { token: string }
    setUserActiveStatus(userId: string, active: boolean): boolean
    spotlight(
      text: string,
      exceptions: (string | undefined)[] | null,
      wanted: { users?: boolean; rooms?: boolean },
      rid?: string,
    ): { users?: UserRecord[] | null; rooms?: RoomRecord[] | null }
  }
}

/**
 * The keys are the server's own setting ids and have to match them letter by letter, as the
 * compiler can't tell a misspelt one.
 */
declare module '../foundation/settings' {
  interface Settings {
    Accounts_AllowAnonymousWrite: boolean
    API_Embed: boolean
    API_EmbedDisabledFor: string
    API_Tokenpass_URL: string
    AutoTranslate_Enabled: boolean
    Chatops_Username: string
    FileUpload_Enabled: boolean
    Hide_System_Messages: string[]
    InternalHubot_Username: string
    Katex_Dollar_Syntax: boolean
    Katex_Enabled: boolean
    Katex_Parenthesis_Syntax: boolean
    Markdown_Parser: 'original' | 'marked' | 'disabled'
    Message_AllowConvertLongMessagesToAttachment: boolean
    Message_AllowUnrecognizedSlashCommand: boolean
    Message_GroupingPeriod: number
    Message_MaxAllowedSize: number
    Message_Read_Receipt_Enabled: boolean
    Message_ShowFormattingTips: boolean
    RetentionPolicy_AppliesToChannels: boolean
    RetentionPolicy_AppliesToDMs: boolean
    RetentionPolicy_AppliesToGroups: boolean
    RetentionPolicy_Enabled: boolean
    RetentionPolicy_ExcludePinned: boolean
    RetentionPolicy_FilesOnly: boolean
    RetentionPolicy_MaxAge_Channels: number
    RetentionPolicy_MaxAge_DMs: number
    RetentionPolicy_MaxAge_Groups: number
    SlackBridge_Enabled: boolean
    Threads_enabled: boolean
    UI_DisplayRoles: boolean
    UI_Show_top_navbar_embedded_layout: boolean
  }
}

/**
 * A key is also the last part of a path in the user's record: `saveUserPreferences` writes
 * `messageViewMode` to `settings.preferences.messageViewMode`.
 */
declare module '../foundation/users/preferences' {
  interface Preferences {
    autoImageLoad: boolean
    collapseMediaByDefault: boolean
    hideAvatars: boolean
    hideFlexTab: boolean
    hideRoles: boolean
    /**
     * With 2, the compact list, replies are left out of the room's list.
     */
    messageViewMode: number
    saveMobileBandwidth: boolean
    sendOnEnter: 'normal' | 'alternative' | 'desktop'
    useEmojis: boolean
  }
}

/**
 * The values are all the literal `true`, which makes this a set of names: only the keys carry
 * information.
 */
declare module '../foundation/users/permissions' {
  interface Permissions {
    'archive-room': true
    'create-c': true
    'create-d': true
    'create-p': true
    'edit-room': true
    'preview-c-room': true
    'remove-user': true
    'unarchive-room': true
    'view-outside-room': true
  }
}

/**
 * The template keys give each room an entry of its own. A key that is kept in a variable needs `as
 * const`, as in `createMessageSelection`, or it widens to `string` and no longer matches its
 * pattern.
 */
declare module '../platform/reactivity' {
  interface Session {
    /** Whether the user's own key is unlocked, and the rooms are known. */
    e2eReady: boolean
    /** By room id. Set while its encryption is being switched, to whether it is switched on. */
    [room: `encrypting_${string}`]: boolean
    /** By room id. Unset while the conversation is on the record. */
    [room: `offTheRecord_${string}`]: 'establishing' | 'established'
    /** By room id. Changes whenever a key of the room has been loaded. */
    [room: `roomKeys_${string}`]: string
    /**
     * One list serves all rooms, and the `rid` of an entry tells where it belongs.
     */
    uploading: UploadEntry[]
    /** By room id. Set while a panel lets the user select messages there. */
    [room: `selectedMessages_${string}`]: string[]
  }
}

/**
 * A hook that returns a message hands on a value: `updateMessage` goes on with what
 * `beforeSaveMessage` returns. One that returns a promise, such as `onClientMessageReceived`, is
 * run through `promises` and awaited. Those that return nothing only announce something.
 */
declare module '../foundation/hooks' {
  interface Hooks {
    afterSaveMessage(message: MessageRecord): void
    beforeSaveMessage(message: MessageRecord): MessageRecord
    onClientBeforeSendMessage(message: Outgoing): Promise<Outgoing>
    onClientMessageReceived(message: MessageRecord): Promise<MessageRecord>
    /** The one hook that a room's announcement may name. */
    openBroadcast(rid: string): void
    'pick-emoji'(request: { source: Element; pick(name: string): void }): void
    roomTopicChanged(room: RoomRecord | undefined): void
    streamMessage(message: MessageRecord): void
    streamNewMessage(message: MessageRecord): void
    userStatusManuallySet(status: Status | undefined): void

    archiveRoom(room: RoomRecord): void
    roomAnnouncementChanged(room: RoomRecord): void
    roomAvatarChanged(room: RoomRecord): void
    roomCodeChanged(room: RoomRecord): void
    roomNameChanged(room: Pick<RoomRecord, '_id' | 'name'>): void
    roomTypeChanged(room: RoomRecord): void
    unarchiveRoom(room: RoomRecord): void
  }
}

declare module '../foundation/network/streams' {
  interface RoomEvents {
    deleteMessage(message: { _id: string }): void
    deleteMessageBulk(deletion: BulkDeletion & { rid: string }): void
    typing(name: string | undefined, typing: boolean): void
  }
  interface UserEvents {
    message(message: MessageRecord): void
  }
  // Here the name of the event is itself a room's id, so a stream has one signature for whichever
  // id is asked for, unlike the fixed event names above.
  interface Streams {
    'room-data-observer': { [rid: string]: (room: RoomRecord) => void }
    'room-messages': { [rid: string]: (message: MessageRecord) => void }
  }
}
