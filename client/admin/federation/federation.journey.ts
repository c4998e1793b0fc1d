/*
 * Drives the federation dashboard in a browser against a test server whose methods are made to
 * fail or replaced, and checks what stays on screen.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

test('the dashboard refreshes its figures, and keeps the peers when their request fails', async () => {
  const { open, server } = await startJourney()
  const admin = await open('admin', '/admin/invites')
  // Installed before the dashboard opens, so that its interval runs on this clock and
  // `fastForward` can fire it.
  await admin.clock.install()
  await admin.getByRole('link', { name: 'Federation Dashboard' }).click()
  await admin.getByText('chat.harbour.example').waitFor()
  server.faults.set({ method: 'federation:getServers', error: 500 })
  // The null stands for a broken record, which must not keep the figure after it from showing.
  server.replaceMethod('federation:getOverviewData', () => ({
    data: [null as never, { title: 'Number_of_events', value: 4711 }],
  }))
  await admin.clock.fastForward(10_000)
  await admin.getByText('4711').waitFor()
  expect(await admin.locator('.federation-peers li').count()).toBe(3)
})

test('a dashboard that cannot be loaded tells why, and is tried again', async () => {
  const { open, server } = await startJourney()
  server.faults.set({ method: 'federation:getOverviewData', error: 'error-not-allowed' })
  const admin = await open('admin', '/admin/federation-dashboard')
  await admin.getByRole('alert').getByText('Not allowed').waitFor()
  await admin.getByRole('button', { name: 'Retry' }).focus()
  // Cleared before the retry, which would otherwise fail again.
  server.faults.set({})
  await admin.keyboard.press('Enter')
  await admin.locator('.pn-figures dd').first().waitFor()
  expect(await admin.getByRole('button', { name: 'Retry' }).count()).toBe(0)
})
