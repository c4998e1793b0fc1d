import { nonreactive } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { takingPart, timeLeft } from './running'
import { DEBOUNCE, HEARTBEAT, TIMEOUT } from './timing'

/** Keeps a room's conference marked as running. Returns a function that stops it. */
export const startHeartbeat = (rid: string, onOffline: () => void) => {
  const renew = () => {
    if (TIMEOUT - timeLeft(rid) < DEBOUNCE) return
    if (realtime.status().connected) realtime.call('jitsi:updateTimeout', rid).catch(console.error)
    else onOffline()
  }
  const timer = setInterval(renew, HEARTBEAT)
  takingPart.set(rid, true)
  nonreactive(renew)
  return () => {
    clearInterval(timer)
    takingPart.delete(rid)
  }
}
