import { onCleanup } from 'solid-js'
import type { EventName, Listener, Streamer, Streams } from '../foundation/network/streams'
import { autorun, computed, nonreactive } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { latest } from '../platform/requests'

/**
 * Listens for as long as the screen lasts. `catchUp` asks for what happened before: it runs once events arrive, so that
 * nothing falls in between, and again after the connection was cut.
 */
export const followStream = <Name extends keyof Streams, Event extends EventName<Name>>(
  stream: Streamer<Name>,
  event: Event,
  listener: Listener<Streams[Name][Event]>,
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
