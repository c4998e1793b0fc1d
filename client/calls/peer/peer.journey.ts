/*
 * Plays whole calls between browser pages and a sample server. `start` gives each test a server
 * and `enter`, which opens a room as some user and passes the page through `watchDevices`; this
 * has to come before the call, as `liveTracks` reads the list it leaves on the window.
 * `chooseCall` starts or joins through the members list, while `picture`, `seesMoving` and
 * `loudness` measure what arrives at the other side. Breaks are staged with the server's `faults`,
 * followed by an `online` event in the pages.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { samplePassword } from '../../../server/sample/users'
import { accessibilityFaults } from '../../../testing/accessibility'
import { button } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'
import { pressTabButton } from '../../../testing/tabButtons'

/**
 * For what depends on other pages: a connection between browsers, a status, or noticing that
 * somebody is gone.
 */
const patiently = { timeout: 30_000 }
const tile = (page: Page, name: string) => page.locator('.pn-call__tile', { hasText: name })

/** Records what the page captures, keeps the camera small, and makes the screen a green picture. */
const watchDevices = (page: Page) =>
  page.evaluate(() => {
    // Grows with each capture and is never emptied, so a track that an earlier capture left
    // running is found too.
    const tracks: MediaStreamTrack[] = []
    const keep = (stream: MediaStream) => {
      tracks.push(...stream.getTracks())
      return stream
    }
    const devices = navigator.mediaDevices
    // Bound, because the native method refuses to run without its `MediaDevices` object.
    const open = devices.getUserMedia.bind(devices)
    devices.getUserMedia = (wanted) =>
      open({ audio: wanted?.audio, video: wanted?.video && { width: 64, height: 48, frameRate: 5 } }).then(keep)
    // Answers without the browser's picker. The canvas is four times as wide as it is high, which
    // lets `picture` tell it from the camera.
    devices.getDisplayMedia = async () => {
      const canvas = Object.assign(document.createElement('canvas'), { width: 200, height: 50 })
      const context = Object.assign(canvas.getContext('2d')!, { fillStyle: 'green' })
      // A captured canvas yields a new frame only when it is painted on, so repainting keeps the
      // video going.
      setInterval(() => context.fillRect(0, 0, 200, 50), 200)
      return keep(canvas.captureStream())
    }
    Object.assign(window, { tracks })
  })

/**
 * Passed as a string, because `tracks` exists only in the page. Sorting makes the result
 * independent of the order of capture.
 */
const liveTracks = (page: Page) =>
  page.evaluate<string[]>(`tracks.filter((track) => track.readyState === 'live').map(({ kind }) => kind).sort()`)

const picture = (page: Page, name: string) =>
  tile(page, name)
    .locator('video')
    .evaluate((video: HTMLVideoElement) => {
      const context = new OffscreenCanvas(8, 8).getContext('2d')!
      context.drawImage(video, 0, 0, 8, 8)
      // The screen counts as wide, as 200 is more than 3 × 50; the camera does not, as 64 is less
      // than 3 × 48. For `dark`, each fourth value is skipped, being the alpha, and all the
      // colours must be below 20.
      return {
        frames: video.getVideoPlaybackQuality().totalVideoFrames,
        wide: video.videoWidth > 3 * video.videoHeight,
        dark: context.getImageData(0, 0, 8, 8).data.every((value, index) => index % 4 === 3 || value < 20),
      }
    })

/**
 * A single still frame is not enough: more than three must have come.
 */
const seesMoving = (page: Page, name: string) =>
  expect.poll(async () => (await picture(page, name)).frames, patiently).toBeGreaterThan(3)

