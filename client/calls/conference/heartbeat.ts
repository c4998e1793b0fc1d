import { realtime } from '../../platform/realtime'
import { takingPart, timeLeft } from './running'
import { DEBOUNCE, HEARTBEAT, TIMEOUT } from './timing'

/** Keeps a room's conference marked as running. Runs until `ended` aborts, which `onOffline` may do at once. */
export const startHeartbeat = (rid: string, ended: AbortSignal, onOffline: () => void) => {
  const renew = () => {
    if (TIMEOUT - timeLeft(rid) < DEBOUNCE) return
    if (realtime.status().connected) realtime.call('jitsi:updateTimeout', rid).catch(console.error)
    else onOffline()
  }
  const timer = setInterval(renew, HEARTBEAT)
  takingPart.set(rid, true)
  ended.addEventListener('abort', () => {
    clearInterval(timer)
    takingPart.delete(rid)
  })
  renew()
}
