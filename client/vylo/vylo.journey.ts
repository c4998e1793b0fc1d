/*
 * Drives a browser through the chat as the platform's users meet it: signing in and out, changing
 * users, organisations, the widget, banners and error reports. Each test starts a server of its
 * own and steers it directly, by its data, its credentials and its faults, then waits for the page
 * to follow. Who is logged in shows in the welcome text or in the stored entry "pn-login". Many
 * tests first open an address other than the chat's, so that cookies, routes or scripts are in
 * place before the chat itself loads.
 */
import { devices, type Frame, type Page } from 'playwright'
import { expect, test } from 'vitest'
import { assignChat, openChat } from '../../server/areas/customerService/chats'
import { tables } from '../../server/areas/customerService/tables'
import { invites } from '../../server/areas/invites'
import { platformCookie } from '../../server/areas/vylo/platform'
import { postMessage } from '../../server/chat/messages'
import type { Server } from '../../server/core/server'
import { samplePassword } from '../../server/sample/users'
import { accessibilityFaults } from '../../testing/accessibility'
import { button } from '../../testing/controls'
import { type Desktop, fakeDesktop } from '../../testing/desktop'
import { startJourney } from '../../testing/journey'
import { chooseRoomAction } from '../../testing/roomMenu'
import { openPanel } from '../../testing/tabButtons'

/**
 * Exists only in pages that have run fakeDesktop, so it can be used only inside functions that are
 * evaluated there.
 */
declare const desktop: Desktop

const start = () => startJourney({ vylo: true })

const kitchen = '/kitchen/adams-brook-kitchen'

/**
 * Reads the names as they stand at that moment, without waiting. While the list may still change,
 * it belongs inside a poll.
 */
const listed = (page: Page) => page.locator('.rooms-list .sidebar-item__ellipsis').allTextContents()
const loginLink = (page: Page) => page.getByRole('link', { name: 'Login' })

/**
 * Opens a menu by the selector of its button and picks an entry. Both clicks wait for their
 * element, so a menu that is slow to open does no harm.
 */
const choose = async (page: Page, opener: string, name: string) => {
  await page.locator(opener).click()
  await page.getByRole('menuitem', { name }).click()
}

/**
 * Makes the browser look as if this user had signed in at the platform, without going there. A
 * second call for another user replaces the cookie, since its name and address stay the same.
 */
const leaveCookie = (page: Page, server: Server, username: string) =>
  page.context().addCookies([{ ...platformCookie(server, server.data.users.findOne({ username })!), url: server.url }])

/**
 * Takes a frame too, because the widget's form stands inside one. The password's label is matched
 * exactly, which keeps out controls whose label merely contains the word.
 */
const fillForm = async (page: Page | Frame, username: string, password = samplePassword) => {
  await page.getByLabel('Email').fill(`${username}@parlonet.example`)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await button(page, 'Login').click()
}

// The trailing comma makes the first text no JSON. The second lacks three addresses, and
// EMBEDDING_ORIGIN isn't among those missed, so it may be left out. The third shows that it is
// checked all the same once it is given.
test.each([
  ['{ "APP_ENV": "live", }', 'JSON'],
  ['{ "APP_ENV": "live", "CVP_HOME_URL": "https://platform.test" }', 'lacks CVP_VYLO_URL, CVP_API_URL, CVP_BLOG_URL'],
  [
    `{ "APP_ENV": "live", "CVP_HOME_URL": "platform.test", "CVP_VYLO_URL": "https://chat.test/",
      "CVP_API_URL": "https://api.test", "CVP_BLOG_URL": "https://blog.test", "EMBEDDING_ORIGIN": "platform.test" }`,
    '"https://" is missing in CVP_HOME_URL, EMBEDDING_ORIGIN',
  ],
])('an operator who has written %s into the page is told what is wrong', async (config, problem) => {
  const { open, url } = await startJourney()
  const page = await open(undefined, '/avatar/nobody')
  // Changes the chat's page on its way to the browser, so the server itself can keep its ordinary
  // settings.
  await page.route(`${url}/`, async (route) => {
    const answer = await route.fetch()
    // The lazy match ends with the opening tag, and the text goes right behind it. A function as
    // the replacement keeps a dollar sign in the text from being read as a pattern.
    const body = (await answer.text()).replace(/<script id="public-config".*?>/, (start) => start + config)
    await route.fulfill({ response: answer, body })
  })
  // Listening has to begin before the page loads, or a message logged early would be missed.
  const told = page.waitForEvent('console', (message) => message.type() === 'error' && message.text().includes(problem))
  await page.goto(url)
  await page.getByText(problem).waitFor()
  await told
})

