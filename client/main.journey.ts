/*
 * Follows the client through sign-in, lost connections, a change of user, refusals and new
 * deployments, in a browser against a test server. Each test starts its own journey and causes the
 * trouble through server.faults, intercepted requests or changed records. It then checks the page,
 * the browser's storage or the server's data. The tests about outdated files share deploy, which
 * has to come after the page has loaded.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../server/chat/messages'
import { signIn } from '../testing/controls'
import { startJourney } from '../testing/journey'
import { chooseRoomAction } from '../testing/roomMenu'

/**
 * Without exact, a room would also match links whose names merely contain its own.
 */
const room = (page: Page, name: string) => page.getByRole('link', { name, exact: true })

/** Everything that this browser keeps. */
const stored = async (page: Page) => JSON.stringify(await page.context().storageState({ indexedDB: true }))

test('the list of rooms follows what others say and what one does in another browser', async () => {
  const { open, server } = await startJourney()
  const offsets: unknown[] = []
  // Notes only Ann's offsets, because Ben signs in too. The user record is still updated, so that
  // the client can find its offset there.
  server.replaceMethod('userSetUtcOffset', function (utcOffset) {
    const { _id } = this.requireUser()
    if (_id === 'id-ann') offsets.push(utcOffset)
    server.data.users.update(_id, { $set: { utcOffset: Number(utcOffset) } })
  })
  const ann = await open(undefined, '/', { timezoneId: 'Africa/Lagos' })
  await signIn(ann, 'ann')
  await room(ann, 'lunch').waitFor()
  // Lagos is one hour ahead of UTC throughout the year and Tokyo nine, so 1 and 9 tell the two
  // browsers apart.
  await expect.poll(() => offsets).toEqual([1])
  const [phone, ben] = await Promise.all([
    open('ann', '/channel/lunch', { timezoneId: 'Asia/Tokyo' }),
    open('ben', '/group/design'),
  ])
  const unread = ann.getByRole('list', { name: 'Unread' })

  await ben.locator('.js-input-message').fill('Look at this')
  await ben.keyboard.press('Enter')
  // The same link must be both the room's and inside the unread list; the room alone would be
  // found in any list.
  await room(ann, 'design').and(unread.getByRole('link')).waitFor()

  await chooseRoomAction(phone, 'lunch', 'Leave room')
  await phone.getByRole('button', { name: 'Yes, leave it!' }).click()
  await room(phone, 'lunch').waitFor({ state: 'detached' })
  await room(ann, 'lunch').waitFor({ state: 'detached' })
  // Each has told its time zone once, and leaves the other's alone.
  expect(offsets.slice(1)).toEqual([9])
})

test.each([
  ['still answers requests', {}],
  ['answers nothing at all', { drop: true }],
])('without a connection to a server that %s, the rooms stand there, and catch up later', async (_, fault) => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  await room(ann, 'lunch').waitFor()
  // The reload below can draw the rooms only from what is stored, so the test first waits until it
  // is.
  await expect.poll(() => stored(ann)).toContain('id-lunch-ann')

  // Two faults work together: this one decides how requests fare, and the next keeps the socket
  // away. The first case adds nothing here, so requests are still answered.
  server.faults.set({ rest: '*', ...fault })
  server.faults.set({ disconnect: 60_000 })
  await ann.reload()
  await room(ann, 'lunch').waitFor()
  await ann.getByText('Waiting for server connection').waitFor()

  const { subscriptions, users } = server.data
  // Happens while the page cannot hear of it: one room goes, one becomes a favourite and a
  // preference changes. The waits after the faults are lifted pass only if the page fetches what
  // it missed.
  subscriptions.remove('id-lunch-ann')
  subscriptions.update('id-news-ann', { $set: { f: true } })
  users.update('id-ann', { $set: { settings: { preferences: { sidebarShowUnread: false } } } })
  server.faults.set({})
  await room(ann, 'lunch').waitFor({ state: 'detached' })
  await room(ann, 'news')
    .and(ann.getByRole('list', { name: 'Favorites' }).getByRole('link'))
    .waitFor()
  expect(await ann.getByText('Waiting for server connection').count()).toBe(0)
})

