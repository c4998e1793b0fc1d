/*
 * Checks `Pagination` by what it draws for a given count and offset, and by the numbers its
 * buttons report.
 */
import { Pagination } from '@parlonet/quenra'
import { expect, test, vi } from 'vitest'
import { draw } from '../../testing/draw'
import { all, texts } from '../testing/find'

test.each([
  [0, 0, '', '', '1 - 0 of 0'],
  [30, 25, '', '1 2', '26 - 30 of 30'],
  [60, 50, '25 50', '1 2 3', '51 - 60 of 60'],
  [1000, 100, '25 50 100', '1 2 3 4 5 ⋯ 40', '101 - 125 of 1000'],
  [1000, 125, '25 50 100', '1 ⋯ 5 6 7 ⋯ 40', '126 - 150 of 1000'],
  [1000, 875, '25 50 100', '1 ⋯ 35 36 37 ⋯ 40', '876 - 900 of 1000'],
  [1000, 900, '25 50 100', '1 ⋯ 36 37 38 39 40', '901 - 925 of 1000'],
])('%i items from offset %i', (count, current, sizes, pages, range) => {
  draw(() => <Pagination count={count} current={current} />)
  expect(texts('.pnx-pagination__left li').join(' ')).toBe(sizes)
  // The arrow buttons have no text, so the joined string has spaces at its ends.
  expect(texts('.pnx-pagination__right li').join(' ').trim()).toBe(pages)
  expect(texts('.pnx-pagination__right > span')).toEqual([`Showing results ${range}`])
})

test('its buttons report offsets and sizes, except those that lead nowhere', () => {
  const [onSetCurrent, onSetItemsPerPage] = [vi.fn(), vi.fn()]
  draw(() => <Pagination count={60} current={55} {...{ onSetCurrent, onSetItemsPerPage }} />)
  // Offset 55 is on the third and last page, so the buttons for 25 items, page 3 and forward are
  // disabled and stay silent. Back reports 25, page 1 reports 0 and page 2 reports 25.
  for (const button of all('button')) button.click()
  expect(onSetItemsPerPage.mock.calls.flat()).toEqual([50])
  expect(onSetCurrent.mock.calls.flat()).toEqual([25, 0, 25])
})
