/*
 * Draws the state of the server connection in two forms, both fed by `realtime.status()`. A
 * visible paragraph names every state but `connected`, counts down while the client waits, and
 * offers a button to try at once. A second text, with the role `status`, changes only between lost
 * and back. One effect runs the countdown, and another remembers that the connection was lost.
 */
import { onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { autorun, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'

/** Shows that the server is unreachable, and when the client will retry. */
export const Status = template('status', {
  setup: () => {
    const seconds = new ReactiveVar(0)

    autorun(() => {
      const { status, retryTime = 0 } = realtime.status()
      if (status !== 'waiting') return
      // Rounded, but at least 1: with 400 ms left, or with the time already past, it still says
      // one second rather than zero or less.
      const count = () => seconds.set(Math.max(1, Math.round((retryTime - Date.now()) / 1000)))
      count()
      const timer = setInterval(count, 500)
      // Runs before the effect does so again, so a change of status stops the old timer before
      // another may start.
      onCleanup(() => clearInterval(timer))
    })

    // Once true it stays so. Until then `heard` is empty, so the first connection after the page
    // loads isn't announced as a return.
    const wasLost = new ReactiveVar(false)
    autorun(() => {
      if (['waiting', 'offline'].includes(realtime.status().status)) wasLost.set(true)
    })

    return {
      status: () => realtime.status().status,
      seconds: () => seconds.get(),
      /** Only that the connection has gone, and that it is back: each try would interrupt. */
      heard() {
        if (!wasLost.get()) return ''
        return t(realtime.status().status === 'connected' ? 'connection_status_connected' : 'connection_status_failed')
      },
    }
  },
  view: ({ status, seconds, heard }) => (
    <>
      <span class="pn-heard" role="status">
        {heard()}
      </span>
      <Show when={status() !== 'connected'}>
        <p translate="no">
          <span class="pn-line">
            {t(`connection_status_${status()}`)}
            {status() === 'waiting' && ` ${t('connection_status_reconnect_in', { count: seconds() })}`}
          </span>
          <Show when={['waiting', 'offline'].includes(status())}>
            <button type="button" onClick={() => realtime.connect()}>
              {t(`connection_status_try_now_${status()}`)}
            </button>
          </Show>
        </p>
      </Show>
    </>
  ),
})
