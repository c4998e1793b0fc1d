/*
 * Starts the client while something is out of reach, and checks what the user sees or what the
 * page announces. The faults are set either in the browser, by aborting a request, or on the test
 * server, by cutting the connection. Two of the tests lift the fault again and expect the client
 * to recover without a reload.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

test('a language file that is unreachable leaves the client in English until it arrives', async () => {
  const { open, server, url } = await startJourney()
  server.data.users.update({ username: 'ann' }, { $set: { language: 'de' } })
  const ann = await open('ann', '/home')
  await ann.locator('html[lang=de]').waitFor()
  await ann.route('**/languages/de.json', (request) => request.abort())
  await ann.goto(`${url}/home`)
  // The page has to be drawn while the file is still blocked. Only then is the block removed, and
  // the language must follow by itself.
  await ann.getByRole('heading', { name: 'Home' }).waitFor()
  await ann.unrouteAll()
  await ann.locator('html[lang=de]').waitFor()
})

test('the password reset page reports in sight that the server is unreachable', async () => {
  const { open, server } = await startJourney()
  server.faults.set({ disconnect: 60_000 })
  const page = await open(undefined, '/reset-password/token')
  const tryNow = page.locator('.connection-status').getByRole('button')
  await tryNow.waitFor()
  // Waiting for the button also succeeds when it lies below the window's edge, so its lower edge
  // is compared with the window's height.
  const { y, height } = (await tryNow.boundingBox())!
  expect(y + height).toBeLessThanOrEqual(page.viewportSize()!.height)
})

test('a start without a connection announces no false status, and then every room with its size', async () => {
  const { open, server, url } = await startJourney()
  const page = await open('ann', '/terms-of-service')
  const ann = server.data.users.findOne({ username: 'ann' })!
  // The keys are the events to listen to, and the lists gather their details. The listeners are
  // added by an init script, which runs before the page's own scripts at the next navigation.
  const heard: Record<string, unknown[]> = { 'status-changed': [], 'unread-changed-by-subscription': [] }
  await page.exposeFunction('hear', (name: string, data: unknown) => heard[name].push(data))
  await page.addInitScript(`for (const name of ${JSON.stringify(Object.keys(heard))})
    addEventListener(name, ({ detail }) => hear(name, detail))`)
  server.faults.set({ disconnect: 60_000 })
  // Only when the server has stored her as offline is there a false status that the next start
  // could announce.
  await expect.poll(() => server.data.users.findOne(ann._id)?.status).toBe('offline')
  // Waiting for the response begins before the navigation, so a quick answer isn't missed.
  await Promise.all([page.waitForResponse('**/api/v1/me'), page.goto(`${url}/home`)])
  await page.locator('.connection-status').getByRole('button').waitFor()
  server.faults.set({})
  // The whole list is compared, so an "offline" announced before the "online" would fail.
  await expect.poll(() => heard['status-changed']).toEqual(['online'])

  const rooms = server.data.subscriptions
    .find({ 'u._id': ann._id, open: true, hideUnreadStatus: { $ne: true } })
    .map(({ rid }) => expect.objectContaining({ rid, usersCount: server.data.rooms.findOne(rid)!.usersCount }))
  // Further announcements are allowed, but each of these rooms must come at least once with its
  // number of users.
  await expect.poll(() => heard['unread-changed-by-subscription']).toEqual(expect.arrayContaining(rooms))
})
