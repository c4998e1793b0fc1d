import { Query } from 'mingo'
import { expect, test } from 'vitest'
import { compileSelector, type Selector } from './selector'

/** Numbers that look random and are the same in every run. */
const dice = (seed: number) => () => {
  seed = (seed + 0x6d2b79f5) | 0
  let mixed = Math.imul(seed ^ (seed >>> 15), 1 | seed)
  mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
  return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
}

test('the matcher agrees with the reference on whatever selectors and records', () => {
  const random = dice(1)
  const pick = <V>(...values: V[]) => values[Math.floor(random() * values.length)]
  const some = <V>(make: () => V, least = 0, most = 2) =>
    Array.from({ length: least + Math.floor(random() * (most - least + 1)) }, make)

  const scalar = () => pick<unknown>(0, 1, 'ann', 'Ben', true, new Date(1), new Date(2))
  const value = (): unknown =>
    random() < 0.6
      ? scalar()
      : pick<() => unknown>(
          () => null,
          () => some(scalar),
          person,
        )()
  const person = () => ({ name: scalar(), tags: pick<unknown>(null, some(scalar)) })
  // Always whole, and without lists of its own: the reference takes the values found in a list for one list.
  const item = () => ({ name: pick(null, scalar()), by: { name: scalar() } })
  const record = () =>
    Object.fromEntries(
      Object.entries({
        a: value,
        b: value,
        u: pick(person, person, scalar),
        list: () => some(pick(item, item, scalar)),
      })
        .filter(() => random() < 0.8)
        .map(([name, make]) => [name, make()]),
    )

  const pattern = () => pick(/n/, /^B/, /^b/i, /^$/)
  const operator = (operand: () => unknown): Selector =>
    pick<() => Selector>(
      () => ({ [pick('$eq', '$ne')]: operand() }),
      () => ({ [pick('$gt', '$gte', '$lt', '$lte')]: scalar() }),
      () => ({ [pick('$in', '$nin')]: some(() => pick(scalar, scalar, pattern)()) }),
      () => ({ $exists: pick(true, false) }),
      () => ({ $regex: pick('n', '^b', '^$'), $options: pick('', 'i') }),
      () => ({ $not: pick(() => operator(operand), pattern)() }),
    )()
  const condition = (operand: () => unknown) =>
    pick(
      operand,
      pattern,
      () => operator(operand),
      () => ({ ...operator(operand), ...operator(operand) }),
    )()
  const field = () =>
    pick(
      () => [pick('a', 'b', 'u', 'list', 'u.name', 'u.tags', 'list.0', 'list.1.name'), condition(value)],
      () => [pick('list.name', 'list.by.name'), condition(scalar)],
    )()
  const selector = (depth = 0): Selector => ({
    ...Object.fromEntries(some(field, 1, pick(1, 2))),
    ...(depth < 2 && random() < 0.3 ? { [pick('$and', '$or', '$nor')]: some(() => selector(depth + 1), 1) } : {}),
  })

  let matches = 0
  for (let round = 0; round < 3000; round++) {
    const conditions = selector()
    const reference = new Query(conditions)
    const mine = compileSelector(conditions)
    for (const candidate of some(record, 9, 9)) {
      const expected = reference.test(candidate)
      if (expected) matches++
      if (mine(candidate) !== expected) {
        console.error('selector', conditions, 'record', candidate)
        expect.fail(`${JSON.stringify(conditions)} on ${JSON.stringify(candidate)}: the reference says ${expected}`)
      }
    }
  }
  expect(matches).toBeGreaterThan(2000)
})