/** The loudest sample of somebody's sound during 1.2 s: the fake microphone beeps more often than that. */
const loudness = (page: Page, name: string) =>
  tile(page, name)
    .locator('video')
    .evaluate(async (video: HTMLVideoElement) => {
      const context = new AudioContext()
      // At 48 kHz this many samples cover about 0.68 s, so reading every 200 ms leaves no gap in
      // which a beep could be missed.
      const analyser = new AnalyserNode(context, { fftSize: 32768 })
      // Taken from the stream and not from the element, which is muted in a tile.
      context.createMediaStreamSource(video.srcObject as MediaStream).connect(analyser)
      const samples = new Float32Array(analyser.fftSize)
      let loudest = 0
      // Sound ends the loop early; silence takes the full time and returns less than 0.01.
      while (context.currentTime < 1.2 && loudest < 0.01) {
        await new Promise((resolve) => setTimeout(resolve, 200))
        analyser.getFloatTimeDomainData(samples)
        loudest = samples.reduce((most, sample) => Math.max(most, sample), loudest)
      }
      await context.close()
      return loudest
    })

/** "Join" is offered only once a status has been heard. */
const chooseCall = async (page: Page, name: string) => {
  await pressTabButton(page, 'members-list')
  const entry = page.getByRole('menuitem', { name })
  await expect
    .poll(async () => {
      // The menu of the last attempt is closed, so that each attempt opens it anew with the
      // entries offered by then.
      if (await page.getByRole('menu').isVisible()) await page.keyboard.press('Escape')
      await page.locator('.pn-member-list__user', { hasText: 'ben' }).hover()
      await page.getByRole('button', { name: 'More: ben' }).click()
      await page.getByRole('menu').waitFor()
      return entry.count()
    }, patiently)
    .toBe(1)
  await entry.click()
  // Joining takes effect with the click; only a start is confirmed first.
  if (!name.startsWith('Start')) return
  const question = page.getByRole('dialog', { name: 'Are you sure?' })
  // The text names the room, so this helper can start calls in "general" only.
  await question.getByText('Everybody in "general" will be called.').waitFor()
  await button(question, name).click()
}

const start = async () => {
  const { open, server } = await startJourney()
  const enter = async (username: string, path = '/channel/general') => {
    const page = await open(username, path)
    // The message box appears with the room, and no call has begun by then.
    await page.locator('.js-input-message').waitFor()
    await watchDevices(page)
    return page
  }
  return { enter, server }
}

