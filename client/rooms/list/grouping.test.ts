/*
 * Checks whether a message continues the group of the one before it and whether it begins a day.
 * Each case starts from two messages by one author at the same moment, changes what it names, and
 * compares both flags.
 */
import { expect, test } from 'vitest'
import type { MessageRecord } from '../../foundation/data/records'
import { type Grouping, placeOf } from './grouping'

const settings = { showreply: true, Message_GroupingPeriod: 300_000 }
/**
 * Local time, as in the comparison of days. Even 9999 seconds later it is still the same day.
 */
const noon = new Date(2026, 11, 23, 12)

/**
 * `after` is in seconds: 300.001 gives 300,001 ms, one more than the period allows.
 */
const message = ({ after = 0, ...fields }: Partial<MessageRecord> & { after?: number }): MessageRecord => ({
  _id: 'second',
  rid: 'room',
  msg: 'hi',
  u: { _id: 'ann', username: 'ann' },
  ts: new Date(noon.getTime() + after * 1000),
  ...fields,
})

const grouped = { sequential: true, newDay: false }
const alone = { sequential: false, newDay: false }
const first = { sequential: false, newDay: true }
/**
 * With this, replies are compared by thread alone, so neither the other author nor the long pause
 * separates them.
 */
const replies = { shouldCollapseReplies: true }
const ben = { _id: 'ben', username: 'ben' }

test.each<[string, object, object, object, Partial<Grouping>?]>([
  ['exactly the period later', {}, { after: 300 }, grouped],
  ['a moment more', {}, { after: 300.001 }, alone],
  ['by somebody else', {}, { u: ben }, alone],
  ['under another name', {}, { alias: 'Bot' }, alone],
  ['after one that stands alone', { groupable: false }, {}, alone],
  ['over midnight', { ts: new Date(2026, 11, 22, 23, 59, 30) }, { ts: new Date(2026, 11, 23, 0, 0, 30) }, first],
  ['in a broadcast', {}, {}, alone, { room: { _id: 'room', t: 'c', broadcast: true } }],
  ['a reply after its parent', { _id: 'parent', u: ben }, { tmid: 'parent', after: 9999 }, grouped, replies],
  ['a reply after another one', { tmid: 'parent', u: ben }, { tmid: 'parent' }, grouped, replies],
  ['a reply in another thread', { tmid: 'other' }, { tmid: 'parent' }, alone, replies],
  ['the talk after a reply', { tmid: 'parent' }, {}, alone, replies],
  ['in a list of chosen messages', {}, {}, alone, { groupable: false, showDateSeparator: false }],
])('%s', (_, before, after, place, list) => {
  // The id comes first, so that a case can make this message the parent.
  const previous = message({ _id: 'first', ...before })
  expect(placeOf(message(after), previous, { settings, ...list })).toEqual(place)
})

test('the first message of a list begins a day', () => {
  expect(placeOf(message({}), undefined, { settings })).toEqual(first)
})
