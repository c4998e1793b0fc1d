/** The server's documents as the client reads them. An absent list counts as empty, an absent flag as false. */

export interface UserRef {
  _id: string
  username?: string
  name?: string
}

export interface Reaction {
  usernames: string[]
  /** Their display names in the same order, where the server keeps them. */
  names?: string[]
}

/** A URL in a message, with what the server has learned about it. */
export interface UrlEntry {
  url: string
  parsedUrl?: { host?: string; protocol?: string }
  headers?: { contentType?: string }
  /** The page's Open Graph, Twitter card and oEmbed data. */
  meta?: Record<string, string | undefined>
  /** The text from which the URL was made. */
  source?: string
  collapsed?: boolean
  _overrideTemplate?: string
}

export interface ActionLink {
  label?: string
  i18nLabel?: string
  icon?: string
  /** Names the client's handler, which gets `params`. */
  method_id?: string
  params?: unknown
}

export interface ImageLabel {
  label?: string
  bgColor?: string
  fontColor?: string
}

/** A message's attachment: a quoted message, a file, or a card from an integration. */
export interface AttachmentRecord {
  pretext?: string
  /** The fields that use message formatting. */
  mrkdwn_in?: string[]
  /** One of our colour names, any CSS colour, or "none" for no border. */
  color?: string
  author_name?: string
  author_link?: string
  author_icon?: string
  ts?: Date
  /** Leads to the quoted message. */
  message_link?: string
  title?: string
  title_link?: string
  title_link_download?: boolean
  collapsed?: boolean
  thumb_url?: string
  text?: string
  image_url?: string
  image_type?: string
  /** A tiny copy of the picture: PNG in Base64. */
  image_preview?: string
  image_dimensions?: { width?: number; height?: number }
  /**
   * This and the next four are what image recognition has found. While it is off, the texts that it once gave stay texts
   * and are not shown.
   */
  labels?: (string | ImageLabel)[]
  safeSearch?: { adult?: boolean; violence?: boolean }
  colors?: string[]
  logos?: string[]
  faces?: Partial<Record<'joy' | 'sorrow' | 'anger' | 'surprise', boolean>>[]
  audio_url?: string
  audio_type?: string
  video_url?: string
  video_type?: string
  description?: string
  /** Of `text` and `description`, by language. */
  translations?: Record<string, string>
  type?: string
  fields?: AttachmentField[]
  actions?: AttachmentAction[]
  button_alignment?: string
  attachments?: AttachmentRecord[]
}

export interface AttachmentField {
  title?: string
  value?: string | number
  /** Half width, so that two fit side by side. */
  short?: boolean
  type?: string
}

export interface AttachmentAction {
  type?: string
  text?: string
  image_url?: string
  url?: string
  /** The message that the button sends as the user. */
  msg?: string
  msg_in_chat_window?: boolean
  msg_processing_type?: string
}

export interface MessageRecord {
  _id: string
  rid: string
  msg: string
  ts: Date
  u: UserRef
  /** Type of a system or special message; a plain message has none. */
  t?: string
  _updatedAt?: Date
  /** Shown instead of the sender's own, by bots and integrations. */
  alias?: string
  avatar?: string
  emoji?: string
  bot?: boolean | Record<string, unknown>
  groupable?: boolean
  /** The key of a warning about it. */
  alert?: string
  /** In a system message about an added or removed role. */
  role?: string
  editedAt?: Date
  editedBy?: UserRef
  /** The thread that this replies in. */
  tmid?: string
  tcount?: number
  tlm?: Date
  replies?: string[]
  /** The discussion that was made from this message. */
  drid?: string
  dcount?: number
  dlm?: Date
  reactions?: Record<string, Reaction>
  attachments?: AttachmentRecord[]
  file?: { _id: string; name: string; type: string }
  urls?: UrlEntry[]
  mentions?: UserRef[]
  channels?: { _id: string; name: string }[]
  pinned?: boolean
  starred?: { _id: string }[]
  actionLinks?: Record<string, ActionLink>
  blocks?: unknown[]
  translations?: Record<string, string>
  e2e?: 'pending' | 'done'
  /** Visible to this user only. */
  private?: boolean
  sentByEmail?: boolean
  /** Longitude and latitude. */
  location?: { type?: 'Point'; coordinates: [number, number] }
  unread?: boolean
  _hidden?: boolean

  /** An optimistic local copy, until the server's version arrives. */
  temp?: boolean
  /** What `msg` held before it was decrypted here. */
  cipherText?: string
}

/** The tokens that a user must hold to join a room. A balance is the minimum, as it was typed. */
export interface TokenpassRequirement {
  require: 'all' | 'any'
  tokens: { token: string; balance: string }[]
}

