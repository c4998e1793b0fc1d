import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

test('the dashboard refreshes its figures, and keeps the peers when their request fails', async () => {
  const { open, server } = await startJourney()
  const admin = await open('admin', '/admin/invites')
  await admin.clock.install()
  await admin.getByRole('link', { name: 'Federation Dashboard' }).click()
  await admin.getByText('chat.harbour.example').waitFor()
  server.faults.set({ method: 'federation:getServers', error: 500 })
  server.replaceMethod('federation:getOverviewData', () => ({ data: [{ title: 'Number_of_events', value: 4711 }] }))
  await admin.clock.fastForward(10_000)
  await admin.getByText('4711').waitFor()
  expect(await admin.locator('.federation-peers li').count()).toBe(3)
})
