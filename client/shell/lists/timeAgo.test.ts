/*
 * Checks the edges of today and yesterday across a year's end; the dates are local in any zone.
 */
import { expect, test } from 'vitest'
import { timeAgo } from './timeAgo'

test.each([
  ['2025-01-01T00:00', '12:00 AM'],
  ['2024-12-31T23:59', 'yesterday'],
  ['2024-12-30T23:59', 'Dec 30, 2024'],
  [undefined, undefined],
])('on New Year’s Day %s reads %s', (date, text) => {
  expect(timeAgo(date, { now: new Date('2025-01-01T09:00') })).toBe(text)
})
