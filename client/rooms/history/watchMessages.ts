import { getOwner, onCleanup } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { Emitter } from '../../platform/emitter'
import type { Selector } from '../../platform/store/selector'

interface Watcher {
  /** A new or changed message, already decrypted. It is reported whether or not the room's own list keeps it. */
  changed?(message: MessageRecord): void
  /** Selects messages that the server has deleted. Emptying the room for a jump is not a deletion. */
  deleted?(selector: Selector): void
}

const watchers = new Emitter()

/** Watches an open room's messages until the calling view is destroyed or the returned function is called. */
export const watchMessages = (rid: string, watcher: Watcher) => {
  const stop = watchers.on(rid, (notify: (watcher: Watcher) => void) => notify(watcher))
  if (getOwner()) onCleanup(stop)
  return stop
}

export const notifyWatchers = (rid: string, notify: (watcher: Watcher) => void) => watchers.emit(rid, notify)