test('a newcomer passes the platform, stands in general, and leaves no session behind', async () => {
  const { open, url } = await start()
  const page = await open()
  // Decoding this value throws. It stands for a cookie that has nothing to do with the chat,
  // beside which the sign-in must still come up.
  await page.context().addCookies([{ name: 'foreign', value: '%E0%A4%A', url }])
  await loginLink(page).waitFor()
  // In a browser the password is asked for at the platform, so the chat's own page has no field at
  // all.
  expect(await page.locator('input').count()).toBe(0)
  await loginLink(page).click()
  await page.getByLabel('Email or username').fill('ann')
  await page.getByLabel('Password').fill(samplePassword)
  await page.keyboard.press('Enter')
  await page.locator('#chat-window-id-general .message').first().waitFor()
  expect(await listed(page)).toEqual(expect.arrayContaining(['design', 'Ben Brook', 'Adams & Brook team']))

  await choose(page, '.sidebar__header-avatar', 'My Account')
  await page.waitForURL(`${url}/account`)
  await expect.poll(() => page.locator('.side-menu a[aria-current]').allTextContents()).toEqual(['Preferences'])
  expect(await page.locator('.side-menu a').count()).toBe(1)
  // The menu doesn't offer the security page, and its address leads back to the account page as
  // well.
  await page.goto(`${url}/account/security`)
  await page.waitForURL(`${url}/account`)
  await page.goto(`${url}/home`)
  await choose(page, '.sidebar__header-avatar', 'About')
  await expect.poll(() => page.locator('.vylo-release li').count()).toBe(12)

  await choose(page, '.sidebar__header-avatar', 'Logout')
  await loginLink(page).waitFor()
  // A fresh page would sign ann in again from a platform cookie that had outlived the logout, so
  // the login link is awaited once more here.
  await page.goto(`${url}/about`)
  await loginLink(page).waitFor()
  expect((await page.context().cookies()).map(({ name }) => name)).not.toContain('cvp_auth_local')
})

test('an expired login gives way to the cookie; a refused cookie or a failing server ends on the sign-in screen', async () => {
  const { open, server, url } = await start()
  // The name holds markup on purpose. It must appear as text, in capitals like other names in the
  // welcome: "<B>E&E".
  server.data.users.update('id-eve', { $set: { 'cvpData.firstName': '<b>e&e' } })
  const page = await open('eve', kitchen)
  const box = page.locator('.shown .js-input-message')
  const login = () => page.evaluate(() => localStorage.getItem('pn-login'))
  await box.fill('Half a walrus')
  // The socket and the request for the user's record are refused in either order.
  for (const late of [{ method: 'login' }, { rest: 'me' }]) {
    // The two addresses end differently: the index leads to the welcome, while the room stays open
    // and must keep its half-written text.
    for (const path of ['/', kitchen]) {
      // Ends eve's login on the server, while the browser still holds its token and finds out only
      // by being refused.
      server.credentials.revokeOthers('id-eve', undefined)
      await leaveCookie(page, server, 'eve')
      // Holding back the socket's login in one round and the user's record in the other lets each
      // refusal be the later one once.
      server.faults.set({ ...late, delay: 300 })
      // Read before the page loads. The poll below accepts neither this value nor null, so it ends
      // only when a new login has been stored.
      const expired = await login()
      await page.goto(url + path)
      // Until then the page shows what the browser has kept.
      await expect.poll(async () => [expired, null].includes(await login())).toBe(false)
      if (path === '/') await page.getByText('Welcome <B>E&E.').waitFor()
      else await expect.poll(() => box.inputValue()).toBe('Half a walrus')
      server.faults.set({})
    }
  }

  // A server error isn't a refusal: fetchMe then goes on with the record that the browser has
  // kept, and the welcome still appears.
  server.faults.set({ rest: 'me', error: 503 })
  await page.goto(url)
  await page.getByText('Welcome <B>E&E.').waitFor()
  // This failure does end the login. Eve's cookie is still there, so the sign-in screen also shows
  // that giving up doesn't turn to the cookie.
  server.faults.set({ rest: 'me', error: 'broken' })
  await page.goto(url)
  await loginLink(page).waitFor()

  server.faults.set({})
  // No login is stored by now, so the page turns to the cookie. Its refusal has to be told, and
  // must end on the link instead of in another attempt.
  server.faults.set({ method: 'loginCVPUser', error: '401' })
  await page.goto(url)
  await page.getByRole('alert').waitFor()
  await loginLink(page).waitFor()
})

