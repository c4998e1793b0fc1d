/** The wire format for values that JSON can't represent: dates, binary, NaN, infinities, and look-alikes of these. */

type Plain = Record<string, unknown>

const marks = ['$date', '$binary', '$InfNaN', '$escape', '$type']

const isPlain = (value: unknown): value is Plain => typeof value === 'object' && value !== null

const mapValues = (record: Plain, change: (value: unknown) => unknown) =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]))

/** A plain object that the other side would mistake for one of our type markers. */
const looksMarked = (record: Plain) => {
  const keys = Object.keys(record)
  return keys.length > 0 && keys.length <= 2 && keys.every((key) => marks.includes(key))
}

export const encode = (value: unknown): unknown => {
  if (typeof value === 'number' && !Number.isFinite(value)) {
    return { $InfNaN: Number.isNaN(value) ? 0 : Math.sign(value) }
  }
  if (!isPlain(value)) return value
  if (value instanceof Date) return { $date: value.getTime() }
  if (value instanceof Uint8Array)
    return { $binary: btoa(Array.from(value, (byte) => String.fromCharCode(byte)).join('')) }
  if (Array.isArray(value)) return value.map(encode)
  const encoded = mapValues(value, encode)
  return looksMarked(value) ? { $escape: encoded } : encoded
}

/** Far deeper than any record. Without a limit, one that is nested endlessly would cost the whole answer. */
const maxDepth = 200

export const decode = (value: unknown, depth = 0): unknown => {
  if (!isPlain(value)) return value
  if (depth > maxDepth) return undefined
  const inside = (part: unknown) => decode(part, depth + 1)
  if (Array.isArray(value)) return value.map(inside)
  if (looksMarked(value)) {
    if (typeof value.$date === 'number') return new Date(value.$date)
    if (typeof value.$binary === 'string') return Uint8Array.from(atob(value.$binary), (letter) => letter.charCodeAt(0))
    if (typeof value.$InfNaN === 'number')
      return value.$InfNaN === 0 ? Number.NaN : value.$InfNaN * Number.POSITIVE_INFINITY
    if (isPlain(value.$escape)) return mapValues(value.$escape, inside)
  }
  return mapValues(value, inside)
}
