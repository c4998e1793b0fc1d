/*
 * Plays conferences in browser pages against a test server: embedded in the panel, carried along
 * into other rooms, and in a window of their own. The pages' global `conferenceLog` tells how the
 * embedding interface was used, with `dispose` as the sign that a conference was really ended.
 * What other users would notice is read from the room's `jitsiTimeout` on the server.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'
import { pressTabButton } from '../../../testing/tabButtons'

const start = async (...switches: string[]) => {
  const journey = await startJourney()
  for (const id of ['Jitsi_Enabled', 'Jitsi_Enable_Channels', ...switches]) journey.server.data.setSetting(id, true)
  return journey
}

test('ann starts a conference in the panel, and ben joins it from its message while it runs', async () => {
  const { open, server } = await start()
  const u = { _id: 'id-ben', username: 'ben' }
  // A message's id becomes the id of its row. The first looks like the element of an embedded
  // conference, the second makes the row a global under the name of the embedding interface.
  // Joining must be misled by neither.
  for (const _id of ['jitsiConferenceFrame0', 'JitsiMeetExternalAPI'])
    server.data.messages.insert({ _id, rid: 'id-lunch', msg: 'Not the conference', u, ts: new Date() })
  const [ann, ben] = await Promise.all([open('ann', '/channel/lunch'), open('ben', '/channel/lunch')])
  await ann.getByText('Not the conference').last().waitFor()
  await pressTabButton(ann, 'video')
  await ann.getByRole('button', { name: 'Yes' }).click()
  await ann.locator('.video-container iframe').waitFor()
  // The conference's name ends in the room's id. There is no token, as `Jitsi_Enabled_TokenAuth`
  // is off.
  expect(await ann.evaluate('conferenceLog[0][2]')).toMatchObject({ roomName: 'ParlonetStandInid-lunch', jwt: null })

  await ben.locator('.message', { hasText: 'Started a Video Call' }).waitFor()
  await ben.getByRole('button', { name: 'Click to join' }).click()
  // The link only opens the panel, which then asks. Cancelling closes it again, so ben never takes
  // part.
  await ben.getByRole('button', { name: 'Cancel' }).click()
  await ben.locator('.contextual-bar').waitFor({ state: 'detached' })

  // The prefix is part of the conference's name. Ann joined under the old name, so her
  // participation ends and takes the panel with it.
  server.data.setSetting('Jitsi_URL_Room_Prefix', 'Other')
  await ann.locator('.contextual-bar').waitFor({ state: 'detached' })
  expect(await ann.evaluate('conferenceLog.at(-1)')).toEqual(['dispose'])
  await pressTabButton(ann, 'video')
  await ann.getByRole('button', { name: 'Yes' }).click()
  await ann.frameLocator('.video-container iframe').getByRole('button', { name: 'Hang up' }).click()
  await ann.locator('.contextual-bar').waitFor({ state: 'detached' })

  // Five seconds ago leaves no time on the mark. The topic changes in the same update, so once ben
  // sees it, his page has the new timeout as well.
  server.data.rooms.update('id-lunch', { $set: { jitsiTimeout: new Date(Date.now() - 5000), topic: 'Over' } })
  await ben.getByText('Over', { exact: true }).waitFor()
  await ben.getByRole('button', { name: 'Click to join' }).click()
  await ben.getByText('The call has already ended').waitFor()
})

test('a conference goes on and can be ended while the user looks into other rooms', async () => {
  const { open, server } = await start()
  // With one open room allowed, visiting two others would drop lunch, and its panel with it, if
  // the conference didn't count as a use of the room.
  const ann = await open('ann', '/channel/lunch?maxRoomsOpen=1')
  await pressTabButton(ann, 'video')
  await ann.getByRole('button', { name: 'Yes' }).click()
  const conference = ann.locator('.video-container iframe')
  await conference.waitFor()
  // Another call rings. The question has to name the conference that a yes would end, and the no
  // leaves it running.
  server.notifyUser('id-ann', 'webrtc', 'call', { from: 'id-ben', room: 'id-lunch' })
  await ann.getByRole('dialog').getByText('This ends your running call (lunch).').waitFor()
  await ann.getByRole('button', { name: 'No', exact: true }).click()
  // The page would reload now if nothing held it.
  const body = '<script type="module" src="newer.js"></script>'
  await ann.route(/\/$/, (route) => route.fulfill({ contentType: 'text/html', body }))
  // Vite fires this event when a lazily loaded part of the program can't be fetched.
  await ann.evaluate(() => dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload: {} })))
  for (const room of ['general', 'news']) {
    await ann.locator(`.sidebar a[href$="/channel/${room}"]`).first().click()
    await ann.locator('.shown .pn-header').getByText(room).waitFor()
  }
  expect(await conference.count()).toBe(1)
  // The shown room is now news, so the conference is out of sight and the notice with its stop
  // button appears.
  await ann.getByRole('region', { name: 'Call' }).getByText('lunch').waitFor()
  await ann.locator('.sidebar a[href$="/channel/lunch"]').first().click()
  // Another tab would replace the panel and so end the conference, which is why the tab bar asks
  // first. Cancelling keeps it, as the count below shows.
  await pressTabButton(ann, 'members-list')
  await ann.getByRole('dialog').getByText('You will leave the video conference.').waitFor()
  await ann.getByRole('button', { name: 'Cancel' }).click()
  await ann.locator('.sidebar a[href$="/channel/general"]').first().click()
  expect(await conference.count()).toBe(1)
  // On a narrow screen with the menu open, the stop button must still be within reach.
  await ann.setViewportSize({ width: 390, height: 780 })
  await ann.locator('.shown .burger').click()
  await ann.getByRole('button', { name: 'Stop' }).click()
  await conference.waitFor({ state: 'detached' })
  expect(await ann.evaluate('conferenceLog.at(-1)')).toEqual(['dispose'])
})

test('a conference window waits for its token, takes the panel along when closed, and goes with the login', async () => {
  const { open, server } = await start('Jitsi_Open_New_Window', 'Jitsi_Enabled_TokenAuth')
  const ann = await open('ann', '/channel/lunch')
  // Waiting for the popup starts before the click; the other way round, the event could pass
  // unnoticed.
  const press = async (name: string) =>
    (await Promise.all([ann.waitForEvent('popup'), ann.getByRole('button', { name }).click()]))[0]

  // The delay leaves the window empty while the token is awaited. The refusal must then close it,
  // and no heartbeat may have marked the room.
  server.faults.set({ method: 'jitsi:generateAccessToken', error: 'error-not-allowed', delay: 500 })
  await pressTabButton(ann, 'video')
  const refused = await press('Yes')
  await expect.poll(() => refused.isClosed()).toBe(true)
  expect(server.data.rooms.findOne('id-lunch')?.jitsiTimeout).toBeUndefined()

  server.faults.set({})
  // The question was answered before the refusal, so the panel is idle and offers its own button.
  const conference = await press('Start video call')
  await conference.waitForURL(/\/conference\/ParlonetStandInid-lunch\?jwt=.+/)
  await ann.getByText('Opened in a new window.').waitFor()
  // The window goes on without its panel.
  await pressTabButton(ann, 'members-list')
  // This panel is a new one. It knows of the window through `takingPart` and starts as
  // 'in-window', without asking.
  await pressTabButton(ann, 'video')
  await ann.getByText('Opened in a new window.').waitFor()
  await expect.poll(() => server.data.rooms.findOne('id-lunch')?.jitsiTimeout).toBeInstanceOf(Date)
  await conference.close()
  await ann.locator('.contextual-bar').waitFor({ state: 'detached' })

  await pressTabButton(ann, 'video')
  const last = await press('Yes')
  await ann.getByText('Opened in a new window.').waitFor()
  await ann.locator('.sidebar').getByRole('button', { name: 'Ann Adams' }).click()
  await ann.getByRole('menuitem', { name: 'Logout' }).click()
  await ann.getByRole('button', { name: 'Logout' }).click()
  // Nobody closes this window by hand: the end of the login does.
  await expect.poll(() => last.isClosed()).toBe(true)
})
