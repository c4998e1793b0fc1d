/*
 * Declares, for the type checker alone, the names that the message code adds to shared interfaces,
 * from server methods and settings to hooks and an endpoint. Each block merges into the interface
 * of the module at its path, so uses of that interface are checked against these types. The
 * imports make the file a module, which is what turns the blocks into additions to existing
 * modules. Nothing of it runs.
 */
import type { MessageRecord } from '../foundation/data/records'
import type { CustomEmoji } from './emoji/customEmoji'
import type { Receipt } from './receipts/Receipts'

declare module '../platform/methods' {
  interface Methods {
    actionLinkHandler(link: string, messageId: string): void
    followMessage(thread: { mid: string }): void
    getMessages(ids: string[]): MessageRecord[]
    getReadReceipts(query: { messageId: string }): Receipt[]
    reportMessage(id: string, reason: string): void
    unfollowMessage(thread: { mid: string }): void
  }
}

declare module '../foundation/settings' {
  interface Settings {
    AutoLinker: boolean
    AutoLinker_Email: boolean
    AutoLinker_Phone: boolean
    AutoLinker_StripPrefix: boolean
    AutoLinker_Urls_Scheme: boolean
    AutoLinker_Urls_TLD: boolean
    AutoLinker_Urls_www: boolean
    GoogleVision_Enable: boolean
    HexColorPreview_Enabled: boolean
    IssueLinks_Enabled: boolean
    IssueLinks_Template: string
    MapView_GMapsAPIKey: string
    Markdown_Headers: boolean
    Markdown_Marked_Breaks: boolean
    Markdown_Marked_GFM: boolean
    Markdown_Marked_Pedantic: boolean
    Markdown_Marked_SmartLists: boolean
    Markdown_Marked_Smartypants: boolean
    Markdown_Marked_Tables: boolean
    Markdown_SupportSchemesForLink: string
    Message_Read_Receipt_Store_Users: boolean
  }
}

declare module '../foundation/users/preferences' {
  interface Preferences {
    convertAsciiEmoji: boolean
    highlights: string[]
  }
}

declare module '../platform/reactivity' {
  // The key is a pattern, so "emoji_random_tada" is a number without being listed.
  interface Session {
    /** A cache buster that changes with a custom emoji's image. */
    [name: `emoji_random_${string}`]: number
  }
}

declare module '../foundation/hooks' {
  interface Hooks {
    setReaction(messageId: string, code: string): void
    unsetReaction(messageId: string, code: string): void
  }
}

declare module '../foundation/network/streams' {
  interface LoggedEvents {
    deleteEmojiCustom(change: { emojiData: CustomEmoji }): void
    updateEmojiCustom(change: { emojiData: CustomEmoji }): void
  }
}

/**
 * The key joins the HTTP method, a space and the path. The message pager adds its list endpoints
 * to this same interface, and TypeScript merges both.
 */
declare module '../foundation/network/rest' {
  interface Endpoints {
    'GET v1/emoji-custom.list': { emojis: { update: CustomEmoji[] } }
  }
}
