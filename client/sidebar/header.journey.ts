import { expect, test } from 'vitest'
import { startJourney } from '../../server/journey'

test('how the rooms are listed changes at once, lasts, and is the same in every browser', async () => {
  const { open, server } = await startJourney()
  const [ann, other] = [await open('ann', '/home'), await open('ann', '/home')]
  const headings = (page = ann) => page.locator('.rooms-list__type').allInnerTexts()
  await expect.poll(() => headings(other)).toEqual(['Unread', 'Favorites', 'Conversations'])
  server.faults.set({ method: 'saveUserPreferences', delay: 1000 })
  await ann.getByRole('button', { name: 'Sort' }).click()
  await ann.getByRole('switch', { name: 'Unread on Top' }).click()
  await expect.poll(() => headings(), { timeout: 500 }).toEqual(['Favorites', 'Conversations'])
  await expect.poll(() => headings(other)).toEqual(['Favorites', 'Conversations'])
  await ann.reload()
  await expect.poll(() => headings()).toEqual(['Favorites', 'Conversations'])
})

test('a view that the server refuses goes back to the one before', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  server.faults.set({ method: 'saveUserPreferences', delay: 500, error: 'error-not-allowed' })
  await ann.getByRole('button', { name: 'View Mode' }).click()
  await ann.getByRole('menuitem', { name: 'Extended' }).click()
  await ann.locator('.sidebar--extended').waitFor()
  await ann.locator('.sidebar--condensed').waitFor()
  expect(await ann.getByRole('alert').innerText()).toBe('Not allowed')
})
