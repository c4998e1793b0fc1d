/*
 * Drives the admin information page in a browser against a test server: once as an administrator,
 * with changed data, a failing method and a replaced response, and once as a user who lacks the
 * permissions. The steps of the first test build on each other, since its room count is taken once
 * and carried through to the download.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

test('an administrator reads, refreshes and downloads the figures', async () => {
  const { open, server } = await startJourney()
  const page = await open('admin', '/admin')
  // Reads the cell afresh at each call, so that polling sees the redrawn figure.
  const rooms = () =>
    page
      .getByRole('row', { name: /^Total Rooms/ })
      .getByRole('cell')
      .innerText()
  const count = server.data.rooms.find().length
  await expect.poll(rooms).toBe(String(count))
  expect(await page.getByRole('rowheader', { name: 'Address' }).count()).toBe(2)

  server.data.rooms.insert({ t: 'c', name: 'one-more' })
  // The null entry stands before the real one: the page has to get past it and still show the
  // address.
  server.replaceMethod('instances/get', () => [null as never, { address: 'another:3000' }])
  await page.getByRole('button', { name: 'Refresh' }).click()
  await expect.poll(rooms).toBe(String(count + 1))
  await page.getByText('another:3000').waitFor()
  server.faults.set({ method: 'instances/get', error: 'error-not-allowed' })
  await page.getByRole('button', { name: 'Refresh' }).click()
  await page.getByRole('alert').getByText('Not allowed').waitFor()
  // Lifts the fault, so that the steps below meet a working server again.
  server.faults.set({})

  // The wait has to begin before the click, or a quick download could be missed.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Download Info' }).click(),
  ])
  expect(download.suggestedFilename()).toBe('statistics.json')
  expect(JSON.parse(readFileSync(await download.path(), 'utf8')).totalRooms).toBe(count + 1)

  const warning = page.getByText('requires oplog tailing')
  expect(await warning.count()).toBe(0)
  // From here on the browser gets this reply instead of the server's. Two instances without oplog
  // bring up the warning, which was absent a moment ago.
  await page.route('**/api/v1/statistics*', (route) =>
    route.fulfill({ json: { success: true, instanceCount: 2, oplogEnabled: false } }),
  )
  await page.getByRole('button', { name: 'Refresh' }).click()
  await warning.waitFor()
})

test('without permissions the information page shows the build and asks nothing, and the others refuse', async () => {
  const { open, url } = await startJourney()
  const page = await open('ann', '/admin/users')
  // Listening starts once the first page is open, so the list holds what the loop and the Info
  // page ask for.
  const requests: string[] = []
  page.on('request', (request) => requests.push(request.url()))
  for (const path of ['users', 'rooms', 'permissions', 'permissions/new', 'user-status-custom']) {
    await page.goto(`${url}/admin/${path}`)
    await page.getByText('You are not authorized to view this page.').waitFor()
  }
  await page.getByRole('link', { name: 'Info' }).click()
  await expect.poll(() => page.locator('[data-qa$=-title]').allInnerTexts()).toEqual(['Commit', 'Build Environment'])
  // The titles have been drawn by now, so a count of zero isn't just a page that was looked at too
  // early.
  expect(await page.getByRole('button', { name: 'Refresh' }).count()).toBe(0)
  expect(requests.filter((address) => /api\/v1\/(statistics|users\.list|rooms\.adminRooms)/.test(address))).toEqual([])
})