test('the way through the platform leads back to the room, the text and the invitation, but no other user to them', async () => {
  const { open, server, url } = await start()
  const page = await open('eve', kitchen)
  const box = page.locator('.shown .js-input-message')
  const signInAtPlatform = async (username: string) => {
    await loginLink(page).click()
    await page.getByLabel('Email or username').fill(username)
    await page.getByLabel('Password').fill(samplePassword)
    await page.keyboard.press('Enter')
  }
  // Takes away the platform's session along with the chat's login. With the cookie left in place,
  // the reload would sign eve in again without asking.
  const expire = async () => {
    await page.context().clearCookies()
    server.credentials.revokeOthers('id-eve', undefined)
    await page.reload()
  }
  await box.fill('Half a walrus')
  await expire()
  await signInAtPlatform('eve')
  await expect.poll(() => box.inputValue()).toBe('Half a walrus')

  // The same start as before, but this time another user comes back from the platform.
  await expire()
  await signInAtPlatform('ben')
  await page.getByText('Welcome BEN.').waitFor()
  // Neither eve's text nor the address of her room may be left for ben. Turning both stores into
  // text searches their keys as well as their values.
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toMatch(/walrus|kitchen/)

  await choose(page, '.sidebar__header-avatar', 'Logout')
  // The invitation is to the room at whose address this test ends.
  const invite = {
    _id: 'come',
    rid: 'id-design',
    userId: 'id-ann',
    days: 0,
    maxUses: 0,
    uses: 0,
    createdAt: new Date(),
  }
  invites(server).insert(invite)
  await page.goto(`${url}/invite/come`)
  // This leaves for the platform, but nobody signs in there: the chat is opened again at its root,
  // which counts as a new beginning.
  await loginLink(page).click()
  // It is not for whoever begins anew there.
  await page.goto(url)
  await signInAtPlatform('ben')
  await page.getByText('Welcome BEN.').waitFor()
  // But it is for anybody, also behind another user's login that has expired.
  await page.context().clearCookies()
  // Ben's login expires here instead of being ended by a logout, so the invitation is opened in a
  // browser that still holds his stored login.
  server.credentials.revokeOthers('id-ben', undefined)
  await page.goto(`${url}/invite/come`)
  await signInAtPlatform('eve')
  await page.waitForURL(`${url}/group/design`)
})

test('who signs in at the platform writes in their own name, and nobody does after a logout', async () => {
  const { open, server, url } = await start()
  // A host with several labels allows a cookie for the wider domain. At logout
  // removePlatformCookies tries no domain, then chat.parlonet.localhost, parlonet.localhost and
  // localhost; the third of these four attempts is the one that fits.
  const site = url.replace('localhost', 'chat.parlonet.localhost')
  const page = await open(undefined, '/avatar/nobody')
  const signInAtPlatform = (username: string) => {
    const cookie = platformCookie(server, server.data.users.findOne({ username })!)
    // The cookie is written for the parent domain, as by a platform that shares it among its
    // hosts.
    return page.context().addCookies([{ ...cookie, domain: '.parlonet.localhost', path: '/' }])
  }
  await signInAtPlatform('ann')
  await page.goto(site)
  await page.locator('#chat-window-id-general .message').first().waitFor()

  // Ann's login is still stored while the cookie is already ben's. The reload must notice that and
  // not go on in her name.
  await signInAtPlatform('ben')
  await page.reload()
  await page.getByText('Welcome BEN.').waitFor()
  await signInAtPlatform('eve')
  await page.goto(site)
  await page.getByText('Welcome EVE.').waitFor()
  // A stranger's link doesn't make the page a widget, whose logout would leave the platform's session.
  await page.evaluate(() => {
    const link = document.createElement('a')
    // Followed inside the running page first. Below, the same address is loaded anew, since a page
    // could take the parameter from either.
    link.href = '/about?isVyloWidget=1'
    document.body.append(link)
    link.click()
  })
  await page.waitForURL(`${site}/about`)
  await page.goto(`${site}/about?isVyloWidget=1`)
  await choose(page, '.sidebar__header-avatar', 'Logout')
  await loginLink(page).waitFor()
  // An empty list shows that the page wasn't taken for a widget, for which removePlatformCookies
  // isn't registered at logout.
  expect(await page.context().cookies()).toEqual([])

  // The platform has no say in a login that isn't one of its users'.
  server.data.users.update('id-admin', { $unset: { cvpData: 1 } })
  // Opened at a plain file, so that ben's cookie lies beside the admin's login before the chat
  // starts.
  const admin = await open('admin', '/languages/en.json')
  await leaveCookie(admin, server, 'ben')
  await admin.goto(`${url}/channel/general`)
  await admin.locator('.message').first().waitFor()
  // Without a platform profile the admin can't be compared with the cookie's user, and outside the
  // widget isSomebodyElse then lets the login stand.
  expect(await admin.evaluate(() => localStorage.getItem('pn-login'))).toContain('id-admin')

  // Nor in one that somebody has chosen beside its session.
  await admin.goto(`${url}/home?resumeToken=${server.credentials.issue('id-eve').token}`)
  // The token in the address logs nobody in by itself; eve's login follows only on this click.
  await button(admin, 'Login').click()
  await admin.getByText('Welcome EVE.').waitFor()
  // The login was noted beside ben's session. After the reload that note still matches, so his
  // cookie doesn't end it.
  await admin.reload()
  await admin.getByText('Welcome EVE.').waitFor()
})

