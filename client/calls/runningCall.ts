import { onCleanup } from 'solid-js'
import { roomTypes } from '../foundation/chat/roomTypes'
import { t } from '../foundation/language/texts'
import { confirm } from '../shell/overlays/confirm'
import { popout } from '../shell/popout/popout'
import { showRunning } from '../shell/widgets/RunningBar'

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
  const erase = showRunning({
    ...call,
    icon: 'phone',
    label: t('Running_call'),
    stopLabel: t('Stop'),
    loss: t('Call_will_end'),
  })
  return () => {
    erase()
    if (running === call) running = undefined
  }
}

/** The same for a call in the floating window, for as long as the screen that calls it. */
export const enterFloatingCall = (rid: string) =>
  onCleanup(enterCall({ rid, isInSight: () => true, stop: popout.close }))
