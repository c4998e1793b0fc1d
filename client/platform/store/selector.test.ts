/*
 * Checks `compileSelector` in three ways: against mingo's `Query` on random selectors and records,
 * on fixed pairs with a written-out answer, and on selectors that it must refuse. The random part
 * builds selectors and records from the same small pools, so that operands often meet equal
 * values. Both matchers get the same objects, and the first disagreement ends the test.
 */
import { Query } from 'mingo'
import { expect, test } from 'vitest'
import { dice } from '../../../testing/dice'
import { compileSelector, type Selector } from './selector'

test('the matcher agrees with the reference on whatever selectors and records', () => {
  const { random, pick, some } = dice(1)
  type Make = () => unknown

  // The dates are new objects on each call, so two equal ones are never identical and must be
  // compared by their time.
  const scalar = () => pick<unknown>(0, 1, 'ann', 'Ben', true, new Date(1), new Date(2))
  const nothing = () => null
  const scalars = () => some(scalar)
  const person = () => ({ name: scalar(), tags: pick<Make>(nothing, scalars)() })
  const value = () => pick<Make>(scalar, scalar, scalar, nothing, scalars, person)()
  // Always whole, and without lists of its own: the reference takes the values found in a list for one list.
  const item = () => ({ name: pick<Make>(nothing, scalar)(), by: { name: scalar() } })
  const items = () => some(pick<Make>(item, item, scalar))
  const record = () => {
    const fields = { a: value(), b: value(), u: pick(person, person, scalar)(), list: items() }
    // A field is dropped when the draw reaches 0.8, so that conditions meet missing fields as well
    // as null ones.
    return Object.fromEntries(Object.entries(fields).filter(() => random() < 0.8))
  }

  const pattern = () => pick(/n/, /^B/, /^b/i, /^$/)
  const operator = (operand: Make): Selector =>
    pick<() => Selector>(
      () => ({ [pick('$eq', '$ne')]: operand() }),
      () => ({ [pick('$gt', '$gte', '$lt', '$lte')]: scalar() }),
      () => ({ [pick('$in', '$nin')]: some(pick<Make>(scalar, scalar, pattern)) }),
      () => ({ $exists: pick(true, false) }),
      () => ({ $regex: pick('n', '^b', '^$'), $options: pick('', 'i') }),
      () => ({ $not: pick(() => operator(operand), pattern)() }),
    )()
  const condition = (operand: Make) => {
    const one = () => operator(operand)
    // If both draws give the same operator, the later operand replaces the earlier, so this may
    // also yield a single operator.
    return pick<Make>(operand, pattern, one, () => ({ ...one(), ...one() }))()
  }
  const field = () => {
    const isInList = random() < 0.2
    return isInList
      ? [pick('list.name', 'list.by.name'), condition(scalar)]
      : [pick('a', 'b', 'u', 'list', 'u.name', 'u.tags', 'list.0', 'list.1.name'), condition(value)]
  }
  const selector = (depth = 0): Selector => ({
    ...Object.fromEntries(some(field, 1)),
    ...(depth < 2 && random() < 0.3 && { [pick('$and', '$or', '$nor')]: some(() => selector(depth + 1), 1) }),
  })

  let matches = 0
  for (let round = 0; round < 3000; round++) {
    const conditions = selector()
    const reference = new Query(conditions)
    const matcher = compileSelector(conditions)
    for (const candidate of some(record, 9, 9)) {
      const expected = reference.test(candidate)
      if (expected) matches++
      if (matcher(candidate) === expected) continue
      console.error('selector', conditions, 'record', candidate)
      expect.fail(`The reference says ${expected}`)
    }
  }
  // Two matchers that reject everything would agree as well, so enough records must really have
  // matched.
  expect(matches).toBeGreaterThan(1000)
})

// The null case matches through the second item, which has no name. Names such as `constructor`
// and `toString` exist on every object by inheritance, but must count as missing.
test.each<[Selector, object, boolean]>([
  [{ 'list.name': null }, { list: [{ name: 'Ann' }, {}] }, true],
  [{ 'list.tags': 'x' }, { list: [{ tags: ['x'] }] }, true],
  [{ constructor: { $exists: true } }, {}, false],
  [{ '__proto__.x': null, 'toString.name': 'toString' }, {}, false],
  [{ text: /a/g }, { text: 'a' }, true],
])('%j on %j: %s', (selector, record, expected) => {
  const matcher = compileSelector(selector)
  // Twice, because a global pattern remembers where it was.
  expect([matcher(record), matcher(record)]).toEqual([expected, expected])
})

// The second column is a piece of the expected message. One name with `$` makes the whole object a
// set of operators, which is why `below` is refused beside `$gt`.
test.each<[Selector, string]>([
  [{ $where: 'this.admin' }, '$where'],
  [{ $or: [{ $where: () => true }] }, '$where'],
  [{ $expr: {} }, '$expr'],
  [{ list: { $elemMatch: { a: 1 } } }, '$elemMatch'],
  [{ age: { $gt: 1, below: 3 } }, 'below'],
  [{ age: { constructor: 1, $gt: 1 } }, 'constructor'],
  [{ age: { $gt: {} } }, 'ordered'],
  [{ age: { $in: 5 } }, 'list'],
  [{ $or: {} }, 'list'],
  [{ name: { $not: 'Ann' } }, '$not'],
  [{ name: { $options: 'i' } }, '$regex'],
  [{ name: () => true }, 'function'],
])('refuses %j', (selector, reason) => {
  // No record is passed: the refusal has to come while compiling, even for an operator nested in
  // `$or`.
  expect(() => compileSelector(selector)).toThrow(reason)
})
