import { ownUser } from '../../foundation/data/collections'
import { Notifications } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { realtime } from '../../platform/realtime'
import { call } from '../../shell/call'
import { handleError } from '../../shell/errors'
import { popout } from '../../shell/popout/popout'
import { CallWindow } from './CallWindow'
import { currentCallRoomId } from './currentCall'
import type { CallStarted } from './names'

// @texts CALL_MAX_PARTICIPANTS_REACHED A_CALL_IS_ALREADY_IN_PROGRESS THE_CALL_HAS_ALREADY_ENDED UNABLE_TO_JOIN_THE_CALL

/** However the window closes, the user leaves the call. */
const openPopout = (rid: string, callId: string) => {
  popout.open({
    content: CallWindow.templateName,
    type: 'vylo-call',
    data: { rid, callId, onClose: popout.close, showVideoControls: false, showStreamControls: false },
    onCloseCallback() {
      popout.onCloseCallback = null
      currentCallRoomId.set(null)
      // After a logout a refusal is to be expected.
      realtime.call('hangupCall', { rid, callId }).catch((error) => accounts.userId() && handleError(error))
    },
  })
  currentCallRoomId.set(rid)
}

export const VyloCallManager = {
  async start(rid: string) {
    const { id: callId } = await call('startCall', { rid })
    openPopout(rid, callId)
    const { _id, username, name } = ownUser()!
    const event: CallStarted = { rid, callId, startedBy: { _id, username, name } }
    Notifications.notifyUsersOfRoom(rid, 'vylo-call-started', event)
  },

  async join(rid: string, callId: string) {
    await call('joinCall', { rid, callId })
    openPopout(rid, callId)
  },

  hangup(rid: string, callId: string) {
    popout.close()
    return call('hangupCall', { rid, callId })
  },
}
