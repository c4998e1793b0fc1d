/*
 * Drives the customers' interface in a browser, on the screen of a phone, against a server that
 * each test starts for itself. The tests act through the page, look up stored records in
 * "server.data", and disturb the server with faults and replaced methods. An empty object takes a
 * fault back. What arrives in its own time is waited for or polled, and a plain expectation stands
 * where the value must already have settled.
 */
import { devices, type Locator, type Page, type Route } from 'playwright'
import { expect, test, vi } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { accessibilityFaults } from '../../../testing/accessibility'
import { button } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'
import type { UserRecord } from '../../foundation/data/records'
import { getDuoRoomId } from '../consts'
import type { Role } from '../records'

const phone = devices['Pixel 7']
const start = () => startJourney({ vylo: true })

/**
 * The name need only be part of the button's text, so a badge in it doesn't matter.
 */
const showTab = (page: Page, name: string) => page.locator('.customer-footer button', { hasText: name }).click()
/**
 * Reads the texts again until they fit, so that an expectation also covers the order of a list
 * that is still changing.
 */
const texts = (locator: Locator) => expect.poll(() => locator.allTextContents())

/**
 * Filling alone would only fire the field's input event. Enter submits its form.
 */
const submit = async (field: Locator, text: string) => {
  await field.fill(text)
  await field.press('Enter')
}

test('a customer who is staff elsewhere gets the interface of the chosen organisation', async () => {
  const { open, url } = await start()
  const page = await open('gus', '/', phone)
  await page.getByRole('button', { name: 'Fontaine Bakery' }).click()
  await page.getByRole('heading', { name: 'Fiduciary' }).waitFor()
  await page.getByRole('link', { name: 'Send a message' }).click()
  await page.locator('.message').first().waitFor()
  // Away from "/", a reload takes the organisation from the session store, so Back leads to the
  // customers' tabs without a new choice.
  await page.reload()
  await page.getByRole('button', { name: /^Back\b/ }).click()
  await page.getByRole('heading', { name: 'Fiduciary' }).waitFor()
  // At "/", the stored id is passed over for a user with several roles, and the choice comes up
  // again.
  await page.goto(url)
  await page.waitForURL(`${url}/organization`)
  await page.getByRole('button', { name: 'Fontaine Bakery' }).click()
  await button(page, 'My Account').click()
  await page.getByRole('menuitem', { name: 'Invisible' }).click()
  // "Invisible" is the shown name of the status "offline", by which the dot is marked.
  await page.locator('.customer-bar .pn-bullet--offline').waitFor()
  await button(page, 'My Account').click()
  await page.getByRole('menuitem', { name: 'Change organization' }).click()
  await page.getByRole('button', { name: 'Cole Legal' }).click()
  await page.locator('.vylo-home').waitFor()
})

test('a customer whose organisation is taken away, or who gets a first one, is led on', async () => {
  const { open, server, url } = await start()
  const { users } = server.data
  // This user holds a role of each kind, which the test lends to the other one.
  const [customer, employee] = users.findOne({ username: 'gus' })!.cvpData!.roles!
  const change = (...roles: Role[]) => users.update('id-flo', { $set: { 'cvpData.roles': roles } })
  const page = await open('flo', '/customer', phone)
  const home = page.locator('#home')
  await home.getByRole('heading', { name: 'Start a conversation' }).waitFor()
  // Without any role the user still counts as a customer, so the tabs stay and offer conversations
  // to view.
  change()
  await home.getByRole('link', { name: 'View the conversation' }).first().click()
  await page.locator('.message').first().waitFor()
  // No organisation was current, so there is none to keep when the role arrives. The customer view
  // ends for a moment, and the way over the index leads to the new role's tabs.
  change(customer)
  await home.getByRole('heading', { name: 'Start a conversation' }).waitFor()
  // The current organisation is no longer among the roles. That ends the customer view and
  // redirects to the index, which goes on to the employees' home page.
  change(employee)
  await page.waitForURL(`${url}/home`)
  await page.locator('.vylo-home').waitFor()

  // Holds the profile back by 1.5 seconds, so that the role can change while the client is
  // connected but still waits for that answer.
  server.faults.set({ rest: 'me', delay: 1500 })
  const isConnected = () => users.findOne('id-flo')!.status === 'online'
  // Leaving the page cuts the connection. Unless the status is first seen to drop, the "online"
  // awaited below could still be that of the old page.
  await page.goto('about:blank')
  await expect.poll(isConnected).toBe(false)
  await page.goto(url)
  await expect.poll(isConnected).toBe(true)
  change(customer)
  await home.getByRole('heading', { name: 'Start a conversation' }).waitFor()
})