test('three people meet in a call, switch what they send, and one of them drops out', {
  timeout: 120_000,
}, async () => {
  const { enter, server } = await start()
  // An invisible person is named in the call too.
  server.data.users.update('id-cy', { $set: { status: 'offline', statusDefault: 'offline' } })
  // `ben` looks at another room, so the question has to reach him outside the one that is called.
  const [ann, ben] = await Promise.all([enter('ann'), enter('ben', '/direct/ann')])
  // A discussion is named by its title.
  const discussion = { prid: 'id-lunch', fname: 'Soup or salad?' }
  server.data.subscriptions.update({ rid: 'id-general', 'u._id': 'id-ben' }, { $set: discussion })
  await chooseCall(ann, 'Start video call')
  const question = ben.getByRole('dialog', { name: 'Group video call from Soup or salad?' })
  await question.getByRole('button', { name: 'Yes' }).click()
  await Promise.all([seesMoving(ann, 'ben'), seesMoving(ben, 'ann')])
  // Only now, so that her page has not heard the call ring.
  const arriving = enter('cy')

  // Proves that sound arrives at all; without it, the silence after muting would mean nothing.
  await expect.poll(() => loudness(ben, 'ann'), patiently).toBeGreaterThan(0.01)
  await button(ann, 'Mute').click()
  await button(ann, 'Turn the camera off').click()
  // A camera that is off shows as a black picture in a video that is still there.
  await expect.poll(async () => (await picture(ben, 'ann')).dark, patiently).toBe(true)

  await button(ann, 'Share your screen').click()
  // The shared screen is visible although the camera was turned off before.
  await expect.poll(() => picture(ben, 'ann'), patiently).toMatchObject({ wide: true, dark: false })
  // A new capture has not undone the muting.
  expect(await loudness(ben, 'ann')).toBeLessThan(0.01)
  // Camera and screen have both been captured by now, so a single live video track means that one
  // of them was let go.
  expect(await liveTracks(ann)).toEqual(['audio', 'video'])

  const cy = await arriving
  await chooseCall(cy, 'Join audio call')
  // `cy` joined with sound alone, so `ann` can only wait for the tile and not for a moving
  // picture.
  await Promise.all([seesMoving(cy, 'ann'), seesMoving(cy, 'ben'), tile(ann, 'cy').waitFor()])

  // With `ben` as the main picture, his leaving also has to take back that choice.
  await tile(ann, 'ben').click()
  await ben.close()
  // His leaving takes the others some seconds to notice.
  expect(await accessibilityFaults(ann, '.pn-call')).toEqual([])
  await tile(ann, 'ben').waitFor({ state: 'detached', ...patiently })
  // The choice is automatic again, and `cy` is the only participant left.
  expect(await ann.locator('.pn-call__main').innerText()).toBe('cy')

  await button(ann, 'Enlarge the call').click()
  await ann.locator('.pn-call--overlay').waitFor()
  // The panel must have given up its view when the overlay took over.
  expect(await ann.locator('.pn-call').count()).toBe(1)
  await ann.keyboard.press('Tab')
  await ann.locator('.pn-call--overlay .pn-call__tile:focus').waitFor()
  await ann.keyboard.press('Escape')
  // Closing the overlay puts the focus back on the button that opened it.
  await button(ann, 'Enlarge the call').and(ann.locator(':focus')).waitFor()
  await button(ann, 'Stop').click()
  expect(await liveTracks(ann)).toEqual([])
})

test('logging out ends the call, and the next person starts afresh', { timeout: 90_000 }, async () => {
  const { enter, server } = await start()
  const [page, ben] = await Promise.all([enter('ann'), enter('ben')])
  const signals: string[] = []
  const emit = server.streams.emit.bind(server.streams)
  // Listens in on what the server sends and passes it on unchanged. The signal is the second
  // argument, after its type; the `type` read from it is that of a session description.
  server.streams.emit = (stream, event, args, accepts) => {
    const { type, from, hasLeft } = (args[1] ?? {}) as { type?: string; from?: string; hasLeft?: boolean }
    if (type === 'offer' || hasLeft) signals.push(`${hasLeft ? 'goodbye' : type} ${from}`)
    emit(stream, event, args, accepts)
  }
  await chooseCall(page, 'Start video call')
  // `ann` stays alone in the call, so a goodbye is all that may be recorded from that login.
  await button(ben, 'No').click()
  await tile(page, 'you').waitFor()

  await page.locator('.sidebar').getByRole('button', { name: 'Ann Adams' }).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await button(page, 'Logout').click()
  // Filling the field waits for the login form, so the devices are checked only after the logout.
  await page.locator('input[type=password]').fill(samplePassword)
  expect(await liveTracks(page)).toEqual([])
  await page.getByRole('textbox').first().fill('cy')
  await button(page, 'Login').click()
  await page.getByRole('link', { name: 'general' }).first().click()

  await chooseCall(page, 'Start audio call')
  await ben.getByRole('dialog', { name: 'Group audio call' }).getByRole('button', { name: 'Yes' }).click()
  await tile(page, 'ben').waitFor()
  // Offers by `ben` are left out. What remains shows that the second login signals under its own
  // id and that nothing follows the goodbye of the first.
  expect(signals.filter((signal) => signal !== 'offer id-ben')).toEqual(['goodbye id-ann', 'offer id-cy'])
  expect(await liveTracks(page)).toEqual(['audio'])

  // The camera of only one side still reaches the other, even if it is turned on while the server is away.
  server.faults.set({ disconnect: 60_000 })
  await button(ben, 'Turn the camera on').click()
  // The button changes its name while the server is still away, so turning on the camera does not
  // wait for it.
  await button(ben, 'Turn the camera off').waitFor()
  server.faults.set({})
  for (const each of [page, ben]) await each.evaluate(`dispatchEvent(new Event('online'))`)
  await seesMoving(page, 'ben')
})

