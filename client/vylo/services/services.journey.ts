/*
 * Walks through the create menu as Ann, against a test server. She opens the list of services,
 * creates one after a refusal, and then starts a direct conversation. At the end discussions are
 * switched off, and the same button has to open the forum dialog instead of a menu.
 */
import { expect, test } from 'vitest'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'

test('the create menu makes a service, which the open list shows, and a direct conversation', async () => {
  const { open, server } = await startJourney({ vylo: true })
  server.data.setSetting('UI_Allow_room_names_with_special_chars', false)
  const ann = await open('ann', '/channel/general')
  const dialog = ann.getByRole('dialog')
  const create = dialog.getByRole('button', { name: 'Create' })
  const pick = async (typed: string, username: string) => {
    await dialog.locator('input[role=combobox]').fill(typed)
    await dialog.getByRole('option', { name: `@${username}` }).click()
  }
  await ann.getByRole('button', { name: 'Service', exact: true }).click()
  await ann.getByRole('cell', { name: 'Payroll' }).waitFor()

  await ann.getByRole('button', { name: 'Create new' }).click()
  expect(await ann.getByRole('menuitem').allInnerTexts()).toEqual(['Direct Messages', 'Forum', 'Discussion', 'Service'])
  await ann.getByRole('menuitem', { name: 'Service' }).click()
  await dialog.getByLabel('Service name').fill('Audit')
  // The name alone isn't enough, as no employee has been chosen yet.
  expect(await create.isDisabled()).toBe(true)
  // The picker passes what is typed through `cleanName`, so "An!" still has to find ann.
  await pick('An!', 'ann')
  // Flo is chosen so that the server refuses. The form has to stay open with its values, since
  // only her removal follows before the next try.
  await pick('flo', 'flo')
  expect(await accessibilityFaults(ann, 'dialog')).toEqual([])
  await create.click()
  await ann.getByText('Selected users are not employee in the organization').waitFor()
  await dialog.getByRole('button', { name: /Remove flo/i }).click()
  await create.click()
  // The 1 is the number of employees, which shows that Flo was left out.
  await ann.getByRole('row', { name: 'Audit 1 Adams & Brook' }).waitFor()

  await ann.getByRole('button', { name: 'Create new' }).click()
  await ann.getByRole('menuitem', { name: 'Direct Messages' }).click()
  await pick('ev', 'eve')
  await dialog.getByRole('combobox').waitFor({ state: 'hidden' })
  // No button is clicked: choosing Eve has moved the focus to the submit button, so Enter is
  // enough.
  await ann.keyboard.press('Enter')
  await ann.waitForURL(/\/direct\/eve$/)

  server.data.setSetting('Discussion_enabled', false)
  // The settings arrive in this order.
  server.data.setSetting('Site_Name', 'Ours')
  // The title follows the second setting, so once it has changed, the page has the first one too.
  await expect.poll(() => ann.title()).toContain('Ours')
  await ann.getByRole('button', { name: 'Create new' }).click()
  await ann.getByRole('dialog', { name: 'Create a new forum' }).waitFor()
})
