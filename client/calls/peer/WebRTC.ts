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
  const room = ChatSubscription.findOne({ rid }, { fields: { t: 1, blocked: 1, blocker: 1 } })
  const setting = switches[room?.t as keyof typeof switches]
  return setting && settings.get(setting) !== false && !room?.blocked && !room?.blocker
}

const drop = (rid: string) => {
  instancesByRoomId.get(rid)?.close()
  instancesByRoomId.delete(rid)
}

const create = (userId: string, rid: string) => {
  const engine = new WebRTCClass(userId, rid)
  instancesByRoomId.set(rid, engine)
  // A room may ring before it is opened, so its engine is over only once it has been in use.
  let wasInUse = false
  autorun((watching) => {
    if (instancesByRoomId.get(rid) !== engine) return watching.stop()
    const isInUse = engine.active.get() || Boolean(RoomManager.getOpenedRoomByRid(rid))
    wasInUse ||= isInUse
    engine.transport.listen(isInUse || Boolean(engine.ring.get()))
    if (allowsCalls(rid) && (isInUse || !wasInUse)) return
    // Once the room is left or calls are switched off, no screen would offer to hang up.
    watching.stop()
    drop(rid)
  })
}

/** The call engines, one a room. One ends when its room is closed and its call over, or with the login. */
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
