import type { MessageRecord } from '../foundation/data/records'

declare module '../platform/methods' {
  interface Methods {
    pinMessage(message: MessageRecord): void
    unpinMessage(message: MessageRecord): void
    /** `starred` is the user's id to star the message, and false to remove the star. */
    starMessage(message: Omit<MessageRecord, 'starred'> & { starred: string | false }): void
    snippetMessage(message: MessageRecord, fileName?: string): void
  }
}

declare module '../foundation/settings' {
  interface Settings {
    Message_AllowPinning: boolean
    Message_AllowSnippeting: boolean
    Message_AllowStarring: boolean
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'pin-message': true
  }
}

declare module '../platform/router' {
  interface Routes {
    snippetView: true
  }
}

declare module '../foundation/data/records' {
  interface MessageRecord {
    snippeted?: boolean
    /** The file name of a snippet, also in the notice that announces it. */
    snippetName?: string
    /** In that notice, the id of the snippet. */
    snippetId?: string
  }
}

declare module '../foundation/network/rest' {
  interface Endpoints {
    'GET v1/chat.getSnippetedMessageById': { message: unknown }
  }
}