export interface RoomRecord {
  _id: string
  /** "c" public channel, "p" private group, "d" direct conversation, "l" customer service. */
  t: string
  /** Used in URLs. For a direct conversation, the other user's username. */
  name?: string
  fname?: string
  u?: UserRef
  ts?: Date
  _updatedAt?: Date
  lm?: Date
  lastMessage?: MessageRecord
  msgs?: number
  usersCount?: number
  usernames?: string[]
  topic?: string
  description?: string
  announcement?: string
  announcementDetails?: { callback?: string; style?: string }
  ro?: boolean
  reactWhenReadOnly?: boolean
  muted?: string[]
  unmuted?: string[]
  sysMes?: string[] | boolean
  archived?: boolean
  broadcast?: boolean
  joinCodeRequired?: boolean
  encrypted?: boolean
  e2eKeyId?: string
  /** The room that a discussion belongs to. */
  prid?: string
  default?: boolean
  /** False if members may not leave. */
  cl?: boolean
  streamingOptions?: Record<string, unknown>
  jitsiTimeout?: Date
  retention?: {
    enabled?: boolean
    overrideGlobal?: boolean
    maxAge?: number
    excludePinned?: boolean
    filesOnly?: boolean
  }
  tokenpass?: TokenpassRequirement
  /** Of a customer's conversation: the visitor, the agent, its tags and its custom fields. */
  v?: UserRef
  servedBy?: UserRef
  tags?: string[]
  livechatData?: Record<string, string>
  open?: boolean
}

export interface SubscriptionRecord {
  _id: string
  rid: string
  t: string
  name: string
  fname?: string
  u: UserRef
  ts?: Date
  _updatedAt?: Date
  /** Shown in the sidebar. */
  open?: boolean
  alert?: boolean
  unread?: number
  userMentions?: number
  groupMentions?: number
  tunread?: string[]
  /** Last seen: what came later is unread. */
  ls?: Date
  f?: boolean
  archived?: boolean
  roles?: string[]
  prid?: string
  E2EKey?: string
  ignored?: string[]
  blocked?: boolean
  blocker?: boolean
  hideUnreadStatus?: boolean
  unreadAlert?: 'default' | 'all' | 'mentions' | 'nothing'
  disableNotifications?: boolean
  muteGroupMentions?: boolean
  audioNotifications?: string
  audioNotificationValue?: string
  desktopNotifications?: string
  desktopNotificationDuration?: number
  mobilePushNotifications?: string
  emailNotifications?: string
  autoTranslate?: boolean
  autoTranslateLanguage?: string

  /** Copied from the room, so that the sidebar sorts and shows one record. */
  lastMessage?: MessageRecord
  lm?: Date
  streamingOptions?: Record<string, unknown>
  lowerCaseName?: string
  lowerCaseFName?: string
}

export type Status = 'online' | 'away' | 'busy' | 'offline'

export interface UserRecord {
  _id: string
  username?: string
  name?: string
  status?: Status
  statusText?: string
  statusDefault?: Status
  statusConnection?: Status
  utcOffset?: number
  emails?: { address: string; verified: boolean }[]
  phone?: { phoneNumber: string }[]
  /** Global ones; those of a room are in its subscription. */
  roles?: string[]
  /** `livestream` is there once the user has let the server broadcast for them. */
  settings?: { preferences?: Record<string, unknown>; livestream?: object }
  language?: string
  customFields?: Record<string, unknown>
  services?: { tokenpass?: object; totp?: { enabled?: boolean }; password?: { bcrypt?: string } }
  requirePasswordChange?: boolean
  setRandomPassword?: boolean
  /** A translation key. */
  requirePasswordChangeReason?: string
  active?: boolean
  /** Why they want to join, where new users must be approved. */
  reason?: string
  type?: string
  /** Route name, "/" and room name. */
  defaultRoom?: string
  lastLogin?: Date | string
  createdAt?: Date | string
  _updatedAt?: Date
}

export interface SettingRecord {
  _id: string
  value: unknown
  /** Of a colour: "expression" if the value names another one. */
  editor?: string
  _updatedAt?: Date
}

export interface PermissionRecord {
  _id: string
  roles?: string[]
  /** Set on a permission that guards a single setting. */
  level?: 'settings'
  group?: string
  section?: string
  settingId?: string
  _updatedAt?: Date
}

export interface RoleRecord {
  _id: string
  name: string
  description?: string
  /** Whether the role is stored on the user record or on a room subscription. */
  scope?: 'Users' | 'Subscriptions'
  mandatory2fa?: boolean
  protected?: boolean
}
