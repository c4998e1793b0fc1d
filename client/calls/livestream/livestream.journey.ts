/*
 * Drives the livestream panel and its popout in a browser page against a test server. The tests
 * follow a stream from its setting to its clearing, and a broadcast that ends through a call, a
 * lost media server or a reload. `start` gives each of them the same ground: both settings
 * switched on and ann as owner of the lunch room with the panel open.
 */
import { expect, test } from 'vitest'
import { broadcasts } from '../../../server/areas/conferences/broadcasts'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { pressTabButton } from '../../../testing/tabButtons'

const start = async () => {
  const { open, server, url } = await startJourney()
  for (const id of ['Livestream_enabled', 'Broadcasting_enabled']) server.data.setSetting(id, true)
  server.data.subscriptions.update({ rid: 'id-lunch', 'u._id': 'id-ann' }, { $set: { roles: ['owner'] } })
  const ann = await open('ann', '/channel/lunch')
  const body = await (await fetch(`${url}/stand-in/player_api`)).text()
  // Requests for the player script are answered with the test server's own, so no outside service
  // is needed, and the tests can read `playerLog` and call `setPlayerState`.
  await ann.route(/youtube\.com/, (route) => route.fulfill({ body, contentType: 'text/javascript' }))
  await pressTabButton(ann, 'livestream')
  const press = (name: string) => ann.getByRole('button', { name, exact: true }).click()
  // A function, so that each use reads the room's present state rather than a copy from the start.
  return { ann, press, server, room: () => server.data.rooms.findOne('id-lunch')! }
}

test('a stream is set, announced, played and cleared', async () => {
  const { ann, press, server, room } = await start()
  const source = ann.getByLabel('Livestream source (URL):')
  // This announcement lacks the 'openBroadcast' callback, so neither clearing nor setting a stream
  // may touch it.
  server.data.rooms.update('id-lunch', { $set: { announcement: 'Soup is free' } })
  await ann.getByText('Soup is free').waitFor()
  await press('Clear')
  await ann.getByText('Livestream source changed successfully').waitFor()
  expect(room().announcement).toBe('Soup is free')

  await source.fill('https://youtu.be/abc')
  await source.press('Enter')
  // After saving, the form gives way to the address. The click opens it again for the second save.
  await ann.locator('.livestream-source').click()
  expect(room().announcement).toBe('Soup is free')
  // With the text gone the place is free, so saving the same source again now does announce the
  // stream.
  server.data.rooms.update('id-lunch', { $set: { announcement: '' } })
  await ann.locator('.announcement').waitFor({ state: 'detached' })
  await source.press('Enter')
  // The click runs the announcement's callback, which opens the popout without the panel's play
  // button.
  await ann.locator('.announcement').getByText('Broadcast is now live').click()
  expect(room().streamingOptions).toMatchObject({ type: 'livestream', id: 'abc', isAudioOnly: false })
  await ann.locator('iframe#ytplayer').waitFor()
  expect(await accessibilityFaults(ann, '.pn-popout-wrapper, .contextual-bar')).toEqual([])
  await ann.evaluate('setPlayerState(2)')
  for (const name of ['Play', 'Mute', 'Minimize', 'Close Livestream']) await press(name)
  // One entry for the creation with the parsed id 'abc', then one for each button in the order
  // pressed: Play, Mute, Minimize (a size of 0 by 0) and Close.
  const asked = [['create', 'abc'], ['playVideo'], ['mute'], ['setSize', 0, 0], ['destroy']]
  expect(await ann.evaluate('playerLog')).toEqual(asked)

  await ann.locator('.livestream-source').click()
  await press('Clear')
  await ann.locator('.announcement').waitFor({ state: 'detached' })
  expect(room().streamingOptions).toEqual({})
})

