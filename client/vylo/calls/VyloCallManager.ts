import { agreesToReplaceWindow } from '../../calls/runningCall'
import { ownUser } from '../../foundation/data/collections'
import { Notifications } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { RealtimeError, realtime } from '../../platform/realtime'
import { popout } from '../../shell/popout/popout'
import { CallWindow } from './CallWindow'
import { callOf, currentCallRoomId, leaveCall } from './currentCall'
import type { CallStarted } from './names'

// @texts CALL_MAX_PARTICIPANTS_REACHED A_CALL_IS_ALREADY_IN_PROGRESS THE_CALL_HAS_ALREADY_ENDED UNABLE_TO_JOIN_THE_CALL

/** However the window closes, the user leaves the call. */
const openPopout = (rid: string, callId: string) => {
  const call = callOf(rid)
  // The others may have hung up before the answer.
  if (call?.id === callId && call.status === 'ENDED') throw new RealtimeError('THE_CALL_HAS_ALREADY_ENDED')
  popout.open({
    content: CallWindow.templateName,
    type: 'vylo-call',
    data: { rid, callId, onClose: popout.close, showVideoControls: false, showStreamControls: false },
    onCloseCallback() {
      popout.onCloseCallback = null
      currentCallRoomId.set(null)
      leaveCall(rid, callId)
    },
  })
  currentCallRoomId.set(rid)
}

// The server accepts the hang-up only while the login lasts.
accounts.onLeaving(() => currentCallRoomId.get() && popout.close())

export const VyloCallManager = {
  async start(rid: string) {
    if (!(await agreesToReplaceWindow(true))) return
    const { id: callId } = await realtime.call('startCall', { rid })
    openPopout(rid, callId)
    const { _id, username, name } = ownUser()!
    const event: CallStarted = { rid, callId, startedBy: { _id, username, name } }
    Notifications.notifyUsersOfRoom(rid, 'vylo-call-started', event)
  },

  async join(rid: string, callId: string) {
    if (await agreesToReplaceWindow(true)) await VyloCallManager.answer(rid, callId)
  },

  /** Joins a call that rings: the user has read there what this ends. */
  async answer(rid: string, callId: string) {
    await realtime.apply('joinCall', [{ rid, callId }], { repeatable: true })
    openPopout(rid, callId)
  },

  hangup(rid: string, callId: string) {
    // The floating window may hold another call, or a livestream.
    if (currentCallRoomId.get() === rid) popout.close()
    leaveCall(rid, callId)
  },
}