test('one bad record costs only itself', async () => {
  const { open, server } = await start()
  const { users } = server.data
  // Each function takes the true answer of one endpoint and returns a spoilt one.
  const answers = {
    'roles.list': ({ roles }: { roles: unknown[] }) => ({ roles: [null, ...roles] }),
    'commands.list': ({ commands }: { commands: unknown[] }) => ({ commands: [null, ...commands] }),
    'emoji-custom.list': () => ({ emojis: { update: [null], remove: [] } }),
    // The employee role without an organisation stands before the good ones: reading the
    // organisation's id from it would throw before those are reached.
    me: (user: UserRecord) => {
      const { roles = [], memberOfCommunities = [] } = user.cvpData!
      const cvpData = { ...user.cvpData, roles: [null, { type: 'EMPLOYEE' }, ...roles] }
      return { ...user, cvpData: { ...cvpData, memberOfCommunities: [null, ...memberOfCommunities] } }
    },
  }
  // The good service beside the null gets a button, by which the test sees that the rest of the
  // list is drawn.
  server.replaceMethod('getMyFiduciaryServices', () => [null, { _id: 'tax', name: 'Taxes' }] as never)
  for (const name of ['listCustomSounds', 'listCustomUserStatus'] as const)
    server.replaceMethod(name, () => [null] as never)
  server.replaceMethod('getUsersOfRoom', () => ({ records: [null, users.findOne('id-ben')], total: 2 }) as never)
  // Opens a plain file of the same server instead of the application, so that the routes below are
  // in place before its first requests.
  const page = await open('flo', '/languages/en.json', phone)
  for (const [endpoint, spoil] of Object.entries(answers)) {
    await page.route(`**/api/v1/${endpoint}`, async (route) => {
      // Fetching the true answer keeps its status and headers. Just the body is replaced.
      const response = await route.fetch()
      await route.fulfill({ response, json: spoil(await response.json()) })
    })
  }
  await page.goto(server.url)
  await button(page, /^Taxes/).waitFor()
  await page.locator('.customer-members .customer-avatar').waitFor()
  await showTab(page, 'News')
  await button(page, 'Food Makers').waitFor()
})

test('a question to the help desk waits in its field until the server has it, once', async () => {
  const { open, server } = await start()
  const page = await open('flo', '/customer', phone)
  const question = page.getByLabel('Your question')
  await question.fill('Is it ready?')
  // This link leads to the team's room and sends nothing. The draft must outlast the way there and
  // back.
  await page.getByRole('link', { name: 'Send a message' }).click()
  await page.getByRole('button', { name: /^Back\b/ }).click()
  expect(await question.inputValue()).toBe('Is it ready?')

  const asked = () => server.data.messages.find({ msg: 'Is it ready?' }).length
  // The message gets stored, as the count shows, but the client hears no answer and keeps the
  // question. After the reload it is sent again, and the count must still be 1.
  server.faults.set({ method: 'sendMessage', drop: true })
  await button(page, 'Send').click()
  await expect.poll(asked).toBe(1)
  server.faults.set({})
  await page.reload()
  expect(await question.inputValue()).toBe('Is it ready?')
  await button(page, 'Send').click()
  await page.locator('.message', { hasText: 'Is it ready?' }).waitFor()
  expect(asked()).toBe(1)

  await page.getByRole('button', { name: /^Back\b/ }).click()
  expect(await question.inputValue()).toBe('')
  // A delay of one second leaves time to go elsewhere before the answer comes.
  server.faults.set({ method: 'sendMessage', delay: 1000 })
  await question.fill('And now?')
  await button(page, 'Send').click()
  await showTab(page, 'Discover')
  await expect.poll(() => question.inputValue()).toBe('')
  // The question has arrived and its field is empty, but the user has moved to another tab, so the
  // help desk's room must not open.
  expect(new URL(page.url()).pathname).toBe('/customer')
  await showTab(page, 'Home')
  await question.fill('And then?')
  await button(page, 'Send').click()
  await page.getByRole('link', { name: 'Send a message' }).click()
  // The draft leaves the local storage once the answer is there. Checked any earlier, the path
  // would say nothing about where the answer leads.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain('And then?')
  expect(new URL(page.url()).pathname).toBe('/duo/fontaine-bakery-duo')
})

