import { ChatRoom } from '../foundation/data/collections'

/** What a room is streaming: a meeting ("call"), a livestream, or without a type somebody's camera. */
export interface StreamingOptions {
  type?: 'call' | 'livestream'
  id?: string
  url?: string
  thumbnail?: string
  isAudioOnly?: boolean
  /** Shown while there is no stream. */
  message?: string
}

/** Reactive. */
export const streamingOptionsOf = (rid = ''): StreamingOptions =>
  ChatRoom.findOne(rid, { fields: { streamingOptions: 1 } })?.streamingOptions ?? {}