test('who signs in after somebody else has left sees nothing of theirs, however late the answers come', async () => {
  const { open, server } = await startJourney()
  const { rooms, subscriptions, messages } = server.data
  // One word marks the room, Ann's view of it, its messages and later a draft, so a single search
  // finds traces of each.
  rooms.update('id-design', { $set: { name: 'classified' } })
  subscriptions.update({ rid: 'id-design' }, { $set: { name: 'classified' } })
  messages.update({ rid: 'id-design' }, { $set: { msg: 'Something classified' } })
  const page = await open('ann', '/group/classified')
  await page.getByText('Something classified').first().waitFor()
  await page.locator('.js-input-message').fill('A classified draft')
  // Something of Ann's has to be stored before the logout, or the final check would prove nothing.
  await expect.poll(() => stored(page)).toContain('id-design-ann')

  // Set before the reload, so that answers to Ann's requests can still be on their way when she
  // logs out.
  for (const kind of ['method', 'rest']) server.faults.set({ [kind]: '*', delay: 700 })
  await page.reload()
  await page.getByRole('button', { name: 'Ann Adams, ' }).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Logout' }).click()
  await page.getByLabel('Email or username').waitFor()
  // The watch runs inside the page, since a trace that shows for a moment could fall between two
  // checks from outside.
  await page.evaluate(() => {
    const seen: string[] = []
    const look = () => {
      // What is typed into a textarea is not part of innerHTML, so the values are read separately.
      const fields = Array.from(document.querySelectorAll('textarea'), ({ value }) => value)
      const all = [document.title, location.href, document.body.innerHTML, ...fields].join('\n')
      if (/classified|Ann Adams, /.test(all)) seen.push(all)
    }
    // The observer reports only later changes, so the present state is looked at once by hand.
    look()
    new MutationObserver(look).observe(document, { subtree: true, childList: true, characterData: true })
    Object.assign(window, { seen })
  })
  await signIn(page, 'eve')
  await room(page, 'random').waitFor()
  await expect.poll(() => stored(page)).toContain('id-random-eve')
  // Asks for the first trace rather than a count, so that a failure shows what was seen.
  expect(await page.evaluate(() => (window as unknown as { seen: string[] }).seen[0])).toBeUndefined()
  // Eve's own rooms are stored by now, so this searches a storage that is in use again. The last
  // alternative finds ids such as id-lunch-ann.
  expect((await stored(page)).match(/classified|id-design|"id-\w+-ann"/)).toBeNull()
})

test('whatever the server refuses or garbles is told, and the client goes on', async () => {
  const { open, server } = await startJourney()
  const page = await open()
  const told: string[] = []
  page.on('console', (message) => told.push(message.text()))
  // Stands between client and server. Each message from the server is preceded by a broken one,
  // and two sorts of subscription are refused here without reaching the server.
  await page.routeWebSocket(/websocket$/, (client) => {
    const other = client.connectToServer()
    other.onMessage((message) => {
      client.send('{"msg":')
      client.send(message)
    })
    client.onMessage((message) => {
      const { msg, id, name, params } = JSON.parse(String(message))
      const isUnwanted = msg === 'sub' && (name === 'parlonet_login_services' || params[0]?.endsWith('/typing'))
      if (isUnwanted) client.send(JSON.stringify({ msg: 'nosub', id, error: { error: 403, reason: 'No gossip' } }))
      else other.send(message)
    })
  })
  // Only sockets opened after the route was set pass through it, hence the reload.
  await page.reload()
  await signIn(page, 'ann', 'wrong')
  await page.getByText('User not found or incorrect password').waitFor()
  await signIn(page, 'ann')
  await room(page, 'lunch').click()
  // Two refusals are due: one for the login services and one for the typing events of the opened
  // room.
  await expect.poll(() => told.filter((text) => text.includes('No gossip'))).toHaveLength(2)
  expect(told).toContain('The server sent something unreadable')

  // What a server answers that has no such method.
  server.faults.set({ method: 'toggleFavorite', error: 404 })
  await page.getByRole('button', { name: 'Favorite' }).click()
  await page.getByText('Not Found', { exact: true }).waitFor()
  // After the refusal the room must stand among the conversations and not among the favourites.
  await room(page, 'lunch')
    .and(page.getByRole('list', { name: 'Conversations' }).getByRole('link'))
    .waitFor()

  // An ordinary message shows that the client still works after the garbled frames and the
  // refusals.
  await page.locator('.js-input-message').fill('Still here')
  await page.keyboard.press('Enter')
  await expect.poll(() => server.data.messages.find({ msg: 'Still here' })).toHaveLength(1)
})

