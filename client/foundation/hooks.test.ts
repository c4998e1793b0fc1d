/*
 * Checks the rules of both kinds of hook chain: order, ids, what a missing result means, and
 * failure. The lists are shared by the whole file, so each test uses a hook name of its own.
 */
import { expect, test } from 'vitest'
import { callbacks, promises } from './hooks'

declare module './hooks' {
  // A result of `any` satisfies both branches of the conditional types, so these names are
  // accepted by `callbacks` and `promises` alike.
  interface Hooks {
    // biome-ignore lint/suspicious/noExplicitAny: tests make up hooks of their own
    [name: `test:${string}`]: (...args: any[]) => any
  }
}

test('functions run by priority, then in the order in which they were added', () => {
  const add = (name: string, priority?: number) => callbacks.add('test:order', (text: string) => text + name, priority)
  add('b')
  add('c', callbacks.priority.MEDIUM)
  add('d', callbacks.priority.LOW)
  // Lower numbers run first: this is -999, ahead of 'b' and 'c' at 0 and 'd' at 1000, although it
  // was added last.
  add('a', callbacks.priority.HIGH + 1)
  expect(callbacks.run('test:order', '')).toBe('abcd')
})

test('an id stands for the first function added, until that is removed', () => {
  callbacks.add('test:id', () => 'first', 0, 'one')
  callbacks.add('test:id', () => 'second', -5, 'one')
  expect(callbacks.run('test:id', '')).toBe('first')
  callbacks.remove('test:id', 'one')
  // The list is now empty, so the value comes back unchanged.
  expect(callbacks.run('test:id', 'as it was')).toBe('as it was')
  callbacks.add('test:id', () => 'second', 0, 'one')
  expect(callbacks.run('test:id', '')).toBe('second')
})

test('returning undefined keeps the value in callbacks, but is passed on in promises', async () => {
  callbacks.add('test:nothing', () => {})
  promises.add('test:nothing', () => {})
  expect(callbacks.run('test:nothing', 5)).toBe(5)
  expect(await promises.run('test:nothing', 5)).toBeUndefined()
  // Only undefined keeps the value; null counts as a result and replaces it.
  callbacks.add('test:nothing', () => null)
  expect(callbacks.run('test:nothing', 5)).toBeNull()
})

test('a promise chain starts asynchronously and ends at the first failure', async () => {
  const steps: string[] = []
  promises.add('test:wait', async (value: number) => {
    steps.push('first')
    return value + 1
  })
  promises.add('test:wait', (value: number, step: number) => value * step)
  const result = promises.run('test:wait', 1, 10)
  // `run` awaits the value before its first function, even a plain number, so this line comes
  // before 'first'.
  steps.push('caller')
  // (1 + 1) * 10: the second function gets the first one's result and the same constant.
  expect(await result).toBe(20)
  expect(steps).toEqual(['caller', 'first'])
  // Priority -5 puts the rejection ahead of both earlier functions, so 'first' is not noted again
  // and `steps` keeps its two entries.
  promises.add('test:wait', () => Promise.reject(new Error('no key')), -5)
  await expect(promises.run('test:wait', 1)).rejects.toThrow('no key')
  expect(steps).toHaveLength(2)
})