test('the next user of a browser writes in their own name in tabs that the one before has left open', async () => {
  const { open, server, url } = await start()
  const tab = await open('ann', '/home')
  // A second page in the same context shares the stored login and the cookies with the first, as
  // tabs of one browser do.
  const tabs = [tab, await tab.context().newPage()]
  await tabs[1].goto(`${url}/home`)
  const reconnect = async () => {
    // The map starts a listener for each tab at once, before the connection is cut. Set up any
    // later, they could miss the new sockets.
    const admitted = tabs.map(async (tab) => {
      const socket = await tab.waitForEvent('websocket')
      // The answer that names ann's id shows that the tab has been let in again, not merely that
      // its socket is open.
      await socket.waitForEvent('framereceived', ({ payload }) => String(payload).includes('"result":{"id":"id-ann"'))
      await tab.getByText('Welcome ANN.').waitFor()
    })
    server.faults.set({ disconnect: 0 })
    await Promise.all(admitted)
  }
  await leaveCookie(tab, server, 'ann')
  // Late enough for each tab to sign in by itself.
  server.faults.set({ method: 'loginCVPUser', delay: 300 })
  // The tabs still hold ann's token, which is refused when they reconnect. Each then has to take
  // her cookie by itself.
  server.credentials.revokeOthers('id-ann', undefined)
  await reconnect()
  // Tabs that sign in at once may leave the note of one beside the login of another.
  await tab.evaluate(() => localStorage.setItem('vylo-form-login', 'another 101'))

  // The new cookie alone changes nothing, and neither does a new connection: reconnect still waits
  // for ann's welcome in both tabs.
  await leaveCookie(tab, server, 'ben')
  await reconnect()
  for (const tab of tabs) {
    // Stands in for a return to the tab, which is when checkOnReturn compares the cookie with the
    // login. The void keeps the event's result from being handed back to the test.
    await tab.evaluate(() => void dispatchEvent(new Event('focus')))
    await tab.getByText('Welcome BEN.').waitFor()
  }
})

test.each(['/', '/channel/general'])(
  'who signs in at the platform while the one before is still being let in to %s writes in their own name',
  async (path) => {
    const { open, server, url } = await start()
    // Holds ann's login open long enough for the cookie to become ben's in the meantime.
    server.faults.set({ method: 'loginCVPUser', delay: 1000 })
    const page = await open(undefined, '/avatar/nobody')
    await leaveCookie(page, server, 'ann')
    // Begun before the page loads, so that the request can't slip by. Once it is sent, ann's
    // session is on its way and exchanging the cookie no longer changes it.
    const isAsked = page
      .waitForEvent('websocket')
      .then((socket) => socket.waitForEvent('framesent', ({ payload }) => String(payload).includes('loginCVPUser')))
    await page.goto(url + path)
    await isAsked
    await leaveCookie(page, server, 'ben')
    // Ann's login may well succeed first. It is noted with her session rather than the one in the
    // cookie by then, so the check that follows finds somebody else's and starts again.
    await page.getByText('Welcome BEN.').waitFor()
  },
)