test('each of two tabs sends its own question', async () => {
  const { open, server } = await start()
  const first = await open('flo', '/customer', phone)
  // A page of the same context shares the login and the local storage with the first one, so the
  // two drafts could overwrite each other.
  const second = await first.context().newPage()
  await second.goto(first.url())
  const question = (page: Page) => page.getByLabel('Your question')
  await question(first).fill('The first?')
  await question(second).fill('The second?')
  await button(first, 'Send').click()
  await first.locator('.message', { hasText: 'The first?' }).waitFor()
  // The first tab has sent its question and dropped its draft. The reload shows whether the second
  // tab's draft was stored apart from it.
  await second.reload()
  expect(await question(second).inputValue()).toBe('The second?')
  expect(server.data.messages.findOne({ msg: 'The second?' })).toBeUndefined()
})

test('from the home tab a customer writes to the team, the help desk and a service', async () => {
  const { open, server } = await start()
  const page = await open('flo', '/customer', phone)
  const stored = (msg: string) => server.data.messages.findOne({ msg })
  // Goes back only when the server holds the text, so that leaving the room can't overtake the
  // sending.
  const writeAndReturn = async (text: string) => {
    await page.locator('.js-input-message').fill(text)
    await button(page, 'Send').click()
    await expect.poll(() => stored(text)).toBeDefined()
    await page.getByRole('button', { name: /^Back\b/ }).click()
  }

  const duo = page.getByRole('region', { name: 'Start a conversation' })
  await duo.getByText('+2').waitFor()
  await duo.locator('.pn-bullet--online').first().waitFor()
  expect(await accessibilityFaults(page)).toEqual([])
  await duo.getByRole('link', { name: 'Send a message' }).click()
  await button(page, 'Audio message').click()
  await page.getByRole('timer').waitFor()
  // A running recording holds up the way out. Escape dismisses the warning and stays in the room,
  // where the recording is then cancelled by its own button.
  await page.getByRole('button', { name: /^Back\b/ }).click()
  await page.getByText('Your recording will be lost').waitFor()
  await page.keyboard.press('Escape')
  await page.locator('.js-audio-message-cancel').click()
  await writeAndReturn('The *invoices* are here')
  await duo.locator('strong', { hasText: 'invoices' }).waitFor()
  postMessage(server, { rid: getDuoRoomId(12), msg: 'Thank you!', u: server.data.users.findOne('id-ann')! })
  // The newest message comes first. The asterisks are still part of the text, although the word
  // between them is drawn bold.
  await texts(duo.locator('.customer-row__text')).toEqual(['Thank you!', 'You:The *invoices* are here'])

  // Spaces alone don't make a question.
  await page.getByLabel('Your question').fill('  ')
  expect(await button(page, 'Send').isDisabled()).toBe(true)
  await page.getByLabel('Your question').fill('Any news?')
  // A refusal must leave the question in its field, for the second press sends it without filling
  // it in again.
  server.faults.set({ method: 'sendMessage', error: 'error-not-allowed' })
  await button(page, 'Send').click()
  await page.locator('.pn-toast--error').waitFor()
  server.faults.set({})
  await button(page, 'Send').click()
  await expect.poll(() => page.locator('.message:not(.temp)').count()).toBe(5)
  // The room's id follows from the organisation's number, 12.
  expect(stored('Any news?')).toMatchObject({ rid: 'HELPDESK-ROOM-12', language: expect.any(String) })
  await page.reload()
  await page.getByRole('button', { name: /^Back\b/ }).click()

  // Slows the creation of the service's room to 600 milliseconds, so that the user can change tabs
  // while the row is still loading. The tabs must remain when the answer comes.
  server.faults.set({ method: 'createServiceChannel', delay: 600 })
  await page.getByRole('button', { name: 'Payroll' }).click()
  await showTab(page, 'Discover')
  await page.locator('#home .customer-row .loading-animation').waitFor({ state: 'detached' })
  await showTab(page, 'Home')
  server.faults.set({})
  // Another organisation's room with the same service.
  const elsewhere = {
    rid: 'other',
    t: 's',
    name: 'other',
    unread: 7,
    open: true,
    cvpAllowedOrganizations: [{ id: 99 }],
  }
  const { _id, username } = server.data.users.findOne({ username: 'flo' })!
  const service = server.data.rooms.findOne({ fname: 'Unpaid invoices' })!._id
  // This room has the same service but admits only organisation 99. Its 7 unread messages belong
  // in the discussions, not at the service's row on the home tab.
  server.data.subscriptions.insert({ ...elsewhere, u: { _id, username }, cvpService: { _id: service, name: 'x' } })
  // The tab isn't the open one, so the badge need only be in the document. Once it is, the
  // subscription has arrived, and finding none on the home tab proves something.
  await page.locator('#discussions .customer-row .badge', { hasText: '7' }).waitFor({ state: 'attached' })
  expect(await page.locator('#home .customer-row .badge').count()).toBe(0)

  await page.getByRole('button', { name: 'Unpaid invoices' }).click()
  await writeAndReturn('The hotel has not paid')
  await showTab(page, 'Discussions')
  await page.locator('#discussions .customer-row', { hasText: /Unpaid invoices.*You:.*hotel/ }).waitFor()
})

