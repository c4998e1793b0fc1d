/*
 * Drives the client in a browser with Playwright, against the server that `startJourney` gives to
 * each test. A test arranges its case by changing the server's data, settings or faults directly,
 * opens a page as somebody or as a visitor, and then acts and looks by role, label and text. The
 * `waitFor` calls and polls wait for the client to catch up; a bare `count()` or `url()` reads the
 * moment, so it has to follow a wait that shows the page is ready.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { createRoom } from '../../server/chat/rooms'
import { signIn } from '../../testing/controls'
import { startJourney } from '../../testing/journey'

test('the loading indicator stays until the user’s data has loaded, and the embedding page gets the startup event', async () => {
  const { open, server } = await startJourney()
  server.data.settings.update('Iframe_Integration_send_enable', { $set: { value: true } })
  const outer = await open('ann', '/languages/en.json')
  // The executor of a promise runs at once, so `arrive` is assigned before the call further down.
  // The `!` tells the compiler so.
  let arrive!: () => void
  const held = new Promise<void>((resolve) => (arrive = resolve))
  // The request for the user's data stays unanswered until `arrive()` is called, so the loading
  // state lasts as long as the checks need it.
  await outer.route('**/api/v1/me', (route) => held.then(() => route.continue()))
  // Must start before the iframe exists: `waitForRequest` doesn't report requests that were made
  // earlier.
  const asked = outer.waitForRequest('**/api/v1/me')
  // The listener is added before the iframe, so no message from the client can be missed.
  await outer.evaluate(() => {
    const heard: string[] = []
    Object.assign(window, { heard })
    addEventListener('message', ({ data }) => heard.push(data.eventName))
    document.body.append(Object.assign(document.createElement('iframe'), { src: '/' }))
  })
  const client = outer.frameLocator('iframe')
  await asked
  await client.locator('.loading-animation').waitFor()
  // `count()` doesn't wait. Zero means something here because the animation has already been seen
  // while the request is held.
  expect(await client.locator('#parlonet').count()).toBe(0)
  arrive()
  await client.getByRole('main').getByRole('heading', { name: 'Home', exact: true }).waitFor()
  expect(await client.locator('.loading-animation').count()).toBe(0)
  const heard = () => outer.evaluate(() => (window as unknown as { heard: string[] }).heard)
  // Other events may be heard too, so they are filtered out. The message can come later than the
  // heading, hence the poll.
  await expect.poll(async () => (await heard()).filter((name) => name === 'startup')).toHaveLength(1)
})

/** The colour of the favicon's badge, sampled at its edge, where there is no text. */
const badgeColour = (page: Page) =>
  page.evaluate(async () => {
    // The image has to be decoded before it is drawn, or the canvas would stay empty.
    const icon = new Image()
    icon.src = document.querySelector<HTMLLinkElement>('link[rel="icon"]')!.href
    await icon.decode()
    const canvas = new OffscreenCanvas(64, 64)
    const pen = canvas.getContext('2d')!
    pen.drawImage(icon, 0, 0, 64, 64)
    // One pixel gives four bytes: red, green, blue and alpha. Padding keeps each at two digits, so
    // 29, 116, 245, 255 becomes "1d74f5ff".
    return [...pen.getImageData(61, 20, 1, 1).data].map((part) => part.toString(16).padStart(2, '0')).join('')
  })

test('title and favicon show the unread count', async () => {
  const { open, server } = await startJourney()
  const { subscriptions } = server.data
  const own = subscriptions.find({ 'u.username': 'ann' })
  // With all of Ann's subscriptions silenced, the one changed below decides the title alone.
  for (const { _id } of own) subscriptions.update(_id, { $set: { alert: false, unread: 0 } })
  const [{ _id }] = own
  const ann = await open('ann')
  // 999 is the last count shown as a number, and 1000 turns into "999+". An alert without a count
  // gives a dot. `$set` leaves other fields as they are, so the case with `unreadAlert` comes
  // last: it would silence those after it.
  const cases = [
    [{ alert: true, unread: 999 }, '(999) Parlonet', 'ac1b1bff'],
    [{ alert: true, unread: 1000 }, '(999+) Parlonet', '3d8a3aff'],
    [{ alert: true, unread: 0 }, '(•) Parlonet', '3d8a3aff'],
    [{ alert: true, unread: 0, unreadAlert: 'nothing' }, 'Parlonet', '1d74f5ff'],
  ] as const
  for (const [$set, title, colour] of cases) {
    subscriptions.update(_id, { $set })
    await expect.poll(() => ann.title()).toBe(title)
    await expect.poll(() => badgeColour(ann)).toBe(colour)
  }
})

