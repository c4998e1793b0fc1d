/*
 * Turns a selector into nested closures that are built once and then run on each record, so that
 * paths, patterns and operands are prepared, and unsupported operators refused, before any record
 * is tested. `compile` handles the logical operators by recursion and hands each other name to
 * `field`, which looks up the operators of its condition. These wrap a test of one value in `at`
 * or `someAt`, which walk the path. `conditions` and `choices` read the selector itself, without
 * compiling it.
 */
import { compound, equal, type Fields, isFields, kindOf, read } from './values'

/** Conditions on a record in the server's selector language. */
export type Selector = Fields

/**
 * Gets a whole record at the top level and a single value further down, where undefined stands for
 * a missing one.
 */
type Test = (value: unknown) => boolean

const not =
  (test: Test): Test =>
  (value) =>
    !test(value)

const all = (tests: Test[]): Test => {
  // A lone test is returned as it is, without the loop. An empty list gives a test that always
  // holds, so `{}` matches every record.
  if (tests.length === 1) return tests[0]
  return (value) => {
    for (const test of tests) if (!test(value)) return false
    return true
  }
}

/**
 * Without tests nothing holds: an empty `$or` matches no record, an empty `$nor` every one.
 */
const any =
  (tests: Test[]): Test =>
  (value) =>
    tests.some((test) => test(value))

export const isOperators = (condition: unknown): condition is Fields =>
  isFields(condition) && Object.keys(condition).some((name) => name.startsWith('$'))

/** Whether `test` holds for any value at a dotted path. Paths descend into the items of arrays. */
const at = (path: string, test: Test): Test => {
  const dot = path.indexOf('.')
  if (dot < 0) return (holder) => test(read(holder, path))
  const name = path.slice(0, dot)
  const rest = path.slice(dot + 1)
  const further = at(rest, test)
  // For `list.1.name` the rest is `1.name`, so the array is passed on whole and `read` takes item
  // 1. For `list.name` each item is tried instead.
  const isIndex = /^\d+(\.|$)/.test(rest)
  return (holder) => {
    const value = read(holder, name)
    if (!Array.isArray(value)) return further(value)
    // An empty array has no item to try, so `{ 'list.name': null }` fails on `{ list: [] }`,
    // although it holds when `list` is missing.
    return isIndex ? further(value) : value.some((item) => isFields(item) && further(item))
  }
}

/** The same for conditions that a list also meets by one of its items. */
export const someAt = (path: string, test: Test) =>
  at(path, (value) => test(value) || (Array.isArray(value) && value.some(test)))

const matches = (pattern: string | RegExp, flags?: string): Test => {
  const { source, flags: given } = new RegExp(pattern, flags)
  // A global pattern would go on from its last match.
  const expression = new RegExp(source, given.replace(/[gy]/g, ''))
  // Without the type check, `test` would turn other values into text, and `/1/` would match the
  // number 1.
  return (value) => typeof value === 'string' && expression.test(value)
}

const equals = (wanted: unknown): Test => {
  if (wanted === undefined || wanted === null) return (value) => value === undefined || value === null
  if (wanted instanceof RegExp) return matches(wanted)
  if (typeof wanted === 'function') throw new Error('A selector cannot hold a function')
  return typeof wanted === 'object' ? (value) => equal(value, wanted) : (value) => value === wanted
}

export const isScalar = (value: unknown) => typeof value !== 'object' || value === null

const oneOf = (wanted: unknown): Test => {
  if (!Array.isArray(wanted)) throw new Error('$in and $nin need a list')
  // Plain values need one lookup however long the list is. From `['a', null, /^b/]` the set gets
  // `'a'`; null and the pattern go to `equals`, where null also covers a missing value.
  const scalars = new Set(wanted.filter((value) => isScalar(value) && value !== null && value !== undefined))
  const others = any(wanted.filter((value) => !scalars.has(value)).map(equals))
  return (value) => scalars.has(value) || others(value)
}

// biome-ignore lint/suspicious/noExplicitAny: the two are of one kind
const ordered = (holds: (value: any, limit: any) => boolean) => (path: string, limit: unknown) => {
  // Only values of the limit's own kind can match: `{ $gt: 5 }` rejects the text `'7'`, which
  // JavaScript would convert and accept.
  const kind = kindOf(limit)
  if (kind === compound) throw new Error('Only numbers, texts, dates and booleans can be ordered')
  if (!(limit instanceof Date)) return someAt(path, (value) => kindOf(value) === kind && holds(value, limit))
  const time = limit.getTime()
  return someAt(path, (value) => value instanceof Date && holds(value.getTime(), time))
}

