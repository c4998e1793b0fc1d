/*
 * Checks which name and days a range gets when it is stepped or typed. The clock stands at 31
 * March 2020, a Tuesday, so that the expected days are fixed.
 */
import dayjs from 'dayjs/esm'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toast } from '../../../shell/overlays/toasts'
import { type DateRange, hasNext, presetRange, setDateRange, updateDateRange } from './dateRange'

// Months count from 0, so 2 is March. Without fake timers this replaces only the date, and the
// polling below still runs on real time.
beforeEach(() => void vi.setSystemTime(new Date(2020, 2, 31, 10, 30)))
afterEach(() => void vi.useRealTimers())

const told = (range?: DateRange) => range && `${range.value} ${range.from.format('MM-DD')} ${range.to.format('MM-DD')}`

test.each<[string, (1 | -1)[], string, boolean]>([
  ['today', [-1], 'yesterday 03-30 03-30', true],
  ['today', [-1, -1], 'day 03-29 03-29', true],
  ['yesterday', [1], 'today 03-31 03-31', false],
  ['this-week', [-1, -1, 1], 'prev-week 03-22 03-28', true],
  ['this-month', [-1], 'prev-month 02-01 02-29', true],
  ['prev-month', [-1], 'month 01-01 01-31', true],
  ['prev-month', [1], 'this-month 03-01 03-31', false],
])('%s, moved by %j, is %s', (preset, steps, expected, goesOn) => {
  const range = steps.reduce((last, step) => updateDateRange(last, step)!, presetRange(preset))
  expect([told(range), hasNext(range)]).toEqual([expected, goesOn])
})

// The second row spans the current week but stays custom: a typed end is midnight, while the
// preset's is the last millisecond of 4 April.
test.each([
  ['2020-03-31', '2020-03-31', 'today 03-31 03-31'],
  ['2020-03-29', '2020-04-04', 'custom 03-29 04-04'],
  ['2020-04-01', '2020-04-02', undefined],
  ['2020-03-20', '2020-03-02', undefined],
  ['', '2020-03-02', undefined],
])('the typed range from "%s" to "%s" is %s', async (from, to, expected) => {
  const error = vi.spyOn(toast, 'error').mockClear()
  expect(told(setDateRange('custom', dayjs(from), dayjs(to)))).toBe(expected)
  await expect.poll(() => error.mock.calls.length).toBe(expected ? 0 : 1)
})
