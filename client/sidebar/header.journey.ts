/*
 * Checks in real pages that list options apply at once, reach the server, survive a reload and are
 * undone when refused. `listed` reduces the room list to plain values, which the tests poll until
 * they match. Faults and replaced methods on the test server separate the optimistic change from
 * the confirmed one.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { notAllowed } from '../../server/core/errors'
import { startJourney } from '../../testing/journey'

/** The list options that the user can change. */
const listed = (page: Page) =>
  page.locator('.rooms-list').evaluate((list) => ({
    sections: Array.from(list.querySelectorAll('h3'), (heading) => heading.textContent),
    favourites: Array.from(list.querySelectorAll('.type-favorite .sidebar-item__ellipsis'), (name) => name.textContent),
    rowHeight: list.querySelector('li')?.offsetHeight,
    hasPictures: Array.from(list.querySelectorAll('img')).some((picture) => picture.checkVisibility()),
  }))

test('how the rooms are listed changes at once, lasts, and is the same in every browser', async () => {
  const { open, server } = await startJourney()
  const [ann, other] = [await open('ann', '/home'), await open('ann', '/home')]
  // Changed in place by the loop below, so every round also checks that the earlier choices still
  // hold.
  const expected = {
    sections: ['Unread', 'Favorites', 'Conversations'],
    favourites: ['general', 'design'],
    rowHeight: 32,
    hasPictures: true,
  }
  await expect.poll(() => listed(ann)).toEqual(expected)
  // The reply is dropped, so any change shown is optimistic.
  server.faults.set({ method: 'saveUserPreferences', drop: true })
  // Each row gives the menu button, the role and name of the choice, and the one part of the list
  // that it changes.
  for (const [menu, role, choice, change] of [
    ['Sort', 'switch', 'Unread on Top', { sections: ['Favorites', 'Conversations'] }],
    ['Sort', 'radio', 'Alphabetical', { favourites: ['design', 'general'] }],
    ['View Mode', 'menuitem', 'Medium', { rowHeight: 40 }],
    ['View Mode', 'menuitem', 'Hide Avatars', { hasPictures: false }],
  ] as const) {
    await ann.getByRole('button', { name: menu }).click()
    await ann.getByRole(role, { name: choice }).click()
    // `Object.assign` returns the same `expected` object, so changes add up. By the third round
    // the missing Unread section, the new order of favourites and the height of 40 must all be
    // true together.
    await expect.poll(() => listed(ann)).toEqual(Object.assign(expected, change))
  }
  // Nothing was clicked in this page, so it can know the choices only from the server, which must
  // have saved them although the replies were dropped.
  await expect.poll(() => listed(other)).toEqual(expected)
  await ann.reload()
  await expect.poll(() => listed(ann)).toEqual(expected)
})

test('a view that the server refuses goes back to the one before', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  // Deliberately not awaited here: both the server method and the test wait for this one promise.
  const extended = ann.locator('.sidebar--extended').waitFor()
  // The refusal is held back until the new view has been seen. An earlier one could undo the
  // change before the test noticed it.
  server.replaceMethod('saveUserPreferences', async () => {
    await extended
    throw notAllowed()
  })
  await ann.getByRole('button', { name: 'View Mode' }).click()
  await ann.getByRole('menuitem', { name: 'Extended' }).click()
  await extended
  await ann.locator('.sidebar--condensed').waitFor()
  expect(await ann.getByRole('alert').innerText()).toBe('Not allowed')
})
