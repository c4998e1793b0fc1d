/**
 * What `npm run bench` measures. A figure is a ratio of two things measured side by side, never a bare time:
 * write `something.bench.ts` beside the code, and in it
 *
 *     figure('what is compared with what', 1.5, () => sideBySide(ours, byHand))
 */

interface Figure {
  name: string
  /** The bench fails above it. */
  limit: number
  measure: () => number | Promise<number>
}

/** `bench.mjs` reads them in the page that it builds. */
export const figures: Figure[] = []

export const figure = (name: string, limit: number, measure: Figure['measure']) =>
  figures.push({ name, limit, measure })

const time = (work: () => void, times: number) => {
  const start = performance.now()
  for (let i = 0; i < times; i++) work()
  return (performance.now() - start) / times
}

/** Returns the ratio of the first function's time to the second's, as the median of many alternating rounds. */
export const sideBySide = (first: () => void, second: () => void) => {
  // Warms up, and finds a repeat count high enough for the page's coarse clock.
  const repeats = [first, second].map((work) => {
    let times = 1
    while (time(work, times) * times < 20) times *= 2
    return times
  })
  const ratios = Array.from({ length: 25 }, () => time(first, repeats[0]) / time(second, repeats[1]))
  return ratios.sort((a, b) => a - b)[12]
}