test('a call keeps ringing while the dialog below it finishes', async () => {
  const { enter, server } = await start()
  // Held back until the test calls it, so the dialog is still busy when the call rings.
  let answer: (() => void) | undefined
  server.replaceMethod('createDiscussion', async () => {
    await new Promise<void>((resolve) => (answer = resolve))
    return server.data.rooms.findOne('id-lunch')!
  })
  const ben = await enter('ben')
  await button(ben, 'Actions').click()
  await ben.getByRole('menuitem', { name: 'Discussion' }).click()
  await ben.getByLabel('Discussion name').fill('Plans')
  await button(ben.getByRole('dialog'), 'Create').click()
  // Waits until the server has received the request; before that there is nothing to release.
  await expect.poll(() => answer).toBeDefined()

  // Sent by the server in the name of `ann`, who has no page here. As no status follows, the
  // question stays for the full minute of patience.
  server.notifyUser('id-ben', 'webrtc', 'call', { from: 'id-ann', room: 'id-general', media: { audio: true } })
  await ben.getByRole('dialog', { name: 'Group audio call' }).waitFor()
  answer!()
  await ben.getByLabel('Discussion name').waitFor({ state: 'detached' })
  // The answer can only be given if the closing of the first dialog left the question alone.
  await button(ben, 'Yes').click()
  await tile(ben, 'you').waitFor()

  // The picture of a recording leaves its buttons free.
  await button(ben, 'Actions').click()
  await ben.getByRole('menuitem', { name: 'Video message' }).click()
  await button(ben, 'Start recording').waitFor()
  // Playwright clicks only what nothing else covers, so this fails if the recording lies over the
  // call's buttons.
  await button(ben, 'Stop').click()
  await tile(ben, 'you').waitFor({ state: 'detached' })
})

test('at a high zoom the buttons of a call can be scrolled to', async () => {
  const page = await (await start()).enter('ann')
  await chooseCall(page, 'Start audio call')
  await tile(page, 'you').waitFor()
  // As much as a window of 1280 by 1024 pixels has left at a zoom of 400 %.
  await page.setViewportSize({ width: 320, height: 256 })
  // Positive while the button's lower edge is beneath the window, negative once it has come into
  // view.
  const below = () => button(page, 'Stop').evaluate((stop) => stop.getBoundingClientRect().bottom - innerHeight)
  await expect.poll(below).toBeGreaterThan(0)
  // The wheel scrolls whatever is under the pointer, so the pointer has to be over the call.
  await page.locator('.pn-call__main').hover()
  await page.mouse.wheel(0, 60)
  await expect.poll(below).toBeLessThan(0)
})

test('two people who call each other at once are connected unasked, and may look elsewhere meanwhile', async () => {
  const { enter } = await start()
  const [ann, ben] = await Promise.all([enter('ann', '/direct/ben'), enter('ben', '/direct/ann')])
  const buttons = [ann, ben].map((page) => button(page, 'Start video call'))
  for (const page of [ann, ben]) await pressTabButton(page, 'user-info')
  // Both buttons must be there before either is clicked, so that the two calls start as close
  // together as possible.
  for (const start of buttons) await start.waitFor()
  await Promise.all(buttons.map((start) => start.click()))
  await Promise.all([seesMoving(ann, 'ben'), seesMoving(ben, 'ann')])
  for (const page of [ann, ben]) expect(await page.getByRole('dialog').count()).toBe(0)

  const notice = ann.locator('.pn-running')
  // The notice appears only when another room is looked at, as the next steps show.
  expect(await notice.count()).toBe(0)
  await ann.locator('.sidebar a[href$="/channel/general"]').first().click()
  await notice.getByText('ben').waitFor()
  expect(await accessibilityFaults(ann, '.pn-running')).toEqual([])
  await button(notice, 'Stop').click()
  // Calling back at once joins no call that is over.
  await button(ben, 'Stop').click()
  await button(ben, 'Start video call').click()
  // A fresh question proves that `ann` is not drawn back into the call that was just left.
  await ann.getByRole('dialog', { name: 'Direct video call from ben' }).waitFor()
  expect(await notice.count()).toBe(0)
  // Ringing alone opens no device.
  expect(await liveTracks(ann)).toEqual([])
})

