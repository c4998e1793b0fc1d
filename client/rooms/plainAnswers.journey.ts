/*
 * Gives the client incomplete role entries, a null in a bulk deletion, channels with little more
 * than a name and an odd address, and checks that it still draws what it can.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../testing/journey'

test('fields that a server leaves out or sends as null do no harm', async () => {
  const { open, server } = await startJourney()
  const rid = 'id-lunch'
  const { _id, username } = server.data.users.findOne({ username: 'dee' })!
  server.data.messages.insert({ rid, msg: 'Pizza', u: { _id, username }, ts: new Date() })
  // The entry without `u` comes first, so the label "Owner" shows that the client got past it.
  server.replaceMethod('getRoomRoles', () => [
    { rid, roles: ['leader'] } as never,
    { rid, u: { _id, username }, roles: ['owner'] },
  ])
  const ann = await open('ann', '/channel/lunch')
  const pizza = ann.locator('.message', { hasText: 'Pizza' })
  await pizza.getByText('Owner').waitFor()
  server.notifyRoom(rid, 'deleteMessageBulk', { rid, ts: { $gt: new Date(0) }, users: null as never })
  await pizza.waitFor({ state: 'detached' })

  server.replaceMethod('browseChannels', () => ({ results: [{ name: 'one' }, { name: 'two' }] as never }))
  await ann.getByRole('button', { name: 'Directory' }).click()
  await expect.poll(() => ann.locator('tbody tr').count()).toBe(2)

  // Plain objects inherit a `constructor`, so a lookup by that name can find something that was
  // never registered.
  await ann.goto(`${server.url}/room-not-found/constructor/x`)
  await ann.getByRole('heading', { name: 'Room not found' }).waitFor()
})
