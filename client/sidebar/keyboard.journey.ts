/*
 * Walks through the sidebar with the keyboard in one long session: the sort menu, the room list,
 * the user menu and the search. The steps build on each other, since the order chosen first
 * decides where later keys land in the list.
 */
import { expect, test } from 'vitest'
import { addMember, createRoom } from '../../server/chat/rooms'
import { startJourney } from '../../testing/journey'

test('the room list, the menus and the search follow the keyboard', async () => {
  const { open, server } = await startJourney()
  const user = server.data.users.findOne({ username: 'ann' })!
  // Three digits throughout make the order by name the same as by number, and a hundred rooms put
  // most rows out of view.
  for (let i = 100; i < 200; i++)
    addMember(server, user, createRoom(server, { t: 'c', name: `zone-${i}`, fname: `zone-${i}` }))
  // Ann is not added to this room, so the search can find it only through the server.
  createRoom(server, { t: 'c', name: 'xylophones' })
  const ann = await open('ann', '/home')
  const focused = ann.locator(':focus')

  await ann.getByRole('button', { name: 'Sort' }).click()
  // In a plain radio group this arrow would select Alphabetical. Here only the focus moves, so
  // Activity stays checked until Enter.
  await ann.getByRole('radio', { name: 'Activity' }).press('ArrowUp')
  expect(await ann.getByRole('radio', { name: 'Activity' }).isChecked()).toBe(true)
  await ann.keyboard.press('Enter')
  await ann.getByRole('button', { name: 'Sort' }).click()
  expect(await ann.getByRole('radio', { name: 'Alphabetical' }).isChecked()).toBe(true)
  await ann.keyboard.press('Escape')

  const first = ann.locator('.sidebar-item__link').first()
  const name = () => focused.locator('.sidebar-item__ellipsis').textContent()
  await first.focus()
  const firstName = await name()
  await ann.keyboard.press('End')
  await expect.poll(name).toBe('zone-199')
  await ann.keyboard.press('PageUp')
  // A page up from 199 must land 10 to 29 rows higher, on 170 to 189, which leaves room for
  // different window heights.
  await expect.poll(name).toMatch(/^zone-1[78]/)
  await ann.keyboard.press('Home')
  await expect.poll(name).toBe(firstName)

  await ann.getByRole('button', { name: 'Ann Adams,' }).click()
  await expect.poll(() => focused.getAttribute('class')).toContain('pn-popover__item')
  await ann.keyboard.press('ArrowDown')
  expect(await focused.innerText()).toBe('Away')
  await ann.keyboard.press('Escape')

  await ann.keyboard.press('Control+k')
  const field = ann.getByRole('combobox', { name: 'Search' })
  await field.fill('xy')
  await ann.getByRole('option', { name: 'xylophones' }).waitFor()
  // From here on no reply arrives, so the results can come only from filtering those already
  // received: "xyl" still matches, but "xylx" doesn't.
  server.faults.set({ method: 'spotlight', drop: true })
  await field.press('l')
  expect(await ann.getByRole('option').allInnerTexts()).toEqual(['xylophones'])
  await field.press('x')
  expect(await ann.getByRole('option').count()).toBe(0)
})