test('a call outlasts a break of some seconds, and goes on in another page of the same user', {
  timeout: 120_000,
}, async () => {
  const { enter, server } = await start()
  const [ann, ben] = await Promise.all([enter('ann', '/direct/ben'), enter('ben', '/direct/ann')])
  for (const each of [ann, ben])
    await each.evaluate(() => {
      // Has to be in place before the call starts, since only connections made through the
      // replaced constructor are collected.
      const connections = new Set<RTCPeerConnection>()
      const Native = RTCPeerConnection
      window.RTCPeerConnection = class extends Native {
        constructor(config?: RTCConfiguration) {
          super(config)
          connections.add(this)
        }
      }
      Object.assign(window, {
        cut() {
          for (const connection of connections) {
            // Closing a connection fires no event on the side that closes it, so the change is
            // announced by hand.
            connection.close()
            connection.dispatchEvent(new Event('iceconnectionstatechange'))
          }
        },
      })
    })
  await pressTabButton(ann, 'user-info')
  await button(ann, 'Start audio call').click()
  await button(ben, 'Yes').click()
  await Promise.all([tile(ann, 'ben').waitFor(), tile(ben, 'ann').waitFor()])

  // With the server away too, neither side can signal for a new connection until the break is
  // over.
  server.faults.set({ disconnect: 8000 })
  for (const each of [ann, ben]) await each.evaluate('cut()')
  await tile(ann, 'ben').waitFor({ state: 'detached' })
  await new Promise((resolve) => setTimeout(resolve, 8000))
  for (const each of [ann, ben]) await each.evaluate(`dispatchEvent(new Event('online'))`)
  // Nobody has clicked anything: both pages were still in the call and found each other again.
  await Promise.all([tile(ann, 'ben').waitFor(), tile(ben, 'ann').waitFor()])

  const phone = await enter('ben', '/direct/ann')
  await pressTabButton(phone, 'user-info')
  await button(phone, 'Join audio call').click()
  // The page that entered last takes over, and the earlier page of the same user drops out.
  await Promise.all([tile(phone, 'ann').waitFor(), tile(ben, 'you').waitFor({ state: 'detached' })])
  expect(await liveTracks(ben)).toEqual([])
  await button(phone, 'Stop').click()
  // The earlier page does not step in again when the later one hangs up.
  await tile(ann, 'ben').waitFor({ state: 'detached' })
})