test('the feed pages to its end, filters, opens an article and counts newer ones', async () => {
  const { open, server } = await start()
  const page = await open('flo', '/articleDetail', phone)
  const news = page.locator('#news')
  const titles = news.locator('h2.article__title')
  // The feed comes in pages of ten: 10 titles at first, 20 after one scroll to the end, and the 21
  // below after the second.
  for (const count of [10, 20]) {
    await expect.poll(() => titles.count()).toBe(count)
    await news.locator('.pn-list__end').scrollIntoViewIfNeeded()
  }
  await expect.poll(() => titles.count()).toBe(21)
  // One more scroll at the end of the feed must let the list come to rest.
  await news.locator('.pn-list__end').scrollIntoViewIfNeeded()
  await news.locator('[aria-busy=false]').waitFor()
  const place = () => news.locator('.pn-list__scroll').evaluate((list) => list.scrollTop)
  // A tab that left the layout while hidden would come back scrolled to the top.
  const before = await place()
  await showTab(page, 'Home')
  await showTab(page, 'News')
  expect(await place()).toBe(before)

  // Passed as a string, because the function exists only in the page.
  await page.evaluate("setLanguage('fr')")
  await news.getByRole('button', { name: /TVA/ }).waitFor()
  await page.evaluate("setLanguage('en')")
  // The change of language starts the feed over, so the 21 titles are down to the first 10.
  await expect.poll(() => titles.count()).toBe(10)

  // The first search is still unanswered when the second is submitted. The list must end with the
  // empty result of the later one, and the one given up may not raise an error.
  server.faults.set({ method: 'importCVPNews', delay: 600 })
  await submit(news.getByRole('searchbox'), 'lease')
  await news.locator('.article--skeleton').first().waitFor()
  await submit(news.getByRole('searchbox'), 'no such thing')
  await news.getByText('No results found').waitFor()
  expect(await page.locator('.pn-toast').count()).toBe(0)
  server.faults.set({})
  await submit(news.getByRole('searchbox'), '')

  await button(news, 'Filter your search').click()
  for (const name of ['En', 'Fr', 'Tax', 'VAT']) await button(page.getByRole('dialog'), name).click()
  expect(await accessibilityFaults(page, '.news-filter')).toEqual([])
  await button(page, 'Done').click()
  await texts(titles).toEqual([expect.stringMatching(/^Electronic/), expect.stringMatching(/^TVA/)])
  await button(news, 'Food Makers').click()
  await texts(titles).toEqual([expect.stringMatching(/^Eat in/)])
  // The choice of a community works together with the filter: the first leaves one title, this one
  // none.
  await button(news, 'Starting out').click()
  await news.getByText('No results found').waitFor()
  // Lifts the choice of a community but not the filter: 3 titles remain, where the unfiltered feed
  // would show a first page of 10.
  await button(news, 'All').click()
  await expect.poll(() => titles.count()).toBe(3)

  await titles.first().getByRole('button').click()
  const article = page.getByRole('dialog', { name: 'Article Modal' })
  await article.getByRole('link', { name: 'checklist' }).waitFor()
  await button(article, 'Back').click()
  // The sheet goes only after its closing animation. Until then the application is inert, and the
  // footer would take no press.
  await page.locator('.customer-sheet').waitFor({ state: 'detached' })

  // The filter hides four newer articles of the community.
  await page.clock.install()
  await showTab(page, 'Home')
  // Moves the page's clock ahead by ten minutes, so that its timers fall due without a real wait.
  await page.clock.fastForward(600_000)
  await texts(page.locator('.customer-footer .badge')).toEqual(['4'])
})