test('a broadcast belongs to the room in which it began, and gives way to a call', async () => {
  const { ann, press, server, room } = await start()
  // Waiting for the popup starts before the press, since the window could otherwise open before
  // anyone listens.
  const [signIn] = await Promise.all([ann.waitForEvent('popup'), press('Broadcast my Camera')])
  await signIn.getByText('You are signed in').waitFor()
  await signIn.close()
  await ann.locator('.pn-popout__controls--record.ready').waitFor()
  // The handle holds the stream itself, so it can still be asked after the popout and its video
  // element are gone.
  const camera = await ann
    .locator('#player')
    .evaluateHandle((video: HTMLVideoElement) => video.srcObject as MediaStream)

  // Ann moves to another room before going live. The options must still land in the lunch room,
  // whose id the view took at its setup.
  await ann.locator('a[href$="/channel/general"]').first().click()
  await ann.locator('.shown .pn-header').getByText('general').waitFor()
  await press('Go live')
  const broadcast = () => broadcasts(server).find()[0]
  await expect.poll(() => room().streamingOptions?.id).toBe(broadcast()._id)

  // The incoming call needs the window, so the question appears. Agreeing must clear the room's
  // options, complete the broadcast and switch the camera off.
  server.notifyUser('id-ann', 'webrtc', 'call', { from: 'id-ben', room: 'id-annid-ben', media: { audio: true } })
  await ann.getByRole('dialog').getByText('Your broadcast will end').waitFor()
  await press('Yes')
  await expect.poll(() => room().streamingOptions).toEqual({})
  await expect.poll(broadcast).toMatchObject({ status: 'complete', active: false })
  expect(await camera.evaluate((stream) => stream.active)).toBe(false)
})

test('a broadcast that loses its media server while it goes live says so, and leaves a stream set meanwhile', async () => {
  const { ann, press, server, room } = await start()
  // With this field set, the broadcast gets ready without the sign-in window of the test above.
  server.data.users.update('id-ann', { $set: { 'settings.livestream': {} } })
  // From here on `mediaSocket` holds the socket that the page opened last, which is the one made
  // by `sendCamera`.
  await ann.evaluate(() => {
    const Native = WebSocket
    window.WebSocket = class extends Native {
      constructor(...given: ConstructorParameters<typeof WebSocket>) {
        super(...given)
        Object.assign(window, { mediaSocket: this })
      }
    }
  })
  await press('Broadcast my Camera')
  await ann.locator('.pn-popout__controls--record.ready').waitFor()
  // The delay keeps `goLive` waiting for a second, long enough to set another stream and close the
  // socket in between.
  server.faults.set({ method: 'setLivestreamStatus', delay: 1000 })
  await press('Go live')
  const streamingOptions = { url: 'https://example.org/film' }
  server.data.rooms.update('id-lunch', { $set: { streamingOptions } })
  await ann.locator('.livestream-source').waitFor()
  await ann.evaluate('mediaSocket.close()')
  await ann.getByText('Your broadcast has ended').waitFor()
  await ann.locator('.pn-popout').waitFor({ state: 'detached' })
  await expect.poll(() => broadcasts(server).find()[0].status).toBe('complete')
  // The room's address is no longer the broadcast's own, so ending the broadcast leaves the
  // options alone.
  expect(room().streamingOptions).toEqual(streamingOptions)
})

test('a broadcast gives way to no other window unasked, and ends with its page', async () => {
  const { ann, press, server, room } = await start()
  server.data.users.update('id-ann', { $set: { 'settings.livestream': {} } })
  await press('Broadcast my Camera')
  await ann.locator('.pn-popout__controls--record.ready').waitFor()
  await press('Go live')
  // The switch button appears only when the room has an address, so the options have to be saved
  // first.
  await expect.poll(() => room().streamingOptions?.id).toBeDefined()
  await press("Switch to current room's livestream")
  await ann.getByText('Your broadcast will end').waitFor()
  await ann.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  expect(await ann.locator('.pn-popout__controls--record.broadcasting').count()).toBe(1)

  // The page asks before it unloads during a broadcast. Accepting lets the reload go on, and its
  // pagehide event ends the broadcast.
  ann.on('dialog', (question) => question.accept())
  await ann.reload()
  await expect.poll(() => room().streamingOptions).toEqual({})
  await expect.poll(() => broadcasts(server).find()[0].status).toBe('complete')
})
