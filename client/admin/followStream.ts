import { onCleanup } from 'solid-js'
import type { Streamer } from '../foundation/network/streams'
import { autorun, computed, nonreactive } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { latest } from '../platform/requests'

/**
 * Listens for as long as the screen lasts. `catchUp` asks for what happened before: it runs once events arrive, so that
 * nothing falls in between, and again after the connection was cut.
 */
export const followStream = <T>(
  stream: Streamer,
  event: string,
  listener: (value: T) => void,
  catchUp?: () => void,
) => {
  const ready = stream.on(event, listener).catch(() => {})
  onCleanup(() => stream.removeListener(event, listener))
  const listening = latest(() => ready)
  const connected = computed(() => realtime.status().connected)
  autorun(() => {
    if (connected()) nonreactive(listening.run).then(catchUp)
  })
}
