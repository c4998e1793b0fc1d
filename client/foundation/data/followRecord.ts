import { onCleanup } from 'solid-js'
import type { Streamer } from '../network/streams'
import { CachedCollectionManager } from './cachedCollections'

/** Follows the record with this id on a stream, until the calling screen ends. A cut loses events, hence `reload`. */
export const followRecord = <R>(stream: Streamer, id: string, changed: (record: R) => void, reload: () => void) => {
  stream.on(id, changed)
  onCleanup(() => stream.removeListener(id, changed))
  onCleanup(CachedCollectionManager.onReconnect(reload))
}
