import { runWithOwner } from 'solid-js'
import { ChatSubscription } from '../../foundation/data/collections'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun } from '../../platform/reactivity'
import { RoomManager } from '../../rooms/RoomManager'
import { WebRTCClass } from './WebRTCClass'

const switches = { d: 'WebRTC_Enable_Direct', p: 'WebRTC_Enable_Private', c: 'WebRTC_Enable_Channel' } as const

const instancesByRoomId = new Map<string, WebRTCClass>()

const allowsCalls = (rid: string) => {
  const type = ChatSubscription.findOne({ rid }, { fields: { t: 1 } })?.t
  const setting = switches[type as keyof typeof switches]
  return setting && settings.get(setting) !== false
}

const drop = (rid: string) => {
  instancesByRoomId.get(rid)?.close()
  instancesByRoomId.delete(rid)
}

const create = (userId: string, rid: string) => {
  instancesByRoomId.set(rid, new WebRTCClass(userId, rid))
  autorun((watching) => {
    const engine = instancesByRoomId.get(rid)
    // Otherwise every room that was ever opened would keep a subscription.
    engine?.transport.listen(engine.active.get() || Boolean(RoomManager.getOpenedRoomByRid(rid)))
    if (allowsCalls(rid)) return
    // Once the room is left or calls are switched off, no screen would offer to hang up.
    watching.stop()
    drop(rid)
  })
}

/** The call engines, one a room. They outlive screens, but not the login. */
export const WebRTC = {
  /** Returns nothing for a room without calls. Reactive. */
  getInstanceByRoomId(rid = '') {
    const userId = accounts.userId()
    if (!userId || !allowsCalls(rid)) return undefined
    if (!instancesByRoomId.has(rid)) runWithOwner(null, () => create(userId, rid))
    return instancesByRoomId.get(rid)
  },

  dropAll() {
    for (const rid of instancesByRoomId.keys()) drop(rid)
  },
}
