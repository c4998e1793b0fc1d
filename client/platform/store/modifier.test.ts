/*
 * Checks how a change turns one record into another, without any collection. One table lists
 * changes with the fields they alter, the other lists changes that must be refused with a part of
 * the error's message. Both apply each change to the same `message`, which works only because the
 * original is never mutated.
 */
import { expect, test } from 'vitest'
import { applyChange, type Change } from './modifier'
import type { Selector } from './selector'
import type { Fields } from './values'

const message = {
  _id: 'a',
  msg: 'Hello',
  tcount: 2,
  u: { _id: 'ann', name: 'Ann' },
  replies: ['ann', 'ben'],
  urls: [{ url: 'one' }, { url: 'two' }],
}

// Expected values name only the fields that differ from `message`, so `{}` means no change. A
// removed field is given as undefined, which `toEqual` treats like a missing one. The selector
// matters only for paths with "$".
test.each<[Change, Fields, Selector?]>([
  [
    { $set: { msg: 'Hi', 'u.name': 'Anna', 'file.type': 'png' } },
    { msg: 'Hi', u: { _id: 'ann', name: 'Anna' }, file: { type: 'png' } },
  ],
  [{ $set: { 'urls.1.seen': true } }, { urls: [{ url: 'one' }, { url: 'two', seen: true }] }],
  [
    { $set: { 'urls.$.seen': true } },
    { urls: [{ url: 'one' }, { url: 'two', seen: true }] },
    { _id: 'a', 'urls.url': 'two' },
  ],
  [{ $set: { 'replies.$': 'cy' } }, { replies: ['ann', 'cy'] }, { $and: [{ replies: { $in: ['ben', 'dee'] } }] }],
  [{ $unset: { msg: 1, 'u.name': 1, 'no.such.field': 1 } }, { msg: undefined, u: { _id: 'ann' } }],
  [{ $inc: { tcount: -1, 'counts.seen': 1 } }, { tcount: 1, counts: { seen: 1 } }],
  [{ $addToSet: { replies: 'ben' } }, {}],
  [{ $addToSet: { urls: { url: 'two' }, tags: 'new' } }, { tags: ['new'] }],
  [{ $pull: { replies: 'ann', urls: { url: 'one' }, tags: 'x' } }, { replies: ['ben'], urls: [{ url: 'two' }] }],
  [{ $pull: { replies: { $in: ['ann', 'ben'] } } }, { replies: [] }],
  [{ $setOnInsert: { msg: 'new' } }, {}],
])('%j', (change, expected, selector = {}) => {
  const before = structuredClone(message)
  const changed = applyChange(message, change, selector)
  expect(changed).toEqual({ ...message, ...expected })
  expect(message).toEqual(before)
  // What the change doesn't touch is shared, not copied: that makes it quick to see that nothing changed there.
  if (!('u' in expected)) expect(changed.u).toBe(message.u)
})

// A polluted `Object.prototype` would show up on any fresh object, hence the check on `{}`. The
// changed record is checked as well, because its own prototype could have been swapped instead.
test('names from outside never reach a prototype', () => {
  const changed = applyChange(
    message,
    { $set: { '__proto__.isAdmin': true, 'constructor.prototype.isAdmin': true } },
    {},
  )
  expect(({} as Fields).isAdmin).toBeUndefined()
  expect((changed as Fields).isAdmin).toBeUndefined()
  expect(Object.getPrototypeOf(changed)).toBe(Object.prototype)
})

// The `_id` is guarded in both forms of change, operators and whole record. The last two cases
// fail for different reasons: one selector says nothing about `urls`, the other describes an item
// that isn't there.
test.each<[Change, string, Selector?]>([
  [{ $push: { replies: 'cy' } }, '$push'],
  [{ $set: { msg: 'Hi' }, tcount: 1 }, 'tcount'],
  [{ $set: { _id: 'b' } }, '_id'],
  [{ _id: 'b', msg: 'Hi' }, '_id'],
  [{ $set: { 'msg.length': 0 } }, 'length'],
  [{ $set: { 'replies.first': 'cy' } }, 'first'],
  [{ $inc: { msg: 1 } }, 'number'],
  [{ $addToSet: { msg: 'x' } }, 'list'],
  [{ $set: { 'urls.$.seen': true } }, 'urls.$.seen', { _id: 'a' }],
  [{ $set: { 'urls.$.seen': true } }, 'urls.$.seen', { 'urls.url': 'three' }],
])('refuses %j', (change, reason, selector = {}) => {
  expect(() => applyChange(message, change, selector)).toThrow(reason)
})
