/*
 * Takes an administrator through the rooms page in a single test: scrolling through a crowd of
 * rooms, editing several in the panel and deleting one. What the page shows is compared with the
 * records on the server. Later steps rest on earlier ones; for instance, lisbon-events has to
 * become a default before its change to a private group can raise a question.
 */
import { expect, test } from 'vitest'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'

test('120 rooms scrolled impatiently are 120 different rows, and the panel edits the room that was clicked', async () => {
  const { open, server } = await startJourney({ crowd: true })
  const page = await open('admin', '/admin/rooms')
  const rows = page.locator('tbody tr')
  const panel = page.locator('.contextual-bar')
  const choose = (name: string) => rows.filter({ hasText: name }).first().click()
  const edit = (label: string) => panel.getByRole('button', { name: `Edit ${label}` }).click()
  const save = () => panel.getByRole('button', { name: 'Save' }).click()
  const stored = (name: string) => server.data.rooms.findOne({ name })

  await page.getByText('Showing 50 results').waitFor()
  await expect
    .poll(async () => {
      // Scrolls on every poll without waiting for the last page to arrive, so requests may
      // overlap. The set counts different rows, and the plain count that follows rules out
      // doubles.
      await page.locator('.pn-list__scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
      return new Set(await rows.allInnerTexts()).size
    })
    .toBe(120)
  expect(await rows.count()).toBe(120)

  await choose('madrid-events')
  await edit('Topic')
  // Left unsaved on purpose: choosing another room has to drop the text, and the last check of
  // this step finds no room with that topic.
  await panel.getByRole('textbox').fill('Meant for Madrid')
  await choose('warsaw-events')
  expect(await page.locator('tr[aria-current]').allInnerTexts()).toEqual([expect.stringContaining('warsaw-events')])
  await edit('State')
  await panel.getByLabel('Archived').check()
  expect(await accessibilityFaults(page, '.pn-page-frame')).toEqual([])
  await save()
  // A saved state closes the panel, so its disappearance tells that the server has answered.
  await panel.waitFor({ state: 'detached' })
  expect(server.data.rooms.find({ archived: true, name: /-events$/ }).map(({ name }) => name)).toEqual([
    'warsaw-events',
  ])
  expect(server.data.rooms.findOne({ topic: 'Meant for Madrid' })).toBeUndefined()

  const direct = page.getByLabel('Direct Messages')
  await direct.check()
  // The " x " between usernames marks a direct room. An empty table would pass this test too,
  // which is why the count is compared next.
  await expect.poll(async () => (await rows.allInnerTexts()).every((text) => text.includes(' x '))).toBe(true)
  expect(await rows.count()).toBe(server.data.rooms.find({ t: 'd' }).length)
  await direct.uncheck()

  await page.getByRole('searchbox').last().fill('lisbon-events')
  await page.getByText('Showing 1 results').waitFor()
  await choose('lisbon-events')
  await edit('Name')
  await panel.getByRole('textbox').fill('<b> c')
  await page.keyboard.press('Enter')
  await page.getByText('<b> c is not a valid room name').waitFor()

  // The refused name left its form open. Opening the topic closes it, since one variable names the
  // open row.
  await edit('Topic')
  await panel.getByRole('textbox').fill('Refused')
  server.faults.set({ method: 'saveRoomSettings', error: 'error-not-allowed' })
  await save()
  await page.getByText('Not allowed').waitFor()
  expect(await page.getByText('Room topic changed successfully').count()).toBe(0)
  // Without this the saves that follow would be refused as well.
  server.faults.set({})

  await edit('Default')
  await panel.getByLabel('True').check()
  await save()
  await expect.poll(() => rows.first().innerText()).toContain('True')
  // The row for the default flag leaves the panel open after saving, so the next edit can start at
  // once.
  await edit('Type')
  await panel.getByLabel('Private Group').check()
  await save()
  // Cancelling sends nothing and keeps the form with Private Group chosen, so pressing Save again
  // brings up the same question.
  await page.locator('.pn-modal').getByRole('button', { name: 'Cancel' }).click()
  await save()
  await page.getByRole('button', { name: 'Yes' }).click()
  await panel.waitFor({ state: 'detached' })
  expect(stored('lisbon-events')).toMatchObject({ t: 'p', default: false })
  // Closing the panel doesn't clear the choice, so the tab button opens the same room again.
  await page.getByRole('button', { name: 'Room Info' }).click()
  await edit('Type')
  await panel.getByLabel('Channel', { exact: true }).check()
  await save()
  // It is no default any more, so nothing is asked.
  await expect.poll(() => stored('lisbon-events')?.t).toBe('c')
  await panel.waitFor({ state: 'detached' })

  await choose('lisbon-events')
  await panel.getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('button', { name: 'Yes, delete it!' }).click()
  // The search still holds the name, so the reloaded list is empty. The deletion also cleared the
  // choice, which closes the panel.
  await page.getByText('No results found for: lisbon-events').waitFor()
  expect(stored('lisbon-events')).toBeUndefined()
  expect(await panel.count()).toBe(0)
})