test('whoever has no camera is heard all the same, and a second call ends the first', async () => {
  const { enter, server } = await start()
  const [ann, ben] = await Promise.all([enter('ann'), enter('ben')])
  // Wraps the function left by `watchDevices`: a request with video fails as if there were no
  // camera, while one for sound alone goes through and is recorded.
  await ann.evaluate(() => {
    const devices = navigator.mediaDevices
    const open = devices.getUserMedia.bind(devices)
    devices.getUserMedia = (wanted) =>
      wanted?.video ? Promise.reject(new DOMException('', 'NotFoundError')) : open(wanted)
  })
  await chooseCall(ann, 'Start video call')
  await ann.getByText('Nobody can see you').waitFor()
  // Closed so that the same text further down can only come from the second attempt.
  await button(ann.locator('.pn-toast'), 'Close').click()
  await button(ben, 'Yes').click()
  await tile(ben, 'ann').waitFor()
  expect(await loudness(ben, 'ann')).toBeGreaterThan(0.01)
  await button(ann, 'Turn the camera on').click()
  await ann.getByText('Nobody can see you').waitFor()

  server.notifyUser('id-ben', 'webrtc', 'call', { from: 'id-cy', room: 'id-lunch', media: { audio: true } })
  const question = ben.getByRole('dialog', { name: 'Group audio call' })
  // The name in brackets is that of the call that would end, not of the one that rings.
  await question.getByText('This ends your running call (general).').waitFor()
  await button(question, 'Yes').click()
  await tile(ann, 'ben').waitFor({ state: 'detached' })
  await ben.locator('.shown .pn-header').getByText('lunch').waitFor()
  // Polled, as the old capture may still be ending while the new one opens.
  await expect.poll(() => liveTracks(ben)).toEqual(['audio'])
})

test('a question about a call closes once the caller has hung up, but not because of a cut', async () => {
  const { enter, server } = await start()
  const [ann, ben] = await Promise.all([enter('ann'), enter('ben')])
  await chooseCall(ann, 'Start audio call')
  const question = ben.getByRole('dialog', { name: 'Group audio call' })
  await question.waitFor()
  // Its end would come within five seconds.
  server.faults.set({ disconnect: 6000 })
  await new Promise((resolve) => setTimeout(resolve, 6000))
  for (const each of [ann, ben]) await each.evaluate(`dispatchEvent(new Event('online'))`)
  // Long enough for the question to close wrongly after the connection is back.
  await new Promise((resolve) => setTimeout(resolve, 5000))
  expect(await question.count()).toBe(1)
  await button(ann, 'Stop').click()
  // In a channel others might go on, so the question waits 3000 ms after the goodbye before it
  // closes.
  await question.waitFor({ state: 'detached' })
})

test('a ring ends when the call is answered or declined elsewhere, or the room left, and nobody blocked rings', async () => {
  const { enter, server } = await start()
  const [here, elsewhere] = await Promise.all([enter('ben'), enter('ben', '/direct/ann')])
  // Reaches all pages of `ben`. Without `media` the call is announced as an audio call.
  const ring = (room: string) => server.notifyUser('id-ben', 'webrtc', 'call', { from: 'id-ann', room })
  const question = elsewhere.getByRole('dialog', { name: 'Group audio call' })
  ring('id-general')
  await question.waitFor()
  await button(here, 'Yes').click()
  // The answering page now sends statuses under the user's own id, and these take back the ring on
  // the other page.
  await question.waitFor({ state: 'detached' })

  ring('id-lunch')
  await question.waitFor()
  // Without a subscription the room allows no calls, so its engine is dropped and takes the
  // question along.
  server.data.subscriptions.remove({ rid: 'id-lunch', 'u._id': 'id-ben' })
  await question.waitFor({ state: 'detached' })

  const tab = await elsewhere.context().newPage()
  await tab.goto(elsewhere.url())
  await tab.locator('.js-input-message').waitFor()
  server.data.subscriptions.update({ rid: 'id-annid-ben', 'u._id': 'id-ben' }, { $set: { blocker: true } })
  // The block must have arrived before the ring, or the ring would rightly be shown.
  await tab.getByText('This room is blocked').waitFor()
  ring('id-annid-ben')
  // Sent after the blocked one, so when its question is open, the earlier signal has had its
  // chance to ring.
  ring('id-design')
  await question.waitFor()
  await button(tab.getByRole('dialog'), 'No').click()
  await question.waitFor({ state: 'detached' })
  // A ring from the blocked room would have left a second dialog behind the declined one.
  for (const page of [tab, elsewhere]) expect(await page.getByRole('dialog').count()).toBe(0)
})
