/*
 * Tells the room whether the visitor is typing. A start is announced at most once in 4.5 seconds,
 * and a timer withdraws it 5 seconds after the latest announcement.
 */
import { liveSocket } from '../server/connection'
import { state } from '../state/store'

/**
 * Below `stopAfter`, so that steady typing renews the timer before it runs out.
 */
const repeatAfter = 4500
const stopAfter = 5000

let announcedAt = 0
let stopTimer: ReturnType<typeof setTimeout>

const notifyVisitorTyping = (isTyping: boolean) => {
  const { room, user, token } = state
  if (!room || !user?.username) return
  // A notice that gets lost is not worth telling the visitor about.
  liveSocket()
    ?.call('stream-notify-room', `${room._id}/typing`, user.username, isTyping, { token })
    .catch(() => {})
}

export const stopTyping = () => {
  clearTimeout(stopTimer)
  // Lets the next start be announced at once.
  announcedAt = 0
  notifyVisitorTyping(false)
}

export const startTyping = () => {
  if (!state.room || Date.now() - announcedAt < repeatAfter) return
  announcedAt = Date.now()
  notifyVisitorTyping(true)
  clearTimeout(stopTimer)
  stopTimer = setTimeout(stopTyping, stopAfter)
}
