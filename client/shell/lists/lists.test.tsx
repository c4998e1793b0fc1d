/*
 * Draws paged lists and tables in a real browser, with loaders that answer from an array of 60
 * users, and checks how loading, sorting and searching change the rows. The panels have fixed
 * heights because the number of pages that load by themselves depends on the room there is to
 * fill. Rows are read from the scroll area's DOM, so the tests see what is drawn and not what the
 * pager holds.
 */
import type { JSX } from 'solid-js'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { ReactiveVar } from '../../platform/reactivity'
import { pager } from '../../platform/requests'
import '../look/look.css'
import { createSort } from './createSort'
import { PagedList } from './PagedList'
import { PagedTable } from './PagedTable'
import { SearchField } from './SearchField'

/**
 * Two digits each, so that the order of the array is also the order of the texts, and a search for
 * `-07` finds exactly one user.
 */
const users = Array.from({ length: 60 }, (_, index) => ({ _id: `user-${String(index).padStart(2, '0')}` }))

const drawInPanel = (view: () => JSX.Element) => {
  draw(view).style.height = '300px'
}

const area = () => document.querySelector('.pn-list__scroll')!
const texts = (selector: string) => [...area().querySelectorAll(selector)].map((row) => row.textContent)
/**
 * Gives a list that would wrongly load once more the time to do so, before the calls are counted.
 */
const frames = async () => {
  for (let count = 0; count < 5; count++) await new Promise(requestAnimationFrame)
}

test('short pages follow each other until the list is full, the rest as it is scrolled, and a failure waits for Retry', async () => {
  const load = vi.fn(async (offset: number) => ({ rows: users.slice(offset, offset + 4) }))
  drawInPanel(() => {
    const list = pager(load)
    return (
      <PagedList label="Users" pager={list}>
        {(user) => <div class="pn-row">{user()._id}</div>}
      </PagedList>
    )
  })
  // Three pages of 4 rows. The poll ends as soon as there are 12, so only the count after some
  // more frames shows that no fourth page follows.
  await expect.poll(() => texts('li')).toHaveLength(12)
  await frames()
  expect(load).toHaveBeenCalledTimes(3)

  // Only the next call fails. Later ones slice the array again, so Retry can succeed.
  load.mockRejectedValueOnce(new Error('Too busy'))
  area().scrollTop = area().scrollHeight
  await expect.element(page.getByRole('alert')).toHaveTextContent('Too busy')
  await frames()
  // The failed call was the fourth. A list that tried again by itself would have made more by now.
  expect(load).toHaveBeenCalledTimes(4)
  await page.getByRole('button', { name: 'Retry' }).click()
  await vi.waitFor(() => {
    // Each page makes the list longer, so every attempt scrolls to the new end until the other 48
    // rows have come.
    area().scrollTop = area().scrollHeight
    expect(texts('li')).toEqual(users.map(({ _id }) => _id))
  }, 10_000)
})

test('a table is sorted and searched from its top, and a row is chosen', async () => {
  const chosen = vi.fn()
  const searched: string[] = []
  drawInPanel(() => {
    const text = new ReactiveVar('')
    const sort = createSort('name')
    const list = pager(
      async (_offset, { text, direction }) => {
        searched.push(text)
        const rows = users.filter(({ _id }) => _id.includes(text))
        return { rows: direction === 'asc' ? rows : rows.toReversed(), total: rows.length }
      },
      () => ({ text: text.get(), direction: sort.direction() }),
    )
    return (
      <PagedTable
        label="Users"
        pager={list}
        sort={sort}
        toolbar={<SearchField onSearch={(typed) => text.set(typed)} />}
        columns={[{ label: 'Name', sortBy: 'name', cell: (user) => user._id }, false]}
        empty="Nobody"
        onChoose={chosen}
      />
    )
  })
  // The click scrolls the last row into view, so the later check for a `scrollTop` of 0 proves
  // that sorting goes back to the top.
  await page.getByText('user-59').click()
  expect(chosen.mock.calls).toEqual([[users[59]]])
  // The table is already sorted by name, ascending, so `toggle` reverses it.
  await page.getByRole('button', { name: 'Name' }).click()
  await expect.poll(() => texts('td')[0]).toBe('user-59')
  expect(area().querySelector('th')?.ariaSort).toBe('descending')
  expect(area().scrollTop).toBe(0)

  await page.getByRole('searchbox').fill('-07')
  await expect.poll(() => texts('td')).toEqual(['user-07'])
  await userEvent.keyboard('x{Enter}')
  // Not polled: Enter must have started the search by the time the typing is over.
  expect(searched.at(-1)).toBe('-07x')
  await expect.element(page.getByText('Nobody')).toBeVisible()
})

test('on a low page the toolbar makes way for the rows', async () => {
  const { innerWidth, innerHeight } = window
  // Runs after a failure too, so that the small page doesn't reach the next test.
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
  await page.viewport(320, 256)
  draw(() => {
    const list = pager(async () => ({ rows: users.slice(0, 2) }))
    return (
      <PagedList label="Users" pager={list} toolbar={<div style={{ height: '180px' }}>Filters</div>}>
        {(user) => <div class="pn-row">{user()._id}</div>}
      </PagedList>
    )
  }).style.height = '200px'
  await expect.poll(() => texts('li')).toHaveLength(2)
  // The toolbar takes 180 of the 200 pixels. The wheel turns above it, not above the rows, and
  // must still bring the last row fully into view.
  await userEvent.wheel(page.getByText('Filters'), { delta: { y: 200 } })
  await expect.element(page.getByText('user-01')).toBeInViewport({ ratio: 1 })
})