test('a lost connection moves nothing, counts down to the next attempt, and comes back by itself or when asked', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general', { viewport: { width: 390, height: 780 } })
  // Measuring waits for the formatting buttons, since a composer that is still being drawn could
  // move by itself.
  await ann.getByRole('button', { name: 'Bold' }).waitFor()
  const box = ann.getByRole('textbox', { name: 'Message' })
  const place = await box.boundingBox()
  // Installed before the connection is lost, so that the timers of the countdown already run on
  // the clock that is paused later. Until then it runs on as usual.
  await ann.clock.install()
  const line = ann.getByText('Waiting for server connection')
  server.faults.set({ disconnect: 60_000 })
  await line.filter({ hasText: /trying again in (\d+ seconds|one second)/ }).waitFor()
  expect(await box.boundingBox()).toEqual(place)
  // As at 400% zoom
  await ann.setViewportSize({ width: 320, height: 200 })
  await ann.keyboard.type('a')
  const { y, height } = (await box.boundingBox())!
  // `y` grows downwards, so the lower edge of the message box must not reach below the upper edge
  // of the notice.
  expect(y + height).toBeLessThanOrEqual((await line.boundingBox())!.y)
  // Nothing is clicked here: the client has to reconnect by its own timer.
  server.faults.set({})
  await line.waitFor({ state: 'hidden' })

  server.faults.set({ disconnect: 60_000 })
  await line.waitFor()
  // While the page's clock stands still, no attempt comes by itself.
  await ann.clock.pauseAt(Date.now() + 10_000)
  // With the timers halted, only the click can bring the connection back. The fault is lifted
  // first, so that this attempt can succeed.
  const tryNow = ann.getByRole('button', { name: 'Try now' })
  await tryNow.waitFor()
  server.faults.set({})
  await tryNow.click()
  await line.waitFor({ state: 'hidden' })
})

test('after signing in, the user passes one screen at a time: username, new password, second factor', async () => {
  const { open, server } = await startJourney()
  const { users, roles } = server.data
  const { _id } = users.findOne({ username: 'eve' })!
  // Together with the role's `mandatory2fa` below, this makes all three screens due at once.
  users.update(_id, { $set: { username: undefined, requirePasswordChange: true } })
  roles.update('user', { $set: { mandatory2fa: true } })
  // The roles arrive late. `gate` must answer "loading" while there are none, instead of letting
  // Eve in without a second factor.
  server.faults.set({ rest: 'roles.list', delay: 1000 })
  const eve = await open()
  await eve.getByLabel('Email or username').fill('eve@parlonet.example')
  await eve.getByLabel('Password', { exact: true }).fill('parlonet')
  await eve.getByRole('button', { name: 'Login' }).click()

  await eve.getByLabel('Username').fill('eve')
  await eve.getByRole('button', { name: 'Use this username' }).click()
  await eve.getByLabel('Type your new password').fill('something new')
  await eve.getByRole('button', { name: 'Logout' }).waitFor()
  await eve.getByRole('button', { name: 'Reset' }).click()
  await eve.getByRole('button', { name: 'Enable two-factor authentication' }).waitFor()
  // The navigation belongs to the open client, so its absence shows that this screen really holds
  // the user back.
  expect(await eve.getByRole('navigation').count()).toBe(0)
  await eve.getByText('Your administrator requires').waitFor()
  await eve.getByRole('button', { name: 'Logout' }).waitFor()

  // Where the feature is off there is nothing to set up.
  server.data.settings.update('Accounts_TwoFactorAuthentication_Enabled', { $set: { value: false } })
  // There is no reload: `gate` is reactive, and with the setting off it no longer finds a second
  // factor lacking and returns "open".
  await eve.getByRole('navigation').waitFor()
})

test('a login token in the URL works, and is removed from the URL and the history', async () => {
  const { open, server, url } = await startJourney()
  const { token } = server.credentials.issue(server.data.users.findOne({ username: 'ann' })!._id)
  // The second parameter shows that only the token is taken out of the URL: `layout` is still
  // there after the move to the home page.
  const page = await open(undefined, `/channel/general?resumeToken=${token}&layout=embedded`)
  await page.getByRole('main').getByRole('heading', { name: 'Home', exact: true }).waitFor()
  expect(page.url()).toBe(`${url}/home?layout=embedded`)
  // Going back would bring up the token if its history entry had been left behind instead of
  // replaced.
  await page.goBack()
  expect(page.url()).not.toContain(token)
})

test('the next user to sign in gets the home page, with no menu open', async () => {
  const { open, server } = await startJourney()
  const page = await open('ann', '/channel/general', { viewport: { width: 390, height: 780 } })
  await page.getByRole('textbox', { name: 'Message' }).waitFor()
  await page.getByRole('button', { name: 'Menu' }).click()
  await page.getByRole('navigation').waitFor()
  // Ann loses her session from the server's side, while her menu is open and a room is shown.
  // Neither may be left over for Ben, who signs in on the same page without a reload.
  server.credentials.revokeOthers(server.data.users.findOne({ username: 'ann' })!._id, undefined)
  server.faults.set({ disconnect: 0 })
  await page.getByLabel('Email or username').fill('ben')
  await page.getByLabel('Password', { exact: true }).fill('parlonet')
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  expect(await page.getByRole('navigation').count()).toBe(0)
})

