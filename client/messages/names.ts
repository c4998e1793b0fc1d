import type { MessageRecord } from '../foundation/data/records'

declare module '../platform/methods' {
  interface Methods {
    followMessage(thread: { mid: string }): void
    getMessages(ids: string[]): MessageRecord[]
    reportMessage(id: string, reason: string): void
    unfollowMessage(thread: { mid: string }): void
  }
}
