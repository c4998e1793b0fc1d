import { title } from '../../foundation/data/checks'
import { ownUser } from '../../foundation/data/collections'
import { Notifications } from '../../foundation/network/streams'
import { displayName } from '../../foundation/users/people'
import { ReactiveDict, ReactiveVar } from '../../platform/reactivity'

type Timer = ReturnType<typeof setTimeout>

/** A user stops counting as typing after this many ms without an update. */
const expiry = 15_000
const interval = expiry / 3

const isTyping = new ReactiveVar(false)
/** By room id: when we last announced typing, and the timer that announces the stop. */
const announced = new Map<string, { at: number; end: Timer }>()
/** By room id: the users who are typing, in the order they started, each with an expiry timer. */
const others = new ReactiveDict<Record<string, Map<string, Timer>>>()
const listeners = new Map<string, (name: unknown, typing: boolean) => void>()

const typists = (rid: string) => others.get(rid) ?? new Map<string, Timer>()

const ownName = () => displayName(ownUser())

const announce = (rid: string, typing: boolean) => Notifications.notifyRoom(rid, 'typing', ownName(), typing)

const onTyping = (rid: string, name: string, typing: boolean) => {
  if (name === ownName()) return
  const names = typists(rid)
  clearTimeout(names.get(name))
  if (typing) names.set(name, setTimeout(onTyping, expiry, rid, name, false))
  else names.delete(name)
  others.set(rid, names)
}

/** Who is typing where. */
export const MsgTyping = {
  /** Call on every text change. Notifications to the room are throttled. */
  start(rid: string) {
    isTyping.set(true)
    const last = announced.get(rid)
    if (last && Date.now() - last.at < interval) return
    clearTimeout(last?.end)
    announced.set(rid, { at: Date.now(), end: setTimeout(MsgTyping.stop, expiry, rid) })
    announce(rid, true)
  },

  stop(rid: string) {
    isTyping.set(false)
    clearTimeout(announced.get(rid)?.end)
    announced.delete(rid)
    announce(rid, false)
  },

  /** The names of the other users who are typing. Reactive. */
  get: (rid: string) => [...typists(rid).keys()],

  get selfTyping() {
    return isTyping.get()
  },

  addStream(rid: string) {
    if (listeners.has(rid)) return
    const listener = (sent: unknown, typing: boolean) => {
      const name = title(sent)
      if (name) onTyping(rid, name, typing)
    }
    listeners.set(rid, listener)
    Notifications.onRoom(rid, 'typing', listener)
  },

  cancel(rid: string) {
    const listener = listeners.get(rid)
    if (!listener) return
    Notifications.unRoom(rid, 'typing', listener)
    listeners.delete(rid)
    for (const timer of typists(rid).values()) clearTimeout(timer)
    others.delete(rid)
  },
}
