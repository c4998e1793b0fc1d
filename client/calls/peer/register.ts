import { Notifications } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { autorun, computed, nonreactive } from '../../platform/reactivity'
import { retry } from '../../platform/retry'
import { extend, type Instance, templatesFrom } from '../../platform/templates'
import { callEngines } from '../../rooms/callEngine'
import { RoomManager } from '../../rooms/RoomManager'
import { WEB_RTC_EVENTS } from './signals'
import { WebRTC } from './WebRTC'

const routeSignal = (type: string, signal?: { room?: unknown }) => {
  if (typeof signal?.room === 'string') WebRTC.getInstanceByRoomId(signal.room)?.transport.dispatch(type, signal)
}

/** Brings up a room's call, which stands at the top of the members panel unless it covers the page. */
const showCall = ({ data, members }: Instance) => {
  const place = computed(() => {
    const engine = RoomManager.shownRoom() === data._id ? WebRTC.getInstanceByRoomId(data._id) : undefined
    return engine?.active.get() && (engine.overlayEnabled.get() ? 'overlay' : 'panel')
  })
  autorun(() => {
    // Not by `templatesFrom`: the layout always includes this template, and so would always fetch it.
    if (place()) retry(() => import('./VideoCall'))
    // A recording in a thread keeps its panel. The call can then be stopped above the page.
    if (place() === 'panel' && !members.tabBar.questionBeforeLeaving?.()) nonreactive(() => members.panel.showMembers())
  })
}

export const registerPeerCalls = () => {
  templatesFrom(() => import('./VideoButtons'), ['videoButtons'])
  callEngines.set(WebRTC.getInstanceByRoomId)
  accounts.onLogin(() => Notifications.onUser(WEB_RTC_EVENTS.WEB_RTC, routeSignal))
  // The others hear of it only while the login lasts.
  accounts.onLeaving(WebRTC.dropAll)
  accounts.onLogout(WebRTC.dropAll)
  extend('room', { created: showCall })
}
