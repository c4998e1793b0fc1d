import { realtime } from '../../platform/realtime'
import { takingPart, timeLeft } from './running'
import { DEBOUNCE, HEARTBEAT, TIMEOUT } from './timing'

/** Keeps a room's conference marked as running until `ended` aborts. The mark outlasts a short cut. */
export const startHeartbeat = (rid: string, ended: AbortSignal) => {
  const renew = () => {
    if (TIMEOUT - timeLeft(rid) < DEBOUNCE || !realtime.status().connected) return
    realtime.call('jitsi:updateTimeout', rid).catch(console.error)
  }
  const timer = setInterval(renew, HEARTBEAT)
  takingPart.set(rid, true)
  ended.addEventListener('abort', () => {
    clearInterval(timer)
    takingPart.delete(rid)
  })
  renew()
}
