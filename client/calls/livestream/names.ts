/** A broadcast that the server has prepared at the video service. */
export interface BroadcastRecord {
  /** Names the media socket. */
  id: string
  stream: { id: string }
  broadcast: { id: string }
}

declare module '../../platform/methods' {
  interface Methods {
    getBroadcastStatus(of: { broadcastId: string }): string
    livestreamGet(room: { rid: string }): BroadcastRecord
    livestreamStreamStatus(of: { streamId: string }): string
    setBroadcastStatus(change: { broadcastId: string; status: 'complete' }): void
    setLivestreamStatus(change: { broadcastId: string; status: 'testing' | 'live' }): void
  }
}

declare module '../../foundation/settings' {
  interface Settings {
    Broadcasting_enabled: boolean
    Broadcasting_media_server_url: string
    Livestream_enabled: boolean
  }
}