/** As if a newer client had been deployed under the open page. */
const deploy = async (page: Page) => {
  // Files that the page has loaded keep working; only those it asks for from now on are missing.
  await page.route('**/assets/*', (route) => route.fulfill({ status: 404 }))
  const body = '<script type="module" src="assets/newer.js"></script>A newer client'
  // Matches the root, /home and a channel's path, the addresses at which the tests below expect
  // the newer page.
  await page.route(/\/(home|channel\/\w+)?$/, (route) => route.fulfill({ contentType: 'text/html', body }))
}

test.each([
  ['Ann Adams', 'Logout'],
  ['Create new', 'Forum'],
])('a page that has outlived its files begins anew with the newer client: %s, %s', async (menu, item) => {
  const { open } = await startJourney()
  const page = await open('ann', '/home')
  await room(page, 'lunch').waitFor()
  await deploy(page)
  await page.getByRole('button', { name: menu }).click()
  // The item needs a file that the page has not loaded yet. Its absence is what makes the page
  // begin anew.
  await page.getByRole('menuitem', { name: item }).click()
  await page.getByText('A newer client').waitFor()
})

test('it waits until the server is within reach, though somebody else’s message needs a missing file', async () => {
  const { open, server } = await startJourney()
  const page = await open('ann', '/channel/lunch')
  const box = page.locator('.js-input-message')
  await box.waitFor()
  // Puts the page's timers in the test's hands once the page stands. fastForward then fires those
  // that are due without the real wait.
  await page.clock.install()
  await deploy(page)
  // A reload would leave an empty window.
  let isDown = true
  // Registered after the routes in deploy and therefore asked first. While the server is down it
  // aborts; afterwards fallback passes the request on to the newer page.
  await page.route(/\/(channel\/lunch)?$/, (route) => (isDown ? route.abort() : route.fallback()))
  // A code block makes the page ask for a file that deploy has taken away. The wait for the 404 is
  // set up before the message is sent, so the answer cannot be missed.
  const needFile = () => {
    const missed = page.waitForResponse((response) => response.status() === 404)
    const u = server.data.users.findOne('id-ben')!
    postMessage(server, { rid: 'id-lunch', msg: '```js\nconst soup = 1\n```', u })
    return missed
  }
  await needFile()
  await page.clock.fastForward(5000)
  // Real time, in which a wrong reload would show. The message box is still there only if none
  // took place.
  await page.waitForTimeout(1000)
  expect(await box.count()).toBe(1)
  isDown = false
  // The page gets a new occasion to begin anew, this time with the server within reach.
  await needFile()
  await page.getByText('A newer client').waitFor()
})

test('it waits for settings that are not saved', async () => {
  const { open, server } = await startJourney()
  const page = await open('admin', '/channel/general')
  await page.locator('.message').first().waitFor()
  await page.getByRole('button', { name: 'Options' }).first().click()
  await page.getByRole('menuitem', { name: 'Administration' }).click()
  await page.getByRole('link', { name: 'General', exact: true }).click()
  const name = page.getByRole('textbox', { name: 'Site URL' })
  // Typed but not saved: this is the value that a reload would lose.
  await name.fill('https://chat.example')
  await deploy(page)
  const missed = page.waitForResponse((response) => response.status() === 404)
  postMessage(server, { rid: 'id-general', msg: '```js\nconst soup = 1\n```', u: server.data.users.findOne('id-ben')! })
  await missed
  // Nothing marks a reload that does not happen, so the test allows a moment for one before it
  // looks at the field.
  await page.waitForTimeout(1000)
  expect(await name.inputValue()).toBe('https://chat.example')
})

