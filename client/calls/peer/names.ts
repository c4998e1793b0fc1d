/*
 * Merges the call settings and the `webrtc` event into the types of other modules, so that uses of
 * them are type-checked; nothing here exists at run time.
 */
import type { Announcement, Candidate, Description, Received, Status } from './signals'

declare module '../../foundation/settings' {
  interface Settings {
    WebRTC_Enable_Channel: boolean
    WebRTC_Enable_Direct: boolean
    WebRTC_Enable_Private: boolean
    WebRTC_Servers: string
  }
}

interface SignalEvents {
  webrtc(type: string, signal: Received<Announcement | Candidate | Description | Status> & { room?: string }): void
}

declare module '../../foundation/network/streams' {
  interface RoomEvents extends SignalEvents {}
  interface UserEvents extends SignalEvents {}
}
