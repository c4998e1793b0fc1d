const longest = 30_000

/** How long, in ms, something must have worked before its next failure counts as the first. */
const lasting = 10_000

/**
 * The pauses before something that has failed is tried again: later and later, with some chance in them, or after an
 * outage all pages would come at once.
 */
export class Pauses {
  failures = 0
  /** Whether `later` is waiting. */
  isResting = false
  #worksSince = Number.POSITIVE_INFINITY

  /** It works, for now. */
  works() {
    this.#worksSince = performance.now()
  }

  /** It works for some of those who ask. A server that limits its clients takes some each second, so pauses stay short. */
  worksForSome() {
    this.failures = Math.min(this.failures, 1)
  }

  /**
   * Returns the next pause in ms. The longer it has worked, the fewer of the earlier failures count: at most five behind
   * a second, two behind five. So a train's cuts cost little, and a server that drops everybody at once is left in peace.
   */
  next() {
    const worked = Math.max(0, performance.now() - this.#worksSince)
    this.failures = Math.max(0, Math.min(this.failures, Math.round(1.5 * Math.log2(lasting / worked))))
    this.#worksSince = Number.POSITIVE_INFINITY
    return Math.min(500 * 2 ** this.failures++, longest) * (0.5 + Math.random() / 2)
  }

  /** Runs `work` after the next pause, and only once if more has failed by then. */
  later(work: () => void) {
    if (this.isResting) return
    this.isResting = true
    // A busy server may take seconds to refuse.
    if (performance.now() - this.#worksSince < lasting) this.#worksSince = Number.POSITIVE_INFINITY
    setTimeout(() => {
      this.isResting = false
      this.works()
      work()
    }, this.next())
  }
}
