/*
 * Drives the client in a real page, with a double in place of the phone app's plugins. The double
 * notes what it is asked to do in window.asked, and the tests raise the app's events themselves,
 * then compare the notes, the address and the user's status on the server. One journey covers iOS
 * with push, links and the keyboard, the other Android with its time in the background. Timers run
 * on the page's installed clock, so a minute passes at once.
 */
import { devices } from 'playwright'
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'

declare global {
  interface Window {
    /** What the double of the phone app was asked to do. */
    asked: unknown[][]
    /**
     * Set by the double when the client registers its listener; a call stands for a tap on a
     * notification.
     */
    tap(notification: { payload: object }): void
  }
}

/**
 * Playwright sends this function to the page as source text, so it can use only its argument and
 * the page's globals, and nothing else from this module.
 */
const phoneApp = ({ server, platform }: { server: string; platform: string }) => {
  window.asked = []
  // Keeps the name and at most two arguments, without callbacks and undefined, so that the notes
  // can be carried out of the page and compared. startServer(host, path, done) becomes
  // ["startServer", host, path], and createChannel with its two callbacks first becomes
  // ["createChannel"].
  const record = (name: string) => (first: unknown, second?: unknown) =>
    void window.asked.push([
      name,
      ...[first, second].filter((value) => !['function', 'undefined'].includes(typeof value)),
    ])
  window.open = (address, target) => record('open')(address, target) ?? null
  window.parlonetShell = {
    server,
    device: { platform },
    keyboard: { hideFormAccessoryBar: record('hideBar') },
    servers: { serverExists: (host) => host === 'http://known.test', startServer: record('startServer') },
    Push: {
      createChannel: record('createChannel'),
      // The options are dropped on purpose: undefined is filtered out, and ["Configure"] is left.
      Configure: () => record('Configure')(undefined),
      addListener: (_, tap) => Object.assign(window, { tap }),
    },
  }
}

/**
 * The double and the clock must be in place before goto, because the client looks for the app and
 * starts its timers while loading. Push begins turned off, so that a test can watch it being
 * turned on.
 */
const startApp = async (platform: string) => {
  const { open, server, url } = await startJourney({ vylo: true })
  server.data.setSetting('Push_enable', false)
  const page = await open('ann', '/languages/en.json', devices['Pixel 7'])
  await page.addInitScript(phoneApp, { server: `${url}/`, platform })
  await page.clock.install()
  await page.goto(`${url}/home`)
  await page.locator('.phone-shell .vylo-home').waitFor()
  // Takes the notes out as it reads them, so each check sees only what came after the one before.
  const asked = () => page.evaluate(() => window.asked.splice(0))
  const send = (event: string) => page.evaluate((event) => document.dispatchEvent(new Event(event)), event)
  /** Where the page ends while a keyboard leaves 400 px of the window. */
  const endAboveKeyboard = () =>
    page.evaluate(() => {
      // No real keyboard opens here, so the window's height is faked before the event that makes
      // the client read it.
      Object.defineProperty(window, 'innerHeight', { value: 400 })
      dispatchEvent(new Event('native.keyboardshow'))
      return document.querySelector('.main-content')!.getBoundingClientRect().bottom
    })
  return { page, server, url, asked, send, endAboveKeyboard }
}

test('on iOS the page makes room for the keyboard, and push and links go through the app', async () => {
  const { page, server, url, asked, send, endAboveKeyboard } = await startApp('iOS')
  // Turned on after the start, this shows that push follows the setting without a reload. The
  // keyboard's bar is touched only after "deviceready".
  server.data.setSetting('Push_enable', true)
  await expect.poll(asked).toEqual([['createChannel'], ['Configure']])
  await send('deviceready')
  expect(await asked()).toEqual([['hideBar', false]])
  // A banner stands above the content, so the page ends at 400 only if the whole body shrinks and
  // not the content alone.
  const banner = { id: 'new', priority: 1, title: 'News', modifiers: [], read: false }
  server.data.users.update('id-ann', { $set: { banners: { new: banner } } })
  await page.locator('.pn-alerts').waitFor()
  expect(await endAboveKeyboard()).toBe(400)

  const tap = (payload: object) =>
    page.evaluate((payload) => window.tap({ payload: { rid: 'room', ...payload } }), payload)
  // Type "w" has no route, and the second server isn't known to the app, so neither tap may do
  // anything. The third is handed to the app with its path. The page stays at home through all
  // three.
  await tap({ host: `${url}/`, type: 'w', name: 'adams-brook-kitchen' })
  await tap({ host: 'http://unknown.test/', type: 'c', name: 'news' })
  await tap({ host: 'http://known.test/', type: 'c', name: 'news' })
  expect(page.url()).toBe(`${url}/home`)
  expect(await asked()).toEqual([['startServer', 'http://known.test', 'channel/news']])
  await tap({ host: `${url}/`, type: 'd', sender: { username: 'ben' } })
  await page.waitForURL(`${url}/direct/ben`)

  await page.evaluate(() => {
    // The client's own path must stay in the page; the outside address must go to the system
    // browser, even with its scheme in capitals.
    for (const href of ['/channel/help', 'HTTPS://outside.test/']) {
      document.body.appendChild(Object.assign(document.createElement('a'), { href })).click()
    }
  })
  expect(await asked()).toEqual([['open', 'HTTPS://outside.test/', '_system']])
  await page.waitForURL(`${url}/channel/help`)

  // A full address of the client's own server, written in a message, also has to open within the
  // client, without a call to the app.
  server.data.messages.insert({ rid: 'id-help', msg: `See ${url}/channel/news`, u: { _id: 'id-ben' }, ts: new Date() })
  await page.locator('.message').getByRole('link', { name: '/channel/news' }).click()
  await page.waitForURL(`${url}/channel/news`)
  expect(await asked()).toEqual([])
})

test('Android keeps its layout; the connection ends after a minute in the background, and comes back', async () => {
  const { page, server, asked, send, endAboveKeyboard } = await startApp('Android')
  await send('deviceready')
  expect(await asked()).toEqual([])
  expect(await endAboveKeyboard()).toBe(page.viewportSize()!.height)

  const status = () => server.data.users.findOne('id-ann')!.status
  const statuses: unknown[] = []
  // Collects changes of status only, so that the whole sequence can be compared at the end.
  server.data.users.onChange((_, user, before) => user.status !== before?.status && statuses.push(user.status))
  // A media element's "pause" doesn't bubble, but a capturing listener on the document would still
  // take it for the app's own.
  await page.evaluate(() => document.body.appendChild(new Audio()).dispatchEvent(new Event('pause')))
  await page.clock.fastForward(2000)
  await send('resume')
  await page.clock.fastForward(2000)
  await send('pause')
  await expect.poll(status).toBe('away')
  await send('resume')
  await expect.poll(status).toBe('online')
  await send('pause')
  // Just over the 60 seconds that the connection is kept. The earlier pause was resumed in time,
  // which must have stopped its timer.
  await page.clock.fastForward(61_000)
  await expect.poll(status).toBe('offline')
  // Another minute shows that the connection doesn't come back by itself, only on "resume".
  await page.clock.fastForward(61_000)
  expect(status()).toBe('offline')
  await send('resume')
  await expect.poll(status).toBe('online')
  // The sound that ended at first has changed nothing.
  expect(statuses).toEqual(['away', 'online', 'away', 'offline', 'online'])
})
