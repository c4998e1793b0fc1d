/**
 * Durations in milliseconds, and moments counted back from one fixed start.
 */
export const minute = 60 * 1000
export const day = 24 * 60 * minute

/**
 * Taken once on loading, so that accounts, rooms and messages agree on what "now" is.
 */
const start = Date.now()

export const ago = (time: number) => new Date(start - time)
