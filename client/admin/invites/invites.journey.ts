/*
 * Checks the invite list in a browser: how limits and expiry read, that a refused removal keeps
 * the row, and that a second try removes the invite on the server too.
 */
import { expect, test } from 'vitest'
import { invites } from '../../../server/areas/invites'
import { startJourney } from '../../../testing/journey'

test('invite links show their limits, and leave the list only once the server has removed them', async () => {
  const { open, server } = await startJourney()
  const admin = await open('admin', '/admin/invites')
  // Positions count from 1: column 1 holds the token, 3 the expiration and 5 the uses left.
  const column = (index: number) => admin.locator(`tbody td:nth-child(${index})`).allTextContents()
  await expect.poll(() => column(3)).toEqual(['Never', 'Expired', '3 days'])
  expect(await column(5)).toEqual(['Unlimited', '0', '6'])

  // The first token is the one to remove, and the rest are what the server must still hold at the
  // end.
  const [first, ...rest] = await column(1)
  const remove = async () => {
    await admin.getByRole('button', { name: `Remove ${first}` }).click()
    await admin.getByRole('button', { name: 'Yes', exact: true }).click()
  }
  // The refused removal has to leave the row in place, as the second try looks for the same button
  // by its token.
  server.faults.set({ rest: 'removeInvite/:id', error: 'error-not-today' })
  await remove()
  await admin.getByText('Not today').waitFor()
  server.faults.set({})
  await remove()
  await admin.getByText('Showing 2 results').waitFor()
  expect(
    invites(server)
      .find()
      .map(({ _id }) => _id),
  ).toEqual(rest)
})

test("the time left is worded in the user's language", async () => {
  const { open, server } = await startJourney()
  // Set before the page opens, so that it is drawn in German from the start.
  server.data.users.update({ username: 'admin' }, { $set: { language: 'de' } })
  const admin = await open('admin', '/admin/invites')
  await admin.getByRole('cell', { name: '3 Tage' }).waitFor()
})
