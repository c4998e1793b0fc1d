/*
 * Types the server methods for calls and the event that announces one by merging them into
 * interfaces of other modules, so that a wrong name or argument fails at compile time.
 */
import type { UserRef } from '../../foundation/data/records'

export interface CallRef {
  rid: string
  callId: string
}

/** What the caller tells the other members of the room. */
export interface CallStarted extends CallRef {
  startedBy: Pick<UserRef, '_id' | 'username' | 'name'>
}

declare module '../../platform/methods' {
  interface Methods {
    hangupCall(call: CallRef): void
    joinCall(call: CallRef): void
    pingCall(call: CallRef): void
    startCall(room: { rid: string }): { id: string }
  }
}

declare module '../../foundation/network/streams' {
  interface UserEvents {
    'vylo-call-started'(call: CallStarted): void
  }
}
