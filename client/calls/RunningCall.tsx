import { Show } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import { t } from '../foundation/language/texts'
import { template } from '../platform/templates'
import { holdPage } from '../platform/upgrades'
import { Icon } from '../shell/look/Icon'
import './runningCall.css'

interface Running {
  rid: string
  /** Reactive. */
  isInSight(): boolean
  stop(): void
}

/** Stands above every page for as long as the user is in a call that the page doesn't show. Draw it at the page's end. */
export const RunningCall = template('runningCall', {
  setup: ({ rid }: Running) => {
    holdPage(() => t('Call_will_end'))
    return {
      name: () => roomTypes.nameOf(rid),
    }
  },
  view: ({ name }, call) => (
    <Show when={!call.isInSight()}>
      <section class="pn-running-call" aria-label={t('Running_call')}>
        <Icon name="phone" />
        <span class="pn-line">{name()}</span>
        <button type="button" class="pn-button pn-button--danger pn-button--small" onClick={() => call.stop()}>
          <Icon name="stop" />
          {t('Stop')}
        </button>
      </section>
    </Show>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    runningCall: typeof RunningCall
  }
}
