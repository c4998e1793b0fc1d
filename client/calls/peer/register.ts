import { Notifications } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { autorun, computed, nonreactive } from '../../platform/reactivity'
import { extend, type Instance, templatesFrom } from '../../platform/templates'
import { callEngines } from '../../rooms/callEngine'
import { RoomManager } from '../../rooms/RoomManager'
import { WEB_RTC_EVENTS } from './signals'
import { WebRTC } from './WebRTC'

const routeSignal = (type: string, signal?: { room?: unknown }) => {
  if (typeof signal?.room === 'string') WebRTC.getInstanceByRoomId(signal.room)?.transport.dispatch(type, signal)
}

/** The call stands at the top of the members panel. */
const openPanelForCall = ({ data, members }: Instance) => {
  const needsPanel = computed(() => {
    const engine = RoomManager.shownRoom() === data._id ? WebRTC.getInstanceByRoomId(data._id) : undefined
    return engine?.active.get() && !engine.overlayEnabled.get()
  })
  autorun(() => {
    if (needsPanel()) nonreactive(() => members.panel.showMembers())
  })
}

export const registerPeerCalls = () => {
  // "videoCall" is not listed: the layout always includes it, which would fetch it. It comes with `Call`.
  templatesFrom(() => import('./VideoButtons'), ['videoButtons'])
  callEngines.set(WebRTC.getInstanceByRoomId)
  accounts.onLogin(() => Notifications.onUser(WEB_RTC_EVENTS.WEB_RTC, routeSignal))
  accounts.onLogout(WebRTC.dropAll)
  extend('room', { created: openPanelForCall })
}
