/*
 * Pins the exact text that the size, duration and load formatters give, with inputs at the edges
 * where a unit or a part changes.
 */
import { expect, test } from 'vitest'
import { formatCPULoad, formatHumanReadableTime, formatMemorySize } from './formatters'

test.each([
  [0, '0 bytes'],
  [1023, '1,023 bytes'],
  [1536, '1.50 kB'],
  [1024 ** 2, '1.00 MB'],
  [5 * 1024 ** 4, '5,120.00 GB'],
  ['12', null],
])('a size of %o reads %o', (bytes, text) => expect(formatMemorySize(bytes)).toBe(text))

// 86,459.9 is one day and 59.9 seconds: the empty hours and minutes vanish, and the fraction is
// cut off, not rounded.
test.each([
  [90_061, '1 days, 1 hours, 1 minutes, 1 seconds'],
  [86_459.9, '1 days, 59 seconds'],
  [0.5, ''],
])('%d seconds read %o', (seconds, text) => expect(formatHumanReadableTime(seconds)).toBe(text))

test('the load shows three figures', () => expect(formatCPULoad([0.5, 1, 1234.5, 9])).toBe('0.50, 1.00, 1,234.50'))
