/*
 * Checks the types of values at run time and narrows them for the compiler; a mismatch or
 * malformed JSON becomes a ServerError with code 400.
 */
import { ServerError } from './errors'

interface Types {
  string: string
  number: number
  boolean: boolean
  date: Date
  array: unknown[]
  object: Record<string, unknown>
}

/**
 * Plain typeof says 'object' for null, dates and arrays too, so these are told apart first. An
 * array therefore fails a check for 'object'.
 */
const typeOf = (value: unknown) => {
  if (value === null) return 'null'
  if (value instanceof Date) return 'date'
  return Array.isArray(value) ? 'array' : typeof value
}

/** Arguments are untrusted: an object passed in place of an id would work as a selector. */
export function check<K extends keyof Types>(value: unknown, type: K): asserts value is Types[K] {
  if (typeOf(value) !== type) throw new ServerError(400, `Match failed: expected ${type}`)
}

export function checkOptional<K extends keyof Types>(
  value: unknown,
  type: K,
): asserts value is Types[K] | null | undefined {
  if (value !== undefined && value !== null) check(value, type)
}

export function checkArrayOf<K extends keyof Types>(value: unknown, type: K): asserts value is Types[K][] {
  check(value, 'array')
  // An empty array passes for any type.
  for (const item of value) check(item, type)
}

export const parseJson = (text: string): unknown => {
  try {
    return JSON.parse(text)
  } catch {
    throw new ServerError(400, 'Invalid JSON')
  }
}
