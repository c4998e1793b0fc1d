/** How values are read, compared and ordered, for selectors and changes alike. */

// biome-ignore lint/suspicious/noExplicitAny: records hold whatever the server sends
export type Fields = Record<string, any>

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype

export const mapValues = <Value, Result>(
  record: Record<string, Value>,
  change: (value: Value, name: string) => Result,
) => Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]))

/** Reads own properties only, because names are untrusted and may be "constructor". */
export const read = (holder: unknown, name: string): unknown => {
  if (typeof holder !== 'object' || holder === null) return undefined
  const value = (holder as Fields)[name]
  // Only functions and `__proto__` can be inherited. Checking every value would double the time of a query.
  return (typeof value === 'function' || name === '__proto__') && !Object.hasOwn(holder, name) ? undefined : value
}

const missing = 0
/** Lists and records: they have their place among the others, but no order among themselves. */
export const compound = 3

/** The sort rank of a value's type. */
export const kindOf = (value: unknown) => {
  if (typeof value === 'string') return 2
  if (typeof value === 'number') return Number.isNaN(value) ? missing : 1
  if (typeof value === 'boolean') return 4
  if (value instanceof Date) return 5
  return value === undefined || value === null ? missing : compound
}

/** Negative when `a` comes first, positive when `b` does. */
export const compare = (a: unknown, b: unknown) => {
  // Most lists are sorted by time, and dates themselves compare ten times as slowly. Invalid ones need a place too.
  if (a instanceof Date && b instanceof Date) return (a.getTime() || 0) - (b.getTime() || 0)
  const kind = kindOf(a)
  const difference = kind - kindOf(b)
  if (difference !== 0 || kind === missing || kind === compound) return difference
  return a! < b! ? -1 : a! > b! ? 1 : 0
}

export const equal = (a: unknown, b: unknown): boolean => {
  if (a === b || Object.is(a, b)) return true
  if (Array.isArray(a)) {
    return Array.isArray(b) && a.length === b.length && a.every((item, index) => equal(item, b[index]))
  }
  if (a instanceof Date) return b instanceof Date && a.getTime() === b.getTime()
  if (!isFields(a) || !isFields(b)) return false
  const names = Object.keys(a)
  return (
    names.length === Object.keys(b).length && names.every((name) => Object.hasOwn(b, name) && equal(a[name], b[name]))
  )
}

const freeze = <V>(value: V): V => {
  if ((!isFields(value) && !Array.isArray(value)) || Object.isFrozen(value)) return value
  for (const inner of Object.values(value)) freeze(inner)
  return Object.freeze(value)
}

/** Freezes records in development, so that mutating one throws at once instead of leaving a list stale. */
export const frozen: typeof freeze = import.meta.env.DEV ? freeze : (value) => value
