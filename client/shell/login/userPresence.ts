import { ownUser, Users } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { autorun } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'

type Timer = ReturnType<typeof setTimeout>

/** How long wishes are gathered, in ms: of those that come together the last one counts. */
const burst = 1000

/** Tells the server when the person has left the keyboard, and when they are back. */
class Presence {
  /** After how many ms without input somebody is away; without it, never. */
  awayTime: number | undefined = 60_000

  #idle: Timer | undefined
  #gathering: Timer | undefined
  #wanted: 'online' | 'away' = 'online'
  /** What the server knows. Without a connection or a login there is nobody to report. */
  #reported: 'online' | 'away' | undefined

  /** Later calls only begin the idle time anew. */
  start() {
    this.start = this.startTimer
    realtime.stubs({
      'UserPresence:online'() {
        const { _id, status, statusDefault } = ownUser() ?? {}
        if (_id && status !== 'online' && statusDefault === 'online') Users.update(_id, { $set: { status: 'online' } })
      },
    })
    autorun(() => {
      // The server takes whoever arrives for online.
      this.#reported = realtime.status().connected && accounts.userId() ? 'online' : undefined
      if (this.#reported) this.startTimer()
      else this.stopTimer()
    })
    for (const event of ['mousemove', 'mousedown', 'touchend', 'keydown']) {
      document.addEventListener(event, () => this.setOnline(), { passive: true })
    }
    addEventListener('focus', () => this.setOnline())
  }

  startTimer() {
    this.stopTimer()
    if (this.awayTime) this.#idle = setTimeout(() => this.setAway(), this.awayTime)
  }

  stopTimer() {
    clearTimeout(this.#idle)
  }

  setAway() {
    this.#want('away')
  }

  setOnline() {
    this.#want('online')
  }

  #want(status: 'online' | 'away') {
    this.#wanted = status
    this.#gathering ??= setTimeout(() => this.#report(), burst)
  }

  #report() {
    this.#gathering = undefined
    if (!this.#reported) return
    if (this.#wanted !== this.#reported) {
      this.#reported = this.#wanted
      realtime.call(`UserPresence:${this.#wanted}`).catch(console.warn)
    }
    if (this.#wanted === 'online') this.startTimer()
  }
}

export const UserPresence = new Presence()
