/**
 * Extends three shared interfaces by declaration merging, so that this folder's server calls,
 * preferences and permissions are type-checked by name. Nothing here runs. The two request types
 * are the payloads of the pruning and mailing methods.
 */
interface PruneRequest {
  roomId: string
  oldest: Date
  latest: Date
  inclusive: boolean
  /**
   * Caps a single call. The caller repeats the same request as long as the returned count equals
   * this number.
   */
  limit: number
  excludePinned: boolean
  /** Spares the messages that lead to a discussion. */
  ignoreDiscussion: boolean
  filesOnly: boolean
  fromUsers: string[]
}

interface MailRequest {
  rid: string
  to_users: string[]
  /** Joined by commas. */
  to_emails: string
  subject: string
  messages: string[]
  language: string | null
}

declare module '../platform/methods' {
  interface Methods {
    /** Returns how many messages or files it has deleted. */
    cleanRoomHistory(request: PruneRequest): number
    mailMessages(request: MailRequest): void
    saveAudioNotificationValue(rid: string, sound: string): void
    saveDesktopNotificationDuration(rid: string, seconds: number): void
    /**
     * The value travels as text, so a switch arrives as "1" or "0".
     */
    saveNotificationSettings(rid: string, field: string, value: string): void
  }
}

declare module '../foundation/users/preferences' {
  interface Preferences {
    newMessageNotification: string
    notificationsSoundVolume: number
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'clean-channel-history': true
    'edit-privileged-setting': true
    'edit-room-retention-policy': true
    'mail-messages': true
    'set-react-when-readonly': true
    'set-readonly': true
  }
}
