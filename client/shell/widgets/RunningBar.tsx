import { Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import type { IconName } from '../../foundation/icons'
import { drawAtEnd, template } from '../../platform/templates'
import { holdPage } from '../../platform/upgrades'
import { Icon } from '../look/Icon'
import './runningBar.css'

/** What goes on in a room while the user looks elsewhere, such as a call. */
interface Running {
  rid: string
  icon: IconName
  label: string
  /** Reactive. */
  isInSight(): boolean
  stop(): void
  stopLabel: string
  /** What the end of the page ends, in a sentence. */
  loss: string
}

const RunningBar = template('runningBar', {
  setup: ({ rid, loss }: Running) => {
    holdPage(() => loss)
    return { name: () => roomTypes.nameOf(rid) }
  },
  view: ({ name }, running) => (
    <Show when={!running.isInSight()}>
      <section class="pn-running" aria-label={running.label}>
        <Icon name={running.icon} />
        <span class="pn-line">{name()}</span>
        <button type="button" class="pn-button pn-button--danger pn-button--small" onClick={() => running.stop()}>
          <Icon name="stop" />
          {running.stopLabel}
        </button>
      </section>
    </Show>
  ),
})

/** Stands above every page that doesn't show what runs, until the returned function is called. */
export const showRunning = (running: Running) => drawAtEnd(RunningBar.templateName, running)

declare module '../../platform/templates' {
  interface Templates {
    runningBar: typeof RunningBar
  }
}