test('it asks before a form that was left unfinished is lost, but does not wait for it', async () => {
  const { open } = await startJourney()
  const page = await open('ann', '/account/profile')
  await page.locator('main [name=realname]').fill('Annie')
  // Leaves the profile with the changed name unsaved; the room opened next shows that the client
  // went on without it.
  await page.getByRole('button', { name: 'Close' }).first().click()
  await room(page, 'lunch').click()
  await page.locator('.js-input-message').waitFor()
  await deploy(page)
  // Awaited before the clicks, because Playwright dismisses a dialog by itself when nothing
  // listens for one.
  const question = page.waitForEvent('dialog')
  await page.getByRole('button', { name: 'Create new' }).click()
  await page.getByRole('menuitem', { name: 'Forum' }).click()
  await (await question).accept()
  await page.getByText('A newer client').waitFor()
})

test('a file that fails for a moment reads as a lost connection, and is there at the next try', async () => {
  const { open, server } = await startJourney()
  // The text below has 16 characters against a limit of 5, so sending it calls for a dialog whose
  // file is not loaded yet.
  server.data.setSetting('Message_MaxAllowedSize', 5)
  const page = await open('ann', '/channel/lunch')
  const box = page.locator('.js-input-message')
  await box.fill('Longer than that')
  let isBroken = true
  // An aborted request is a failed connection and not the 404 of deploy, so the page must report
  // it and stay as it is.
  await page.route('**/assets/*', (route) => (isBroken ? route.abort() : route.continue()))
  await box.press('Enter')
  await page.getByText('The server did not answer').waitFor()
  isBroken = false
  // The text must be back in the box, or the second attempt would have nothing to send.
  await expect.poll(() => box.inputValue()).toBe('Longer than that')
  await box.press('Enter')
  await page.getByRole('dialog').waitFor()
})

test('an old page from a cache begins anew if its scripts are gone, or says so', async () => {
  const { open, url } = await startJourney()
  // A plain text file gives a page that does not start the client, so the route is in place before
  // /home is first asked for.
  const page = await open(undefined, '/notices.txt')
  let oldPages = 1
  await page.route(/\/home$/, async (route) => {
    // Compares before it subtracts: with 1 the first request gets the old page and the second the
    // real one.
    if (oldPages-- <= 0) return route.continue()
    const response = await route.fetch()
    // The real page with its script's name changed to a file that does not exist, as a cache might
    // still hold it.
    await route.fulfill({ response, body: (await response.text()).replace(/index-[\w-]+\.js/, 'gone.js') })
  })
  await page.goto(`${url}/home`)
  await page.locator('[name=pass]').waitFor()
  // Now the second attempt gets an old page too. The client must say so instead of reloading again
  // and again.
  oldPages = 2
  await page.goto(`${url}/home`)
  await page.getByText('The new version could not be loaded').waitFor()
})

test('under a path prefix everything is asked for there', async () => {
  const { open, url } = await startJourney({ prefix: '/chat' })
  const page = await open('ann', '/home')
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  // Only the first 'ws' is replaced, so ws becomes http and wss becomes https, and sockets compare
  // with url like other requests.
  page.on('websocket', (socket) => asked.push(socket.url().replace('ws', 'http')))
  await room(page, 'lunch').click()
  // The listeners were added after the first load, so the reload is what brings the page and its
  // scripts into the list.
  await page.reload()
  await page.getByText('Soup, at half past twelve?').waitFor()
  expect(page.url()).toBe(`${url}/channel/lunch`)
  expect(asked).toContain(`${url}/websocket`)
  // The closing slash matters: without it, an address under /chatter would pass for one under
  // /chat.
  expect(asked.filter((address) => !address.startsWith(`${url}/`))).toEqual([])
})