test('a custom script can choose the language', async () => {
  const { open, server } = await startJourney()
  // "de" comes out only if both functions work for the script and the browser's language is
  // English; otherwise it would be "fr" or no change.
  const value = "setLanguage(defaultUserLanguage().startsWith('en') ? 'de' : 'fr')"
  server.data.settings.update('Custom_Script_Logged_Out', { $set: { value } })
  const page = await open()
  await page.locator('html[lang=de]').waitFor()
})

test('a path is not found only once every feature has registered its routes, also without a login', async () => {
  const { open } = await startJourney()
  const page = await open()
  await page.getByLabel('Email or username').waitFor()
  let arrive!: () => void
  const held = new Promise<void>((resolve) => (arrive = resolve))
  // Holds back a script of the client, so that routes are still missing when the page loads again.
  // Until it arrives, an unknown path may yet turn out to belong to a feature.
  await page.route('**/chat-*.js', (route) => held.then(() => route.continue()))
  await page.goto(new URL('/no-such-page', page.url()).href)
  await page.getByLabel('Email or username').waitFor()
  expect(await page.getByText('404').count()).toBe(0)
  arrive()
  await page.getByText('404').waitFor()
})

test('with anonymous reading, the client opens without a login until the visitor asks to log in', async () => {
  const { open, server } = await startJourney()
  const allow = (value: boolean) => server.data.settings.update('Accounts_AllowAnonymousRead', { $set: { value } })
  allow(true)
  const reader = await open(undefined, '/home')
  await reader.getByRole('button', { name: 'Sign in to start talking' }).waitFor()
  // Withdrawing the permission must close a client that is already open, without a reload.
  allow(false)
  await reader.getByLabel('Email or username').waitFor()

  allow(true)
  // The visitor can't read this room, but its address must survive the login: afterwards Ann lands
  // in the room and not on the home page.
  createRoom(server, { t: 'p', name: 'inner-circle' }, server.data.users.findOne('id-ann'))
  await reader.goto(new URL('/group/inner-circle', reader.url()).href)
  await reader.getByRole('button', { name: 'Sign in to start talking' }).click()
  await signIn(reader, 'ann')
  await reader.getByRole('heading', { name: 'inner-circle' }).waitFor()
})

test('the browser’s Back takes a dialog and the account’s menu away with their page', async () => {
  const { open } = await startJourney()
  const page = await open('ann', '/account/profile')
  const menu = page.getByRole('navigation', { name: 'My Account' })
  await menu.getByRole('link', { name: 'Preferences' }).click()
  await page.getByRole('button', { name: /Download My Data/i }).click()
  await page.getByRole('dialog').waitFor()
  await page.goBack()
  await page.getByRole('heading', { name: 'Profile', exact: true }).waitFor()
  // The dialog is gone with the page that opened it, while the menu is back beside the profile.
  expect([await page.getByRole('dialog').count(), await menu.isVisible()]).toEqual([0, true])

  await menu.getByRole('button', { name: 'Close' }).click()
  await menu.waitFor({ state: 'hidden' })
  // Whether the menu shows follows the history: Back returns to the entry where it was open,
  // Forward to the one where it was closed.
  await page.goBack()
  await menu.waitFor()
  await page.goForward()
  await expect.poll(() => menu.isVisible()).toBe(false)
})

test('a toast leaves the Close button of a room’s panel free, also below a banner', async () => {
  const { open, server } = await startJourney()
  // Gives the admin a banner, which takes up room above the panel.
  server.data.settings.update('E2E_Enable', { $set: { value: true } })
  const page = await open('admin', '/channel/general')
  await page.locator('.pn-alerts').waitFor()
  await page.getByRole('button', { name: 'Room Info' }).click()
  const panel = page.locator('.contextual-bar')
  await panel.getByRole('button', { name: 'Edit' }).click()
  await panel.getByLabel('Topic').fill('Toast')
  await panel.getByRole('button', { name: 'Save' }).click()
  await page.locator('.pn-toast').waitFor()
  const toasts = (await page.locator('.pn-toasts').boundingBox())!
  const close = (await panel.getByRole('button', { name: 'Close' }).boundingBox())!
  // The toasts must start at or below the button's lower edge: with a button at 60 that is 40
  // high, at 100 or more.
  expect(toasts.y).toBeGreaterThanOrEqual(close.y + close.height)
})
