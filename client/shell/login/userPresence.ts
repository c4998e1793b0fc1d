import { ownUser, Users } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { autorun } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { after } from '../../platform/timing'

/** How long status changes are batched, in ms. The last one wins. */
const burst = 1000

/** Reports to the server when the user goes idle and when they return. */
class Presence {
  /** The idle time in ms after which the user is away. Undefined means never. */
  awayTime: number | undefined = 60_000

  #stopIdle = () => {}
  #gathering: ReturnType<typeof setTimeout> | undefined
  #wanted: 'online' | 'away' = 'online'
  /** The status that the server has. Undefined without a connection or a login. */
  #reported: 'online' | 'away' | undefined

  /** Later calls only restart the idle timer. */
  start() {
    this.start = this.startTimer
    realtime.stubs({
      'UserPresence:online'() {
        const { _id, status, statusDefault } = ownUser() ?? {}
        if (_id && status !== 'online' && statusDefault === 'online') Users.update(_id, { $set: { status: 'online' } })
      },
    })
    autorun(() => {
      // The server treats a new connection as online.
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
    if (this.awayTime) this.#stopIdle = after(this.awayTime, () => this.setAway())
  }

  stopTimer() {
    this.#stopIdle()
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
      const [before, status] = [this.#reported, this.#wanted]
      this.#reported = status
      realtime.call(`UserPresence:${status}`, accounts.userId()!).catch((error) => {
        console.warn(error)
        if (this.#reported !== status) return
        // The next input, or the next idle time, reports it again.
        this.#reported = before
        this.startTimer()
      })
    }
    if (this.#wanted === 'online') this.startTimer()
  }
}

export const UserPresence = new Presence()