const exists: Test = (value) => value !== undefined

// biome-ignore lint/suspicious/noExplicitAny: each operator checks what it was given
const operators: Record<string, (path: string, operand: any, condition: Fields) => Test> = {
  $eq: (path, wanted) => someAt(path, equals(wanted)),
  // The negation encloses the whole search. For `$ne: 'x'` on `['x', 'y']` the search finds `'x'`,
  // so the record fails; negating the test of each item would let `'y'` pass.
  $ne: (path, wanted) => not(someAt(path, equals(wanted))),
  $in: (path, wanted) => someAt(path, oneOf(wanted)),
  $nin: (path, wanted) => not(someAt(path, oneOf(wanted))),
  $gt: ordered((value, limit) => value > limit),
  $gte: ordered((value, limit) => value >= limit),
  $lt: ordered((value, limit) => value < limit),
  $lte: ordered((value, limit) => value <= limit),
  $exists: (path, wanted) => (wanted ? at(path, exists) : not(at(path, exists))),
  $regex: (path, pattern, { $options }) => someAt(path, matches(pattern, $options)),
  // `$regex` reads the flags from the same condition, so this entry only checks that it is there
  // and then always holds.
  $options: (_path, _flags, { $regex }) => {
    if ($regex === undefined) throw new Error('$options needs $regex')
    return () => true
  },
  $not: (path, condition) => {
    if (!isOperators(condition) && !(condition instanceof RegExp)) throw new Error('$not needs operators or a pattern')
    return not(field(path, condition))
  },
}

/**
 * Each operator searches the path by itself, so different items of a list may meet them: `{ $gt:
 * 3, $lt: 2 }` holds for `[1, 4]`.
 */
const field = (path: string, condition: unknown): Test => {
  if (!isOperators(condition)) return someAt(path, equals(condition))
  return all(
    Object.entries(condition).map(([name, operand]) => {
      // A plain lookup would find inherited names such as `constructor` and call them as
      // operators.
      if (!Object.hasOwn(operators, name)) throw new Error(`Selectors cannot use ${name}`)
      return operators[name](path, operand, condition)
    }),
  )
}

const compile = (selector: Selector): Test => {
  if (!isFields(selector)) throw new Error('A selector is an object or an id')
  return all(
    Object.entries(selector).map(([name, condition]) => {
      if (name === '$and') return all(compileEach(condition))
      if (name === '$or') return any(compileEach(condition))
      if (name === '$nor') return not(any(compileEach(condition)))
      if (name.startsWith('$')) throw new Error(`Selectors cannot use ${name}`)
      return field(name, condition)
    }),
  )
}

const compileEach = (selectors: unknown) => {
  if (!Array.isArray(selectors)) throw new Error('$and, $or and $nor need a list')
  return selectors.map(compile)
}

/** An id is short for the selector of that record. */
export const selectorOf = (wanted: Selector | string): Selector =>
  typeof wanted === 'string' ? { _id: wanted } : wanted

/** Returns a function that tests whether a record matches. Throws on unsupported operators. */
export const compileSelector = (selector: Selector | string): ((record: object) => boolean) =>
  compile(selectorOf(selector))

/** The conditions on single fields that every matching record meets. */
export const conditions = (selector: Selector): [path: string, condition: unknown][] =>
  Object.entries(selector).flatMap(([name, condition]) => {
    // All parts of `$and` must hold, so their conditions count like those beside it. `{ a: 1,
    // $and: [{ b: 2 }], $or: [{ c: 3 }] }` gives a and b, but not c, which a matching record need
    // not meet.
    if (name === '$and') return condition.flatMap(conditions)
    return name.startsWith('$') ? [] : [[name, condition]]
  })

/** The values that a condition allows, if it lists them. */
export const choices = (condition: unknown): unknown[] | undefined => {
  // `in` asks whether `$eq` is present, so `{ $eq: null }` gives `[null]`. Undefined means that
  // the condition lists no values, as with `$gt` alone.
  if (isOperators(condition)) return condition.$in ?? ('$eq' in condition ? [condition.$eq] : undefined)
  return condition instanceof RegExp ? undefined : [condition]
}
