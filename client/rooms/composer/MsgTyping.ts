import { ownUser } from '../../foundation/data/collections'
import { Notifications } from '../../foundation/network/streams'
import { settings } from '../../foundation/settings'
import { ReactiveDict, ReactiveVar } from '../../platform/reactivity'

type Timer = ReturnType<typeof setTimeout>

/** Who has not been heard of for so long types no more. */
const expiry = 15_000
const interval = expiry / 3

const isTyping = new ReactiveVar(false)
/** Where others know that we type: when they were told, and what tells them of the end. */
const told = new Map<string, { at: number; end: Timer }>()
/** Those who type in a room, in the order in which they began, and what ends it when they fall silent. */
const others = new ReactiveDict<Record<string, Map<string, Timer>>>()
const listeners = new Map<string, (name: string, typing: boolean) => void>()

const typists = (rid: string) => others.get(rid) ?? new Map<string, Timer>()

const ownName = () => {
  const { name, username } = ownUser() ?? {}
  return (settings.get('UI_Use_Real_Name') && name) || username
}

const tell = (rid: string, typing: boolean) => Notifications.notifyRoom(rid, 'typing', ownName(), typing)

const hear = (rid: string, name: string, typing: boolean) => {
  if (name === ownName()) return
  const names = typists(rid)
  clearTimeout(names.get(name))
  if (typing) names.set(name, setTimeout(hear, expiry, rid, name, false))
  else names.delete(name)
  others.set(rid, names)
}

/** Who is typing where. */
export const MsgTyping = {
  /** To be called with every change of a text. The others hear of it now and then. */
  start(rid: string) {
    isTyping.set(true)
    const last = told.get(rid)
    if (last && Date.now() - last.at < interval) return
    clearTimeout(last?.end)
    told.set(rid, { at: Date.now(), end: setTimeout(MsgTyping.stop, expiry, rid) })
    tell(rid, true)
  },

  stop(rid: string) {
    isTyping.set(false)
    clearTimeout(told.get(rid)?.end)
    told.delete(rid)
    tell(rid, false)
  },

  /** The names of the others. Reactive. */
  get: (rid: string) => [...typists(rid).keys()],

  get selfTyping() {
    return isTyping.get()
  },

  addStream(rid: string) {
    if (listeners.has(rid)) return
    const listener = (name: string, typing: boolean) => hear(rid, name, typing)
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
