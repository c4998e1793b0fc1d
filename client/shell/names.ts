import type { RoomRecord, UserRecord } from '../foundation/data/records'

declare module '../platform/methods' {
  interface Methods {
    afterVerifyEmail(): void
    getRoomById(rid: string): RoomRecord
    logoutCleanUp(user: UserRecord): void
    readMessages(rid: string): void
    saveUserPreferences(chosen: Record<string, unknown>): boolean
    setUserStatus(status: string | undefined, text?: string): void
    'UserPresence:away'(): void
    'UserPresence:online'(): void
    'UserPresence:setDefaultStatus'(status: string): void
    userSetUtcOffset(hours: number): void
  }
}
