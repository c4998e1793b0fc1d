/*
 * Puts one button in the room's header that starts, joins or hangs up the room's call. A computed
 * action follows the call record and the call open in this window, and decides the label, the icon
 * and what a click does. The setup also notes when a call ended without a press here, so that a
 * click meant for Hang up does not start a new one.
 */
import { onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { autorun, computed } from '../../platform/reactivity'
import { fillSlot } from '../../platform/templates'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { isVisitorChat } from '../visitorChat'
import { callControl } from './callControl'
import { callOf, currentCallRoomId, includesMe } from './currentCall'

const looks = {
  start: { label: 'START_A_CALL', icon: 'cvp-phone' },
  join: { label: 'JOIN', icon: 'cvp-phone-forwarded' },
  hangup: { label: 'HANGUP', icon: 'cvp-phone-hangup' },
} as const

/** Whoever clicks within this time, in ms, has not seen yet what the button has become. */
const reactionTime = 1000

fillSlot('vyloRoomHeaderCallActions', {
  setup: (room) => {
    const action = computed((): keyof typeof looks => {
      const call = callOf(room._id)
      if (call?.status !== 'STARTED') return 'start'
      return includesMe(call.activeUsers) && currentCallRoomId.get() === room._id ? 'hangup' : 'join'
    })
    let hangsUp = false
    // Minus infinity lets the first click through: the time since then is infinite, not below
    // 1000.
    let endedByOthersAt = Number.NEGATIVE_INFINITY
    autorun(() => {
      if (action() !== 'hangup') return
      hangsUp = false
      // Runs once the action is no longer hangup. If that comes at 5000 ms without a press, a
      // click at 5400 is dropped and one at 6000 counts.
      onCleanup(() => {
        if (!hangsUp) endedByOthersAt = performance.now()
      })
    })
    return {
      action,
      label: () => t(looks[action()].label),
      press() {
        hangsUp = action() === 'hangup'
        // Often both hang up at once, and the later one would call again.
        if (!hangsUp && performance.now() - endedByOthersAt < reactionTime) return
        callControl.run(action(), room._id, callOf(room._id)?.id)
      },
    }
  },
  view: ({ action, label, press }, room) => (
    <Show when={!isVisitorChat(room._id)}>
      <ToolButton
        icon={looks[action()].icon}
        label={label()}
        class={`${action()}-call ${action() === 'start' ? '' : 'active'}`}
        disabled={callControl.running()}
        onClick={press}
      />
    </Show>
  ),
})