test("the layer's screens show even if the data arrives before its code", async () => {
  const { open, server } = await start()
  server.data.users.update('id-ben', { $set: { 'settings.preferences.sidebarViewMode': 'extended' } })
  // The route below has to be set before the browser first asks for the layer's code, hence the
  // start at a plain file.
  const page = await open('ben', '/languages/en.json')
  await page.route('**/assets/vylo-chat-*.js', async (request) => {
    // Held back long enough for a sidebar that doesn't wait to be drawn.
    await page
      .locator('.sidebar-item')
      .first()
      .waitFor({ timeout: 1000 })
      .catch(() => {})
    // Reached after a second at the latest: the catch swallows the timeout, so a sidebar that
    // rightly waits for this code isn't held back for good.
    await request.continue()
  })
  await page.goto(`${server.url}/home`)
  await page.getByText('Welcome BEN.').waitFor()
  // The badge comes from the layer's addition to the rows, so it would be lacking in a sidebar
  // drawn without that.
  await page.locator('.badge--vylo', { hasText: 'Kitchen' }).waitFor()
})

test('a user who must change the password can do so, and is let in', async () => {
  const { open } = await start()
  const page = await open('reset')
  // This user is logged in already, so the screen offers the change of password instead of the
  // link to the platform.
  await page.getByLabel('Type your new password').fill('A new password 7!')
  await page.keyboard.press('Enter')
  await page.getByText('Welcome ROB.').waitFor()
})

test('an organisation scopes the sidebar, and the next user of the page starts unscoped', async () => {
  const { open, server, url } = await start()
  // The user agent makes the page count as a desktop shell, which signs in by the form. That is
  // why fillForm works here after each logout.
  const page = await open('cy', '/', { userAgent: `${devices['Desktop Chrome'].userAgent} Electron/30.0` })
  const entries = page.locator('.vylo-organizations__organization')
  await expect.poll(() => entries.allTextContents()).toEqual(['Adams & Brook', 'Cole Legal'])
  expect(await accessibilityFaults(page)).toEqual([])
  await entries.last().click()
  // This wait has to come before "design" is looked for. The check that it is gone would pass just
  // as well on a list that isn't drawn yet.
  await expect.poll(() => listed(page)).toContain('Cole Legal team')
  expect(await listed(page)).toEqual(expect.arrayContaining(['general', 'Northside Entrepreneurs']))
  expect(await listed(page)).not.toContain('design')

  await choose(page, '.vylo-footer', 'All Communities')
  // Having chosen all communities must survive the reload, and not lead to a question or to the
  // former organisation.
  await page.reload()
  await expect.poll(() => listed(page)).toEqual(expect.arrayContaining(['design', 'Cole Legal team']))
  await choose(page, '.vylo-footer', 'Adams & Brook')
  await expect.poll(() => listed(page)).not.toContain('Cole Legal team')

  await choose(page, '.sidebar__header-avatar', 'Logout')
  // A refusal brings the form back after its message, so the same fields can be filled again for
  // the second attempt.
  await fillForm(page, 'dee', 'wrong')
  await page.getByText('User not found or incorrect password').waitFor()
  await fillForm(page, 'dee')
  // The choice made by the user before isn't taken over: dee is asked for her own.
  await entries.last().click()
  await page.locator('.vylo-footer', { hasText: 'Cole Legal' }).waitFor()
  // With ann's roles, dee no longer has the organisation that she has chosen. The footer must
  // follow this while the page is open, and fall back to all communities.
  server.data.users.update('id-dee', { $set: { 'cvpData.roles': server.data.users.findOne('id-ann')!.cvpData!.roles } })
  await page.locator('.vylo-footer', { hasText: 'All Communities' }).waitFor()

  await choose(page, '.sidebar__header-avatar', 'Logout')
  await fillForm(page, 'nils')
  await page.getByText('You are not part of any organization').waitFor()
  // Going straight to the home page doesn't get round the choice, even for a user who has nothing
  // to choose from.
  await page.goto(`${url}/home`)
  await page.waitForURL(`${url}/organization`)
  await button(page, 'Logout').click()
  await page.getByLabel('Email').waitFor()
})

