/** How values are read, compared and ordered, for selectors and changes alike. */

// biome-ignore lint/suspicious/noExplicitAny: records hold whatever the server sends
export type Fields = Record<string, any>

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype

/** Never what a value inherits: names come from outside, and "constructor" is a name like any other. */
export const read = (holder: unknown, name: string): unknown =>
  typeof holder === 'object' && holder !== null && Object.hasOwn(holder, name) ? (holder as Fields)[name] : undefined

/** Where the kinds of values stand in an order. What has no value comes first, with what is missing. */
export const kindOf = (value: unknown) => {
  if (typeof value === 'string') return 2
  if (typeof value === 'number') return Number.isNaN(value) ? 0 : 1
  if (typeof value === 'boolean') return 4
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? 0 : 5
  return value === undefined || value === null ? 0 : 3
}

export const compare = (a: unknown, b: unknown) => {
  const kind = kindOf(a)
  const difference = kind - kindOf(b)
  if (difference !== 0 || kind === 0 || kind === 3) return difference
  return a! < b! ? -1 : a! > b! ? 1 : 0
}

export const equal = (a: unknown, b: unknown): boolean => {
  if (a === b || Object.is(a, b)) return true
  if (Array.isArray(a) || a instanceof Uint8Array) {
    if (!Array.isArray(b) && !(b instanceof Uint8Array)) return false
    return a.length === b.length && a.every((item: unknown, index: number) => equal(item, b[index]))
  }
  if (a instanceof Date) return b instanceof Date && a.getTime() === b.getTime()
  if (!isFields(a) || !isFields(b)) return false
  const names = Object.keys(a)
  return (
    names.length === Object.keys(b).length && names.every((name) => Object.hasOwn(b, name) && equal(a[name], b[name]))
  )
}
