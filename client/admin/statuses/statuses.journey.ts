/*
 * Takes one custom status through its life in the browser: a refused name, a save, the enlarged
 * preview, an edit and the deletion. The steps build on each other, and the row is found
 * throughout by "On the", which both of its names share.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

test('a status is added, edited and deleted', async () => {
  const { open } = await startJourney()
  const page = await open('admin', '/admin/user-status-custom')
  const panel = page.locator('.contextual-bar')
  const row = page.locator('tbody tr', { hasText: 'On the' })
  const press = (name: string) => panel.getByRole('button', { name, exact: true }).click()

  await page.getByRole('button', { name: 'Add Custom User Status' }).click()
  // The blanks around the name belong to the case: it still has to count as the existing "Having
  // lunch".
  await panel.getByLabel('Name').fill(' Having lunch ')
  await press('Save')
  await page.getByText('The Custom User Status Name is already in use.').waitFor()
  await panel.getByLabel('Name').fill('On the road')
  await panel.getByLabel('Presence').selectOption('Away')
  await press('Save')
  await expect.poll(() => row.getByRole('cell').allInnerTexts()).toEqual(['On the road', 'Away'])

  await row.click()
  const preview = async () => (await panel.locator('.user-status-preview').boundingBox())!.width
  const small = await preview()
  await press('Enlarge')
  expect(await preview()).toBeGreaterThan(3 * small)
  await press('Edit')
  // Going to another row and back leaves the open edit form, so Edit has to be pressed once more.
  await page.locator('tbody tr', { hasText: 'Having lunch' }).click()
  await row.click()
  await press('Edit')
  await panel.getByLabel('Name').fill('On the train')
  await panel.getByLabel('Presence').selectOption('None')
  await press('Save')
  await expect.poll(() => row.getByRole('cell').allInnerTexts()).toEqual(['On the train', ''])

  await row.click()
  await press('Delete')
  await page.getByRole('button', { name: 'Yes, delete it!' }).click()
  await row.waitFor({ state: 'detached' })
  expect(await panel.count()).toBe(0)
})