test("the day's loop works in an organisation room", async () => {
  const { open, server, url } = await start()
  const rid = 'KITCHEN-ROOM-5'
  // The default room is split at its slash, so that land leads to the same path as the address of
  // the kitchen above. The admin role is for the last step, the administration.
  server.data.users.update('id-ann', { $set: { roles: ['user', 'admin'], defaultRoom: 'kitchen/adams-brook-kitchen' } })
  const ann = await open('ann')
  const box = ann.locator('.shown .room .js-input-message')
  await ann.locator('.message', { hasText: 'The VAT returns' }).waitFor()
  await box.fill('All done')
  await box.press('Enter')
  await expect.poll(() => server.data.messages.findOne({ rid, msg: 'All done' })).toMatchObject({ language: 'en' })

  await box.evaluate((input) => {
    // The file and its transfer are made inside the page, since neither can be handed over from
    // the test. The event bubbles, so the drop reaches a listener further up.
    const dataTransfer = new DataTransfer()
    dataTransfer.items.add(new File(['1,2'], 'returns.txt'))
    input.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }))
  })
  await ann.locator('.pn-modal .js-confirm').click()
  await ann.locator('.message', { hasText: 'returns.txt' }).waitFor()

  const question = ann.locator('.message', { hasText: 'The VAT returns' })
  await question.hover()
  await question.getByRole('button', { name: 'Reply in thread' }).click()
  await box.fill('Noted')
  await ann.keyboard.press('Enter')
  // The reply must carry the id of the message that it answers, here "KITCHEN-ROOM-5-1".
  await expect.poll(() => server.data.messages.findOne({ rid, msg: 'Noted' })?.tmid).toBe(`${rid}-1`)
  await (await openPanel(ann, 'members-list')).getByText('Ben Brook').waitFor()

  const row = ann.locator('.sidebar-item', { hasText: 'Adams & Brook team' })
  for (const status of ['STARTED', 'ENDED']) {
    // Changed on the server only, so the row has to follow by itself. The ended call is still in
    // the record, but hasCall accepts just "STARTED", and the mark goes.
    server.data.rooms.update(rid, { $set: { cvpCall: { id: 'call', status, startedAt: new Date() } } })
    await row.locator('.sidebar-item__call').waitFor({ state: status === 'STARTED' ? 'visible' : 'hidden' })
  }
  await chooseRoomAction(ann, 'Adams & Brook team', 'Hide Room')
  await button(ann, 'Yes, hide it!').click()
  await ann.waitForURL(`${url}/home`)

  await choose(ann, '.sidebar__header [aria-label=Options]', 'Administration')
  await ann.waitForURL(`${url}/admin/info`)
})

test('a notification leads to an organisation room, whose call and poll a chat with a visitor lacks', async () => {
  const { open, server, url } = await start()
  const { users } = server.data
  users.update('id-ann', { $set: { roles: ['user', 'livechat-agent'] } })
  const visitor = { token: 'vi', username: 'guest-vi', name: 'Vi', status: 'online', createdAt: new Date() }
  const chat = openChat(server, tables(server).visitors.insert(visitor))
  // The chat is assigned to ann, so that the visitor's room is hers to open.
  assignChat(server, chat, users.findOne('id-ann')!)
  const ann = await open('ann', '/languages/en.json')
  // Such a script runs only in pages loaded after it is added, so it has to come before the visit
  // to the chat.
  await ann.addInitScript(fakeDesktop)
  await ann.goto(`${url}/live/${chat._id}`)
  // Counts how often the open room offers a call and a poll. A count doesn't wait, so the entry
  // "Computer" is awaited first, as a sign that the menu is drawn.
  const offered = async () => {
    await button(ann, 'Actions').click()
    await ann.getByRole('menuitem', { name: 'Computer' }).waitFor()
    const counts = [
      await button(ann, 'Start a call').count(),
      await ann.getByRole('menuitem', { name: 'Poll' }).count(),
    ]
    // Closes the menu, so that the next use of this helper opens it instead of finding it open.
    await ann.keyboard.press('Escape')
    return counts
  }
  expect(await offered()).toEqual([0, 0])

  await ann.evaluate(() => Notification.requestPermission())
  postMessage(server, { rid: 'KITCHEN-ROOM-5', msg: '@ann coffee?', u: users.findOne('id-ben')! })
  await expect
    .poll(() => ann.evaluate(() => desktop.shown.at(-1)?.text))
    .toBe('#Adams & Brook team | Ben Brook: @ann coffee?')
  // The fake keeps the notifications that it has shown, so an event on the latest one does for the
  // user's click.
  await ann.evaluate(() => desktop.shown.at(-1)!.dispatchEvent(new Event('click')))
  await ann.locator('.shown .message', { hasText: 'coffee?' }).last().waitFor()
  // The same search finds both here, which shows that the zeros before came from the kind of room
  // and not from a wrong label.
  expect(await offered()).toEqual([1, 1])
})

