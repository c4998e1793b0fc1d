const [segment, cluster, block] = [0x18538067, 0x1f43b675, 0xa3]

/**
 * Marks each block of sound in a WebM film as a place to play from. Firefox leaves that out, and Chrome then fails to
 * play the film unless it does so at once, and only once.
 */
export const markSound = (film: Uint8Array) => {
  /** Whether the first block of a track is marked, as that of a picture always is. */
  const marked = new Map<number, boolean>()
  let at = 0
  /** The zeros that a number begins with tell its length. */
  const read = (keepsLength: boolean) => {
    const length = Math.clz32(film[at]!) - 23
    const first = keepsLength ? film[at]! : film[at]! & (0xff >> length)
    const rest = film.subarray(at + 1, at + length)
    at += length
    return rest.reduce((number, byte) => number * 256 + byte, first)
  }
  while (at < film.length) {
    const id = read(true)
    const size = read(false)
    // What these hold is read like all else.
    if (id === segment || id === cluster) continue
    if (id === block) {
      const [track, flags] = [film[at]!, at + 3]
      if (!marked.has(track)) marked.set(track, film[flags]! >= 0x80)
      if (!marked.get(track)) film[flags]! |= 0x80
    }
    at += size
  }
}
