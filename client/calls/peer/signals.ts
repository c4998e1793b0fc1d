export const WEB_RTC_EVENTS = {
  WEB_RTC: 'webrtc',
  STATUS: 'status',
  CALL: 'call',
  JOIN: 'join',
  CANDIDATE: 'candidate',
  DESCRIPTION: 'description',
} as const

/** What a participant sends. */
export interface Media {
  audio?: boolean
  video?: boolean
  /** The screen, in place of the camera. */
  desktop?: boolean
}

/** A call or a join. A monitor only watches, and is answered privately. */
export interface Announcement {
  media?: Media
  monitor?: boolean
}

export interface Candidate {
  to: string
  candidate: Pick<RTCIceCandidate, 'candidate' | 'sdpMLineIndex' | 'sdpMid'>
}

export interface Description {
  to: string
  type: 'offer' | 'answer'
  /** When the sender made its connection. Of two offers that cross, the newer one wins. */
  ts: number
  media?: Media
  description: RTCSessionDescriptionInit
}

export interface Status {
  media: Media
  remoteConnections: { id: string; media: Media }[]
  /** The sender is hanging up. Whoever falls silent without it may come back. */
  hasLeft?: boolean
  /** When the sender entered the call, in the server's time. Of a user's pages only the newest stays in it. */
  since?: number
}

export type Received<Signal> = Signal & { from: string }
