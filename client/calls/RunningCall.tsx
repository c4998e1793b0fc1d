import { onCleanup, Show } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import { t } from '../foundation/language/texts'
import { drawAtEnd, template } from '../platform/templates'
import { holdPage } from '../platform/upgrades'
import { Icon } from '../shell/look/Icon'
import { confirm } from '../shell/overlays/confirm'
import { popout } from '../shell/popout/popout'
import './runningCall.css'

/** A call or a conference that the user is in. */
interface Running {
  rid: string
  /** Reactive. */
  isInSight(): boolean
  stop(): void
}

/** There is one microphone and one camera, so there is one call at a time. */
let running: Running | undefined

const isBroadcasting = () => popout.context?.streamStatus.get() === 'broadcasting'

/** What entering a call would end, in words: a broadcast, and any call but the one that `stop` ends. */
export const endOfOther = (stop?: Running['stop']) =>
  [
    isBroadcasting() && t('Broadcast_will_end'),
    running && running.stop !== stop && t('Ends_call_%s', roomTypes.nameOf(running.rid)),
  ]
    .filter(Boolean)
    .join(' ')

export const agreesToEndOther = async (stop: Running['stop']) => {
  const text = endOfOther(stop)
  return !text || confirm({ text })
}

/** What ends, in words, if the floating window takes something else. A call also ends one outside it. */
export const endOfWindow = (isForCall = false) =>
  endOfOther(isForCall || running?.stop === popout.close ? undefined : running?.stop)

export const agreesToReplaceWindow = async (isForCall?: boolean) => {
  const text = endOfWindow(isForCall)
  return !text || confirm({ text })
}

/** Call when the user is in a call, which ends any other. Returns a function for its end. */
export const enterCall = (call: Running) => {
  running?.stop()
  if (isBroadcasting()) popout.close()
  running = call
  const erase = drawAtEnd(RunningCall.templateName, call)
  return () => {
    erase()
    if (running === call) running = undefined
  }
}

/** The same for a call in the floating window, for as long as the screen that calls it. */
export const enterFloatingCall = (rid: string) =>
  onCleanup(enterCall({ rid, isInSight: () => true, stop: popout.close }))

/** Stands above every page for as long as the user is in a call that the page doesn't show. */
const RunningCall = template('runningCall', {
  setup: ({ rid }: Running) => {
    holdPage(() => t('Call_will_end'))
    return { name: () => roomTypes.nameOf(rid) }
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
