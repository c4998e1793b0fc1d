/*
 * Adds the server methods, permissions and hooks of threads and discussions to the shared
 * interfaces, so that their names and arguments are checked by type. It holds types only.
 */
import type { MessageRecord, RoomRecord, UserRecord } from '../foundation/data/records'

interface NewDiscussion {
  /** The parent room. */
  prid: string
  /** The message that it starts from. */
  pmid?: string
  t_name: string
  /** Its first message. */
  reply: string
  /** Usernames. */
  users: string[]
}

declare module '../platform/methods' {
  interface Methods {
    createDiscussion(discussion: NewDiscussion): RoomRecord
    getThreadMessages(thread: { tmid: string }): MessageRecord[]
    getThreadsList(page: { rid: string; limit: number; skip: number }): MessageRecord[]
  }
}

declare module '../foundation/users/permissions' {
  interface Permissions {
    'start-discussion': true
    'start-discussion-other-user': true
  }
}

declare module '../foundation/hooks' {
  interface Hooks {
    afterDiscussion(user: UserRecord | undefined, room: RoomRecord): void
    /**
     * The answer, or either part of it, may be left out, and the dialog then uses its own starting
     * values.
     */
    openDiscussionCreationScreen(): { parentChannel?: string; reply?: string } | undefined
  }
}
