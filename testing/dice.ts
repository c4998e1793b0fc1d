/** Random values that are the same in every run. */
export const dice = (seed: number) => {
  const random = () => {
    seed = (seed + 0x6d2b79f5) | 0
    let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // The unsigned shift makes the quotient at least 0 and below 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  // Both ends can come up: upTo(2) gives 0, 1 or 2, and upTo(0) only 0.
  const upTo = (most: number) => Math.floor(random() * (most + 1))
  const pick = <V>(...values: V[]) => values[upTo(values.length - 1)]
  const some = <V>(make: () => V, least = 0, most = 2) => Array.from({ length: least + upTo(most - least) }, make)
  return { random, upTo, pick, some }
}
