import { ReactiveVar } from '../platform/reactivity'

interface Media {
  audio: boolean
  video: boolean
}

/** What the rest of the client needs of a room's peer-to-peer call. */
export interface CallEngine {
  callInProgress: { get(): boolean }
  /** Whether the user is in the call. */
  active: { get(): boolean }
  startCall(media: Media): unknown
  joinCall(call: { media: Media }): unknown
}

/** The calls feature sets this to its lookup, which returns nothing for a room without calls. */
export const callEngines = new ReactiveVar<((rid: string) => CallEngine | undefined) | undefined>(undefined)

export const callEngineOf = (rid: string) => callEngines.get()?.(rid)
