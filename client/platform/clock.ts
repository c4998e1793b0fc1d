import { Dependency, ReactiveVar, until } from './reactivity'

/** Returns how many ms the server's clock is ahead of ours, from the response body or else its Date header. */
const clockOffset = async (address: URL) => {
  const asked = Date.now()
  const answer = await fetch(address, { cache: 'no-store' })
  const ours = (asked + Date.now()) / 2
  const theirs = Number(await answer.text())
  if (theirs) return theirs - ours
  // The header is only accurate to the second, so trust our own clock within that second.
  const second = Date.parse(answer.headers.get('date') ?? '')
  return Math.max(second - ours, Math.min(second + 999 - ours, 0)) || 0
}

const ownOrigin = () => Date.now() - performance.now()

/** The server's clock. Until the two have been compared, it is this computer's. */
export class ServerClock {
  readonly #address: () => URL
  /** The server's time when `performance.now()` was 0. That clock goes on evenly when the computer's is set. */
  #origin: number | undefined
  /** The same in this computer's time, when the clocks were compared. */
  #ownOrigin = 0
  readonly #wasSet = new Dependency()
  readonly #isCompared = new ReactiveVar(false)

  constructor(address: () => URL) {
    this.#address = address
  }

  /** In ms. Reactive. */
  now() {
    this.#wasSet.depend()
    return Math.round(performance.now() + (this.#origin ?? ownOrigin()))
  }

  /** The present time, once the clocks have been compared since the last `distrust`. */
  async compared() {
    const now = performance.now()
    await until(() => this.#isCompared.get())
    return Math.round(now + this.#origin!)
  }

  async compare() {
    this.#ownOrigin = ownOrigin()
    // If it fails, the next connection asks again.
    const offset = await clockOffset(this.#address()).catch(() => undefined)
    if (offset === undefined) return
    const before = this.now()
    this.#origin = offset + this.#ownOrigin
    if (Math.abs(this.now() - before) > 1000) this.#wasSet.changed()
    this.#isCompared.set(true)
  }

  /** Compares the clocks again if the computer's was set, or has slept. */
  check() {
    if (this.#origin !== undefined && Math.abs(ownOrigin() - this.#ownOrigin) > 1000) this.compare()
  }

  distrust() {
    this.#isCompared.set(false)
  }
}
