import type { MessageRecord, RoomRecord, UserRecord, UserRef } from '../foundation/data/records'
import type { Outgoing } from './composer/slashCommand'

/** A stretch of a room's history. */
export interface HistoryPage {
  messages?: MessageRecord[]
  unreadNotLoaded?: number
  firstUnread?: MessageRecord
  moreBefore?: boolean
  moreAfter?: boolean
}

declare module '../platform/methods' {
  interface Methods {
    createDirectMessage(username: string): { rid: string }
    getChannelTokenpass(rid: string): { tokens?: unknown[] }
    getRoomByTypeAndName(type: string, name: string): RoomRecord
    getRoomRoles(rid: string): { rid: string; u: UserRef; roles: string[] }[]
    hideRoom(rid: string): void
    joinRoom(rid: string, code?: string): boolean
    leaveRoom(rid: string): void
    openRoom(rid: string): void
    toggleFavorite(rid: string, favourite: boolean): void
    unreadMessages(first: { _id: string } | null, rid?: string): void

    getSingleMessage(id: string): MessageRecord | undefined
    loadHistory(rid: string, end: Date | undefined, limit: number, lastSeen?: Date): HistoryPage
    loadMissedMessages(rid: string, since: Date): MessageRecord[] | false
    loadNextMessages(rid: string, end: Date, limit: number): HistoryPage
    loadSurroundingMessages(message: { _id: string; rid: string }, limit: number): HistoryPage | false

    deleteMessage(message: { _id: string }): void
    sendMessage(message: Outgoing): MessageRecord
    setReaction(emoji: string, messageId: string): void
    updateMessage(message: Outgoing): void

    /** An empty form registers a guest, who gets a token to log in with; anybody else gets their id. */
    registerUser(form: Record<string, string | undefined>): string | { token: string }
    setUserActiveStatus(userId: string, active: boolean): void
    spotlight(
      text: string,
      exceptions: (string | undefined)[] | null,
      wanted: { users?: boolean; rooms?: boolean },
      rid?: string,
    ): { users: UserRecord[]; rooms: RoomRecord[] }
  }
}
