/*
 * Checks the user administration in the browser against a test server. The first journey searches,
 * edits, deletes and invites, and delays some answers to see what happens when the panel is closed
 * or the field changed in the meantime. The second makes sure that someone without the right to
 * see the list can still add a user and causes no request for the list.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

test('an administrator finds a user, deletes them from their card, and invites people', async () => {
  const { open, server } = await startJourney({ crowd: true })
  const mailed: string[] = []
  // Collects the recipients for the counts further down; `void` drops the new length that push
  // returns.
  server.mail = (to) => void mailed.push(to)
  const page = await open('admin', '/admin/users')
  const panel = page.locator('.contextual-bar')
  const rows = page.locator('tbody tr')

  await page.getByText('Showing 50 results').waitFor()
  // A lone parenthesis is no valid regular expression, yet the search has to answer it with an
  // empty list and not fail.
  await page.locator('#users-filter').fill('(')
  await page.getByText('No results found for: (').waitFor()
  await page.locator('#users-filter').fill('^BEN@')
  await expect.poll(() => rows.count()).toBe(1)
  await page.getByRole('button', { name: 'User Info' }).click()
  await panel.getByText('Please select an user').waitFor()
  await rows.click()
  await panel.getByText('ben@parlonet.example').waitFor()

  // The list shows a change also to whoever has gone on before the answer.
  await panel.getByRole('button', { name: 'Edit' }).click()
  await panel.getByLabel('Name', { exact: true }).fill('Benjamin')
  // Half a second leaves time to close the panel first, so the new name has to reach the row
  // without the form being open.
  server.faults.set({ method: 'insertOrUpdateUser', delay: 500 })
  await panel.getByRole('button', { name: 'Save' }).click()
  await panel.getByRole('button', { name: 'Close' }).click()
  await rows.getByText('Benjamin').click()

  await panel.getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('button', { name: 'Yes, delete it!' }).click()
  await page.getByRole('button', { name: 'User Info' }).click()
  await panel.getByText('Please select an user').waitFor()

  await page.getByRole('button', { name: 'Add User' }).click()
  // The user chosen earlier must not leak into the form for a new one.
  expect(await panel.getByLabel('Username').inputValue()).toBe('')

  await page.getByRole('button', { name: 'Invite Users' }).click()
  const field = panel.getByLabel('Send invitation email')
  await field.fill('nobody a@-b')
  await panel.getByRole('button', { name: 'Send' }).click()
  await page.getByText("You haven't provided any valid email address.").waitFor()
  // Mixes a comma, a blank, a semicolon and a line break as separators. "word" is no address and
  // falls out, which leaves three.
  await field.fill("o'hara@example.org, root@host;word\nB@example.org")
  await panel.getByRole('button', { name: 'Send' }).click()
  await expect
    .poll(() => panel.getByRole('listitem').allInnerTexts())
    .toEqual(["o'hara@example.org", 'root@host', 'B@example.org'])
  expect(mailed).toHaveLength(3)
  expect(await field.inputValue()).toBe('')

  // What is written before the answer is there at the next visit.
  server.faults.set({ method: 'sendInvitationEmail', delay: 300 })
  await field.fill('next@example.org')
  await panel.getByRole('button', { name: 'Send' }).click()
  await field.fill('late@example.org')
  await panel.getByText('next@example.org').waitFor()
  await panel.getByRole('button', { name: 'Close' }).click()
  await page.getByRole('button', { name: 'Invite Users' }).click()
  expect(await field.inputValue()).toBe('late@example.org')

  // What was sent isn't offered again to whoever has closed the panel before the answer.
  await panel.getByRole('button', { name: 'Send' }).click()
  await panel.getByRole('button', { name: 'Close' }).click()
  await page.waitForTimeout(500)
  expect(mailed).toHaveLength(5)
  await page.getByRole('button', { name: 'Invite Users' }).click()
  expect(await field.inputValue()).toBe('')
})

test('whoever may only create users does so without their list', async () => {
  const { open, server } = await startJourney()
  server.data.permissions.update('create-user', { $set: { roles: ['user'] } })
  // Starts on another address so that the listener is in place before the users page can make its
  // first request.
  const ann = await open('ann', '/avatar/nobody')
  const requests: string[] = []
  ann.on('request', (request) => requests.push(request.url()))
  await ann.goto(`${server.url}/admin/users`)
  await ann.getByText('You are not authorized to view this page.').waitFor()
  await ann.getByRole('button', { name: 'Add User' }).click()
  await ann.locator('.contextual-bar').getByLabel('Username').waitFor()
  expect(requests.filter((address) => address.includes('users.list'))).toEqual([])
})