test('a customer has no sidebar on a phone, also after a reload, and has one at a desk', async () => {
  const { open, url } = await start()
  const room = '/duo/fontaine-bakery-duo'
  const phone = await open('flo', room, devices['Pixel 7'])
  await phone.locator('.message').first().waitFor()
  expect(await phone.locator('.sidebar').count()).toBe(0)
  await phone.getByRole('button', { name: /^Back\b/ }).click()
  await phone.waitForURL(`${url}/customer`)
  // Loaded anew, the home page leads a customer on a phone to their own page too.
  await phone.goto(`${url}/home`)
  await phone.waitForURL(`${url}/customer`)
  await choose(phone, '.customer-bar button', 'My Account')
  await button(phone, /^Back/).click()
  // The menu is open when the browser goes back. It must close with that, instead of lying over
  // the page.
  await button(phone, 'My Account').click()
  await phone.goBack()
  await expect.poll(() => phone.getByRole('menuitem').count()).toBe(0)

  const desk = await open('flo', room)
  await desk.locator('.vylo-footer', { hasText: 'Fontaine Bakery' }).waitFor()
  await desk.context().close()
  // Cy has two organisations and has chosen neither, so the customer page can't be shown before
  // the choice.
  const undecided = await open('cy', '/customer', devices['Pixel 7'])
  await undecided.waitForURL(`${url}/organization`)
})

test('as a widget it talks with the platform page alone, and follows whose page that is', async () => {
  const { open, server, url } = await start()
  const page = await open(undefined, '/platform/widget')
  // Looked up anew at each use, since a reload replaces the frame. The first entry is the page
  // itself, the second the widget.
  const chat = () => page.frames()[1]
  const general = page.frameLocator('iframe').locator('#chat-window-id-general')
  await fillForm(chat(), 'ann')
  await general.waitFor()
  await expect.poll(() => page.locator('output').textContent()).toBe('2')

  const command = { eventName: 'vylo:open-url', url: '/channel/lunch' }
  // Sent by the chat's window to itself, and so not by the platform's page. This command has to be
  // ignored.
  await chat().evaluate((command) => window.postMessage(command), command)
  await button(page, 'Open the help channel').click()
  await chat().locator('#chat-window-id-help').waitFor()
  // The later command has been carried out by now, so the earlier one would have left its room
  // behind if it had been heard.
  expect(await chat().locator('#chat-window-id-lunch').count()).toBe(0)
  await chat().locator('.sidebar-item__link', { hasText: 'news' }).dispatchEvent('click')
  await expect.poll(() => chat().url()).toBe(`${url}/channel/news?isVyloWidget=1`)
  // A second click on the room that is already open must not lose the widget's parameter from the
  // address either.
  await chat().locator('.sidebar-item__link', { hasText: 'news' }).dispatchEvent('click')
  expect(await chat().evaluate(() => location.search)).toBe('?isVyloWidget=1')

  // The form's login needs no cookie, but another user's cookie ends it, also before the next reload.
  const comeBack = () => chat().evaluate(() => void dispatchEvent(new Event('focus')))
  await page.reload()
  await general.waitFor()
  // The form's login was noted without a platform session. Ben's cookie makes that note differ,
  // and his id isn't ann's.
  await leaveCookie(page, server, 'ben')
  await comeBack()
  await chat().getByText('Welcome BEN.').waitFor()
  // With no cookie, a return to the tab ends nothing, because checkOnReturn asks for a session
  // first. The reload further down does end the login: in the widget a session that is gone counts
  // as somebody else's.
  await page.context().clearCookies()
  await comeBack()
  expect(await page.evaluate(() => localStorage.getItem('pn-login'))).toContain('id-ben')
  await page.reload()
  await chat().getByLabel('Email').waitFor()

  // Whom a cookie has brought stays, even if the server knows no profile of theirs.
  await leaveCookie(page, server, 'eve')
  // With the profile gone there is no id to compare with the cookie's. Only the note made at the
  // login keeps the second load from starting over.
  server.data.users.update('id-eve', { $unset: { cvpData: 1 } })
  const logins = []
  for (const _ of [1, 2]) {
    await page.reload()
    await chat().getByRole('heading', { name: 'Home' }).waitFor()
    logins.push(await page.evaluate(() => localStorage.getItem('pn-login')))
  }
  // Equal entries mean that the second load went on with the first login instead of making
  // another.
  expect(logins[0]).toBe(logins[1])

  // Nor does it bring anybody back for ever whom the platform's own service refuses.
  server.faults.set({ method: 'importCVPNews', error: '401' })
  // Eve's stored login has to go, so that the page begins with nothing but flo's cookie.
  await page.evaluate(() => localStorage.clear())
  await leaveCookie(page, server, 'flo')
  await page.reload()
  // The form has to come up although flo's cookie is still there; it is cleared only afterwards.
  await chat().getByLabel('Email').waitFor()
  await page.context().clearCookies()

  // The same page at another origin is not heard.
  await page.goto(`${url.replace('localhost', '127.0.0.1')}/platform/widget`)
  await chat().getByLabel('Email').waitFor()
  // The promise is wrapped in an object, because a bare one would be awaited here, before the
  // message is sent. This way the listener is in place first.
  const heard = await chat().evaluateHandle(() => ({
    done: new Promise((resolve) => addEventListener('message', resolve)),
  }))
  await page.evaluate((command) => frames[0].postMessage(command, '*'), command)
  // Waits until the message has reached the chat's window. Only then does the unchanged path show
  // that it was not obeyed.
  await heard.evaluate(({ done }) => done.then(() => {}))
  expect(await chat().evaluate(() => location.pathname)).toBe('/home')
})