test('rooms and people are found here and on the server', async () => {
  const { open, url } = await start()
  const page = await open('nils', '/', phone)
  await expect.poll(() => page.getByRole('link', { name: 'View the conversation' }).count()).toBe(3)

  await showTab(page, 'Discover')
  const discover = page.locator('#discover')
  const names = discover.locator('.customer-row__name')
  // A missing letter and a hyphen in place of the space must not keep the room from being found.
  await discover.getByRole('searchbox').fill('fod-makers')
  await texts(names).toEqual(['Food Makers'])
  // The text stays when the kind of room changes: the first search fits no forum, and the next one
  // fits a forum but no community.
  await button(discover, 'Forums').click()
  await discover.getByText('Room not found').waitFor()
  await discover.getByRole('searchbox').fill('suppl')
  await texts(names).toEqual(['Local suppliers'])
  await button(discover, 'Communities').click()
  await discover.getByText('Room not found').waitFor()

  await showTab(page, 'Discussions')
  await button(page, 'Search...').click()
  const found = page.getByRole('dialog', { name: 'Search Modal' }).locator('.customer-row__name')
  await expect.poll(() => found.count()).toBe(3)
  // Typed without a click, so the dialog must have put the focus into its field.
  await page.keyboard.type('@fontaine')
  await texts(found).toEqual(['Flo Fontaine'])
  await found.click()
  await page.waitForURL(`${url}/direct/flo`)
  await page.getByRole('button', { name: /^Back\b/ }).click()
  // The session keeps the open tab during the visit to the room, so Back leads to the discussions
  // instead of the home tab.
  await page.getByRole('heading', { name: 'Discussions' }).waitFor()
})

test('a tab that throws leaves the frame alive, and a refused session ends at the sign-in screen', async () => {
  const { open, server } = await start()
  const page = await open('flo', '/languages/en.json', phone)
  // Runs at each load before the page's own code, so the tab meets the broken method as soon as it
  // is built.
  await page.addInitScript(() => {
    const { observe } = IntersectionObserver.prototype
    IntersectionObserver.prototype.observe = function (target) {
      // An element of the discussions tab.
      if (target.matches('div:not([class])')) throw new Error('Broken')
      // The true method needs its observer as "this". Other elements are observed as usual.
      observe.call(this, target)
    }
    // Puts the true method back, without which the reload of the tabs would fail again.
    Object.assign(window, { mend: () => Object.assign(IntersectionObserver.prototype, { observe }) })
  })
  await page.goto(`${server.url}/customer`)
  await page.getByRole('heading', { name: 'Internal Server Error' }).waitFor()
  // Footer and heading lie outside the boundary and still change tabs, while all four tab bodies
  // are gone.
  await showTab(page, 'News')
  await page.getByRole('heading', { name: 'News', level: 1 }).waitFor()
  expect(await page.locator('.customer__tab').count()).toBe(0)
  await page.evaluate('mend()')
  await button(page, 'Reload').click()
  // The news tab was chosen during the failure, and the rebuilt tabs open with it.
  await page.locator('#news h2.article__title').first().waitFor()

  server.faults.set({ method: 'importCVPNews', error: '401' })
  await submit(page.locator('#news').getByRole('searchbox'), 'tax')
  // Either form of the sign-in screen will do, the one with a password field or the one with a
  // link.
  await page
    .getByLabel('Password', { exact: true })
    .or(page.getByRole('link', { name: 'Login' }))
    .waitFor()
})

