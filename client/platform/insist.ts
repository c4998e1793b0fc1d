const longestPause = 60_000

/** Tries until it succeeds, with growing pauses, for as long as somebody wants the result. */
export const insist = async <R>(work: () => Promise<R>, wanted: () => boolean): Promise<R | undefined> => {
  for (let pause = 1000; wanted(); pause = Math.min(pause * 2, longestPause)) {
    try {
      return await work()
    } catch (error) {
      console.warn(error)
      await new Promise((resolve) => setTimeout(resolve, pause))
    }
  }
  return undefined
}