test('banners show one after the other, the most important first', async () => {
  const { open, server } = await start()
  const banner = (id: string, priority: number, read = false) => ({
    id,
    priority,
    read,
    text: 'NEW_VYLO_RELEASE_(s)',
    textArguments: [id],
  })
  const plain = { id: '0', priority: 0, title: 'News', text: 'Welcome', textArguments: null }
  // The order is 2, 3, 1, 0: the two with priority 5 as they are listed, then 1, then 0. Number 4
  // has the highest priority but is read already, so it is left out.
  const banners = { a: banner('1', 1), b: banner('2', 5), c: banner('3', 5), d: banner('4', 9, true), e: plain }
  server.data.users.update('id-ben', {
    $set: { banners: Object.fromEntries(Object.values(banners).map((one) => [one.id, one])) },
  })
  const ben = await open('ben', '/home')
  // Each banner has to be closed before the next one appears, so a wrong order would leave this
  // loop waiting.
  for (const id of ['2', '3', '1']) {
    await ben
      .locator('.pn-alerts', { hasText: `New Vylo release v${id}` })
      .getByLabel('Close')
      .click()
  }
  await ben.locator('.pn-alerts', { hasText: 'News' }).getByLabel('Close').click()
  // Closing a banner is also noted on the server, under the banner's own id, here 0.
  await expect.poll(() => server.data.users.findOne('id-ben')!.banners![0].read).toBe(true)
})

test('outside "local" errors are reported, with the user but without tokens or what was written', async () => {
  const { open, server, url } = await start()
  const local = server.publicConfig!()
  // Points the reporter at this same server, with a key of 32 letters before the host and 7 as the
  // project. The reports then arrive at the route below, where the test can read them.
  const ERROR_REPORTER_ENDPOINT = `${url.replace('//', `//${'a'.repeat(32)}@`)}/7`
  // The other settings stay as they are; the environment alone must differ from "local" for errors
  // to be reported.
  server.publicConfig = () => ({ ...local, APP_ENV: 'production', ERROR_REPORTER_ENDPOINT })
  const reports: string[] = []
  server.route('POST', '/api/7/envelope/', ({ bytes }) => void reports.push(String(bytes)))
  const ann = await open('ann', '/channel/general?private=query')
  await ann.locator('.message').first().waitFor()
  const token = await ann.evaluate(() => {
    const { token } = JSON.parse(localStorage['pn-login'])
    console.log('a secret plan')
    // The message quotes both the logged text and the token, so the checks at the end show that
    // neither leaves the browser by this way.
    dispatchEvent(new ErrorEvent('error', { error: new TypeError(`Failed at "a secret plan" with ${token}`) }))
    return token
  })
  await expect.poll(() => reports.join()).toContain('Failed at')
  for (const told of ['ann@parlonet.example', 'vylo@1.0.1', '"cvp:platform":"browser"'])
    expect(reports[0]).toContain(told)
  // What must be kept back is looked for in the text of all reports together, while the facts
  // above need to be only in the first.
  for (const kept of [token, 'secret plan', 'private=query']) expect(reports.join()).not.toContain(kept)
})