test('reading goes on through a cut, a broken article and an incoming call', async () => {
  const { open, server } = await start()
  const page = await open('flo', '/articleDetail', phone)
  const news = page.locator('#news')
  await news.locator('h2.article__title').first().waitFor()

  const blocks = [{ type: 'unstyled', text: 'Rich text', entityRanges: null }]
  // Holds a null, a null author, a content without blocks and fields of wrong types. The two
  // articles with a plain title must stay readable, and the last record must not spoil the list.
  const data = [
    null,
    { id: 1, title: 'Sparse', author: [null], contentState: { blocks } },
    { id: 2, title: 'Broken', contentState: {}, content: 'Plain text' },
    { id: 3, title: {}, main_media: { webPath: 7 }, category: { nameFr: [] }, author: 5, avatars: [{ firstName: {} }] },
  ]
  // A mock, so that the test can tell when the search has reached the server.
  const answer = vi.fn(() => ({ data: { data } }) as never)
  server.replaceMethod('importCVPNews', answer)
  // The answer to this search is lost and the connection then cut. As the test doesn't submit the
  // text again, the client has to repeat the call by itself.
  server.faults.set({ method: 'importCVPNews', drop: true })
  await submit(news.getByRole('searchbox'), 'odd')
  await expect.poll(() => answer.mock.calls.length).toBe(1)
  server.faults.set({})
  server.faults.set({ disconnect: 0 })

  const article = page.getByRole('dialog', { name: 'Article Modal' })
  await button(news, 'Broken').click()
  // The rich content has no blocks, so the plain one takes its place.
  await article.getByText('Plain text').waitFor()
  await page.keyboard.press('Escape')
  // Closing the sheet must give the focus back to the button that opened it.
  await texts(page.locator('#news button:focus')).toEqual(['Broken'])
  await button(news, 'Sparse').click()
  await article.getByText('Rich text').waitFor()

  // The call comes while the second article is still open, so its window and the sheet share the
  // screen.
  const ann = await open('ann', '/direct/flo')
  await button(ann, 'Start a call').click()
  await button(page.locator('.vylo-incoming-call'), 'Join').click()
  // A trial checks that a click would reach the frame, without making it. Anything lying over the
  // frame fails it.
  await page.locator('.pn-popout--vylo-call iframe').click({ trial: true })
  await button(article, 'Back').click()
})

test('an article of another site opens outside, except in the browser of a phone or at an unsafe address', async () => {
  const { open, server, url } = await start()
  const data = [
    { id: 1, title: 'Outside', isExternal: true, externalUrl: 'https://outside.test/' },
    { id: 2, title: 'Unsafe', isExternal: true, externalUrl: 'javascript:steal()' },
  ]
  server.replaceMethod('importCVPNews', () => ({ data: { data } }) as never)
  const page = await open('flo', '/customer', phone)
  const article = page.getByRole('dialog', { name: 'Article Modal' })
  // In the browser of a phone the outside article opens in the sheet as well.
  await button(page.locator('#home'), 'Outside').click()
  await article.waitFor()

  // Makes the page take itself for one in the phone's shell, and replaces "window.open" with a
  // stub that notes its arguments and opens nothing.
  await page.addInitScript(`
    window.parlonetShell = { server: '${url}/', isReady: true }
    window.opened = []
    window.open = (address, target) => opened.push([address, target])`)
  await page.reload()
  for (const { title } of data) await button(page.locator('#home'), title).click()
  await article.getByText('Unsafe').waitFor()
  // Both articles were pressed, but a single pair was noted: the second address was not handed to
  // "window.open", and its article opened in the sheet.
  expect(await page.evaluate('opened')).toEqual([['https://outside.test/', '_system']])
})

test('the loader stays while the code of the application is on its way', async () => {
  const { open, url } = await start()
  const page = await open('flo', '/languages/en.json', phone)
  // The handler merely hands over the route, so the request for the code hangs until the test lets
  // it go on.
  const requested = new Promise<Route>((resolve) => page.route('**/assets/Customer-*.js', resolve))
  await page.goto(`${url}/customer`)
  const held = await requested
  // The loader must be in the document while the code is held back. The heading can only follow
  // after the release.
  await page.locator('#vylo-page-loader').waitFor({ state: 'attached' })
  await held.continue()
  await page.getByRole('heading', { name: 'Fiduciary' }).waitFor()
})
