import { onCleanup } from 'solid-js'
import type { EventName, Listener, Streamer, Streams } from '../network/streams'
import { CachedCollectionManager } from './cachedCollections'

/** Follows the record with this id on a stream, until the calling screen ends. A cut loses events, hence `reload`. */
export const followRecord = <Name extends keyof Streams>(
  stream: Streamer<Name>,
  id: EventName<Name>,
  changed: Listener<Streams[Name][EventName<Name>]>,
  reload: () => void,
) => {
  stream.on(id, changed)
  onCleanup(() => stream.removeListener(id, changed))
  onCleanup(CachedCollectionManager.onReconnect(reload))
}
