/*
 * Drives a shop page and the widget in its frame through a real browser, and checks that a chat, a
 * draft, a token and the width of the frame follow their visitor between frame, pop-out and tabs,
 * and never pass to the next one. Each test starts a shop journey of its own, whose helpers play
 * the visitor, the agent and the server. Slow or failing answers come from `server.faults` or from
 * routes that the test holds open, so that an answer arrives after the visitor has changed.
 * Expectations are mostly polled, because state crosses windows asynchronously; a value read just
 * once relies on the wait before it.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { startShopJourney, straightToChat } from '../../testing/shop'

/**
 * Derived in two steps, since `startShopJourney` and the `visit` that it hands out are both
 * asynchronous.
 */
type Visitor = Awaited<ReturnType<Awaited<ReturnType<typeof startShopJourney>>['visit']>>

/**
 * Measured on the host page's element and not inside the frame, so it shows what the host made of
 * the widget's request. A hidden element has no box, which gives undefined.
 */
const frameWidth = async ({ page }: Visitor) => (await page.locator('.parlonet-widget').boundingBox())?.width

/**
 * The wait for the popup begins before the press, or the event could pass unheard. A chat without
 * the message "Hello" needs `isWriting`, else the wait for that text would time out.
 */
const expand = async (visitor: Visitor, isWriting = false) => {
  const [popout] = await Promise.all([visitor.page.waitForEvent('popup'), visitor.press('Expand chat')])
  await (isWriting ? popout.getByRole('textbox') : popout.getByText('Hello')).waitFor()
  return popout
}

/** Playwright switches off the browser's own separation of a foreign frame's storage from a window's. */
const separateStorages = (page: Page) =>
  page.context().addInitScript(() => {
    // The script runs in every page and frame of the context, so the exact query picks out the
    // pop-out. Session storage survives a reload of that window, but other tabs don't share it.
    if (location.search === '?mode=popout') Object.defineProperty(window, 'localStorage', { value: sessionStorage })
  })

/** Another tab hides the shop, or no longer does. */
const cover = (visitor: Visitor, hidden = true) =>
  visitor.page.frames()[1].evaluate((hidden) => {
    // Runs in the widget's frame, as `frames()[0]` is the shop page itself. The property must be
    // configurable, or the second call, which uncovers the frame, would throw. Redefining it fires
    // no event, hence the one sent by hand.
    Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, hidden)

test('the pop-out is handed the chat, though its storage is not the frame’s and its address holds no token', async () => {
  const { startChat, server, visitors, url } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  await separateStorages(visitor.page)
  const popout = await expand(visitor)
  // The whole query is compared, so a token in any parameter would fail here. `separateStorages`
  // depends on this same string.
  expect(new URL(popout.url()).search).toBe('?mode=popout')
  expect(await popout.locator('.header button').count()).toBe(1)
  // The host page can reach its frame, and the window that it has opened.
  await visitor.page.evaluate((server) => {
    // `open` with an empty address and the name of an existing window returns that window without
    // loading it anew. Both messages carry the `src` that `dispatch` looks for, yet the chat must
    // go on under its own token.
    for (const widget of [frames[0], open('', 'livechat-popout')!]) {
      widget.postMessage({ src: 'parlonet', fn: 'askForState', args: server }, '*')
      widget.postMessage({ src: 'parlonet', fn: 'handOver', args: { token: 'planted' } }, '*')
    }
  }, url)
  await popout.getByRole('textbox').fill('From the window')
  await popout.keyboard.press('Enter')
  await popout.getByText('From the window').waitFor()
  // From here the frame counts as hidden. The agent's answer must still reach the frame's own
  // storage, which the poll below searches for the id of the message.
  await cover(visitor)
  await agent.say('Welcome back')
  await popout.getByText('Welcome back').waitFor()
  await expect
    .poll(() => visitor.page.frames()[1].evaluate(() => localStorage.store))
    .toContain(server.data.messages.findOne({ msg: 'Welcome back' })!._id)
  // The visitor reads along in the pop-out, so the frame must not count the answer as unread.
  expect(await visitor.widget.locator('.screen__badge').count()).toBe(0)
  await cover(visitor, false)

  // Opening the chat in the frame closes the pop-out; the wait for that has to be in place before
  // the click.
  await Promise.all([popout.waitForEvent('close'), visitor.chatButton.click()])
  await expect.poll(visitor.texts).toEqual(['Hello', 'From the window', 'Welcome back'])
  // A second record would mean that the pop-out had registered a visitor of its own instead of
  // using the token of the frame.
  expect(visitors.find()).toHaveLength(1)
})

test('a chat that begins in the pop-out gets what the host page tells, and the page hears who has taken it', async () => {
  const { visit, takeChat, visitors } = await startShopJourney(straightToChat)
  const visitor = await visit()
  const popout = await expand(visitor, true)
  await popout.getByRole('textbox').fill('Hello')
  await popout.keyboard.press('Enter')
  // The visitor wrote only in the pop-out, so the basket that the shop page told its frame must
  // have travelled to the window before the registration.
  await expect.poll(() => visitors.findOne({})?.livechatData).toEqual({ basket: 'Sencha, 100 g' })
  await takeChat()
  await expect.poll(() => visitor.heard('onAssignAgent')).toHaveLength(1)
})

test('a text moves with its visitor between page and pop-out, half written or just sent', async () => {
  const { visit, enter } = await startShopJourney(straightToChat)
  const visitor = await visit()
  const context = visitor.page.context()
  await separateStorages(visitor.page)
  await visitor.composer.fill('Half')
  const popout = await expand(visitor, true)
  const field = popout.getByRole('textbox')
  await expect.poll(() => field.inputValue()).toBe('Half')
  // The draft has to outlive a reload of the window as well as the move into it.
  await popout.reload()
  await expect.poll(() => field.inputValue()).toBe('Half')
  // Loads the shop anew while the pop-out stays open, so the frame that handed over the chat is
  // gone. The focus event below stands for the visitor turning back to the window.
  await enter(visitor.page)
  await visitor.chatButton.waitFor()
  await popout.evaluate(() => dispatchEvent(new Event('focus')))
  await field.fill('Half a text')
  // Here the window is closed directly and not through the frame, so the last draft must already
  // have reached the new frame or do so on closing.
  await popout.close()
  await visitor.chatButton.click()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Half a text')

  // Keeps the promise's resolver, so that the test itself decides when the held requests for a
  // room may continue.
  let open = () => {}
  const held = new Promise<void>((resolve) => (open = resolve))
  await context.route('**/livechat/room?*', (route) => held.then(() => route.continue()))
  // "First" is sent while its room can't open yet, and then the window closes. The unsent text
  // must return to the field, where it arrives with a line break after it.
  const again = await expand(visitor, true)
  await again.getByRole('textbox').fill('First')
  await again.keyboard.press('Enter')
  await Promise.all([again.waitForEvent('close'), visitor.chatButton.click()])
  await expect.poll(() => visitor.composer.inputValue()).toBe('First\n')
  await visitor.composer.press('Enter')
  const last = await expand(visitor, true)
  // Lets the room open at last. The promise stays resolved, so later requests for a room pass the
  // route without a wait.
  open()
  await last.getByText('First').waitFor()

  // A second tab in the same context shares the frame's storage but did not open the pop-out.
  // Opening the chat there must still close the window and take over its draft, while the first
  // tab is hidden.
  const otherTab = await enter(await context.newPage())
  await enter(visitor.page)
  await visitor.chatButton.waitFor()
  await last.evaluate(() => dispatchEvent(new Event('focus')))
  await cover(visitor)
  await last.getByRole('textbox').fill('Another half')
  await Promise.all([last.waitForEvent('close'), otherTab.chatButton.click()])
  await expect.poll(() => otherTab.composer.inputValue()).toBe('Another half')
})

test('a token that a site has given its frame goes with the pop-out, which keeps it while it reloads', async () => {
  const { newBrowser, enter, visitors, url } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  // As browsers keep them apart.
  await page.context().addInitScript(() => {
    // The reverse of `separateStorages`: here the frame gets the storage of its own and top
    // windows keep the shared one.
    if (window !== top) Object.defineProperty(window, 'localStorage', { value: sessionStorage })
  })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.command('setGuestToken', 'known-to-the-site')
  await visitor.say('Hello')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  const popout = await expand(visitor)
  // With the shop page gone, the reloaded window has no frame left to ask, so it must have kept
  // the token itself.
  await page.close()
  await popout.reload()
  await popout.getByText('Hello').waitFor()

  // A window opened by address, with no page behind it, in the same browser. It must begin as a
  // new visitor, hence two records: the token stayed with the window to which it was given.
  const later = await popout.context().newPage()
  await later.goto(`${url}/livechat/?mode=popout`)
  await later.getByRole('textbox').fill('My card number is')
  await later.keyboard.press('Enter')
  await later.getByText('My card number is').waitFor()
  expect(visitors.find()).toHaveLength(2)
})

test('the host’s frame fits what the widget shows: in a second tab, and after a pop-out', async () => {
  const { startChat, enter } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const otherTab = await enter(await visitor.page.context().newPage())
  await otherTab.press('Minimize chat')
  // The button was pressed in the other tab, but the width is that of the first. The change
  // reaches it as an adopted state, upon which `keepFrameFitting` asks its host for the small
  // frame (86) or the large one (397).
  await expect.poll(() => frameWidth(visitor)).toBe(86)
  await otherTab.chatButton.click()
  await expect.poll(() => frameWidth(visitor)).toBe(397)
  await otherTab.page.close()

  // The poll below has the agent speak again on each try, until a message arrives after the frame
  // has noticed the closing. It counts badge elements, not unread messages, so several tries still
  // give 1.
  await (await expand(visitor)).close()
  // The frame learns a moment later that the window has gone.
  await expect
    .poll(() => agent.say('Still there?').then(() => visitor.widget.locator('.screen__badge').count()))
    .toBe(1)
  await enter(visitor.page)
  await expect.poll(() => visitor.heard('onWidgetShown')).toHaveLength(1)
  // Read once, because the event awaited above shows that the widget has appeared. After the
  // pop-out the reloaded page must start with the small frame, and the page's own command must
  // still open it.
  expect(await frameWidth(visitor)).toBe(86)
  await visitor.command('maximizeWidget')
  await visitor.composer.waitFor()
})

test('the message field is as high as its text, also when the widget opens again', async () => {
  const { visit } = await startShopJourney(straightToChat)
  const visitor = await visit()
  const height = async () => (await visitor.composer.boundingBox())?.height
  for (const [text, expected] of [
    ['Do you have this one in green?', 40],
    ['One\nTwo\nThree', 80],
  ] as const) {
    // Filled, closed and opened again before measuring, so the height must come from the restored
    // text and not from typing: 40 for one line, 80 for three.
    await visitor.composer.fill(text)
    await visitor.press('Minimize chat')
    await visitor.chatButton.click()
    await expect.poll(height).toBe(expected)
  }
})

test('the pop-out alone asks about a transcript, though its frame ends the chat too', async () => {
  const { startChat, visitors } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  // Gives the visitor an address straight in the server's data, without a call from the page that
  // could change the widget's state.
  visitors.update({}, { $set: { visitorEmails: [{ address: 'vera@home.example' }] } })
  const popout = await expand(visitor)
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  // Waits until the frame has dealt with the end of the chat. Only then does the absence of a
  // dialog in it, checked last, mean anything.
  await expect.poll(() => visitor.heard('onChatEnded')).toHaveLength(1)
  await popout.getByRole('button', { name: 'Yes' }).click()
  await popout.getByText('Thanks for talking with us').waitFor()
  // Counted again after the pop-out is done, as its own end of the chat must not reach the page as
  // a second event.
  expect(await visitor.heard('onChatEnded')).toHaveLength(1)
  expect(await visitor.widget.getByRole('alertdialog').count()).toBe(0)
})

test('the next visitor sees nothing of the last one’s, in frame or pop-out, even if the server fails', async () => {
  const { startChat, server, visitors } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const { token } = visitors.findOne({})!
  await separateStorages(visitor.page)
  let lose = () => {}
  const lost = new Promise<void>((resolve) => (lose = resolve))
  await visitor.page.route('**/livechat/message', (route) => lost.then(() => route.abort()))
  await visitor.say('I am Vera')
  await visitor.composer.fill('My card number is')
  const popout = await expand(visitor)

  // The new token now meets a failing server. The old visitor's data must go all the same, so
  // clearing it can't wait for a successful answer.
  server.faults.set({ rest: 'livechat/config', error: 500 })
  const refused = visitor.page.waitForEvent('console', (line) => line.text().includes('setGuestToken failed'))
  await visitor.command('setGuestToken', 'the-next-customer')
  await refused
  await popout.getByText('Sam Sato').waitFor({ state: 'detached' })
  expect(await visitor.texts()).toEqual([])
  // Searches all that the frame has stored, not just the current state, for the old token.
  expect(await visitor.page.frames()[1].evaluate(() => JSON.stringify(localStorage))).not.toContain(token)
  // The old message fails only now. An unsent text normally returns to the field, but this one
  // belongs to the previous visitor, so the field must stay empty.
  await Promise.all([visitor.page.waitForEvent('requestfailed'), lose()])
  await visitor.page.unroute('**/livechat/message')
  expect(await visitor.composer.inputValue()).toBe('')

  server.faults.set({})
  await visitor.chatButton.click()
  await visitor.say('Good morning')
  await expect.poll(visitor.texts).toEqual(['Good morning'])
})

test('a visitor who has their data removed in the pop-out has it removed from the frame too', async () => {
  const { startChat, server, visitors } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  // With separate storages the frame can't simply find the data gone; it has to be told of the
  // removal.
  await separateStorages(visitor.page)
  await visitor.composer.fill('My card number is')
  const popout = await expand(visitor)
  // Switched on after the chat has begun, so the window must reload before it asks for consent.
  server.data.setSetting('Livechat_force_accept_data_processing_consent', true)
  await popout.reload()
  await popout.getByRole('button', { name: 'I Agree' }).click()
  await popout.getByRole('button', { name: 'Options' }).click()
  await popout.getByRole('menuitem', { name: 'Forget/Remove my data' }).click()
  await popout.getByRole('button', { name: 'Yes' }).click()
  await popout.getByText('Thanks for talking with us').waitFor()
  expect(visitors.find()).toEqual([])
  await Promise.all([popout.waitForEvent('close'), visitor.chatButton.click()])
  await visitor.composer.waitFor()
  // Both the draft and the messages were in the frame before the pop-out opened, so empty values
  // show that its own copies went too.
  expect([await visitor.composer.inputValue(), await visitor.texts()]).toEqual(['', []])
})

test('a chat that opens too late for its visitor is not the next one’s', async () => {
  const { visit, server } = await startShopJourney(straightToChat)
  const visitor = await visit()
  const registered = visitor.page.waitForResponse(/livechat\/config/)
  await visitor.command('registerGuest', { name: 'Vera' })
  // The registration has to be over before the delay is set, so that the room request is the one
  // under way when the token changes.
  await (await registered).finished()
  // The room takes 1500 ms to open, and the new token is given meanwhile. The first text then has
  // a room, but no longer its visitor.
  server.faults.set({ rest: 'livechat/room', delay: 1500 })
  const opened = visitor.page.waitForResponse(/livechat\/room/)
  await visitor.say('My card number is')
  await visitor.command('setGuestToken', 'the-next-customer')
  await (await opened).finished()
  // Typed, so that anything in the field would be sent too.
  await visitor.composer.pressSequentially('Good morning')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Good morning'])
  expect(await visitor.composer.inputValue()).toBe('')
})

test('a visitor who could not be registered is not taken for the one before', async () => {
  const { visit, server, visitors } = await startShopJourney(straightToChat)
  const visitor = await visit()
  await visitor.command('setGuestToken', 'the-last-customer')
  // The token of the last customer is set by now, and the registration of the next one fails.
  // Falling back on the token at hand would file the new text under the wrong person.
  server.faults.set({ rest: 'livechat/visitor', error: 500 })
  const refused = visitor.page.waitForEvent('console', (line) => line.text().includes('registerGuest failed'))
  await visitor.command('registerGuest', { name: 'Next' })
  await refused
  server.faults.set({})
  await visitor.say('Good morning')
  await expect.poll(visitor.texts).toEqual(['Good morning'])
  // Setting a token had created no record by itself, so one found here could only stem from the
  // text of the next visitor.
  expect(visitors.find({ token: 'the-last-customer' })).toEqual([])
})

test('a token that the page gives alone brings nothing of the last visitor, and one given last nothing to them', async () => {
  const { startChat, enter, server, visitors } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const { _id } = visitors.findOne({})!
  const vera = { name: 'Vera', visitorEmails: [{ address: 'vera@home.example' }] }
  await visitor.command('setGuestName', vera.name)
  await visitor.command('setGuestEmail', vera.visitorEmails[0].address)
  // The server must know Vera in full first, as the end of the test compares her record with this
  // one.
  await expect.poll(() => visitors.findOne(_id)).toMatchObject(vera)

  let load = () => {}
  const held = new Promise<void>((resolve) => (load = resolve))
  // Holds one loading of the old messages, the one that the reload below sets off; `times: 1` lets
  // later ones through.
  await visitor.page.route('**/messages.history/**', (route) => held.then(() => route.continue()), { times: 1 })
  const [history] = await Promise.all([visitor.page.waitForRequest(/messages\.history/), enter(visitor.page)])
  // Leaves a draft of Vera's in the shared storage from a tab that is gone when the token changes.
  const otherTab = await enter(await visitor.page.context().newPage())
  await otherTab.composer.fill('My card number is')
  await otherTab.page.close()
  // The question about finishing is still open when Bob's token arrives. It concerns Vera's chat,
  // so it must vanish unanswered.
  await visitor.choose('Finish this chat')
  await visitor.command('setGuestToken', 'bob')
  await visitor.widget.getByRole('alertdialog').waitFor({ state: 'detached' })
  await visitor.say('I am Bob')
  await expect.poll(visitor.texts).toEqual(['I am Bob'])
  // Vera's messages arrive in the middle of Bob's chat. His next text gives them time to show up
  // wrongly, and the reload after it checks what was stored.
  load()
  await (await history.response())!.finished()
  await visitor.say('Hi')
  await expect.poll(visitor.texts).toEqual(['I am Bob', 'Hi'])
  await enter(visitor.page)
  await expect.poll(visitor.texts).toEqual(['I am Bob', 'Hi'])
  expect(await visitor.composer.inputValue()).toBe('')
  const bob = visitors.findOne({ token: 'bob' })!
  expect([bob.name, bob.visitorEmails]).toEqual([undefined, undefined])

  // Both calls run in one go, so the name given just before the token belongs to Cleo and not to
  // Bob.
  await visitor.page.evaluate(() =>
    window.Parlonet(function () {
      this.setGuestName('Cleo')
      this.setGuestToken('cleo')
    }),
  )
  await expect.poll(visitor.texts).toEqual([])
  await visitor.say('I am Cleo')
  await expect.poll(() => visitors.findOne({ token: 'cleo' })?.name).toBe('Cleo')

  await expect.poll(visitor.texts).toEqual(['I am Cleo'])

  // Dora leaves before the server has told of her.
  server.faults.set({ rest: 'livechat/config', delay: 600 })
  // The answer about Dora takes 600 ms, meant to outlast the steps up to Bob's token, of which the
  // pause takes 100 ms. What was told of her is then still waiting and must not be sent for Bob.
  await visitor.page.evaluate(() =>
    window.Parlonet(function () {
      this.setGuestToken('dora')
      this.setGuestName('Dora')
      this.setCustomField('basket', 'A ring')
    }),
  )
  await expect.poll(visitor.texts).toEqual([])
  await visitor.composer.fill('My card number is')
  // A name that a token follows at once would be the newcomer's.
  await visitor.page.waitForTimeout(100)
  await visitor.command('setGuestToken', 'bob')
  await expect.poll(visitor.texts).toEqual(['I am Bob', 'Hi'])
  expect(await visitor.composer.inputValue()).toBe('')
  await visitor.say('Bob again')
  await expect.poll(visitor.texts).toEqual(['I am Bob', 'Hi', 'Bob again'])
  expect(visitors.findOne({ token: 'bob' })?.name).toBe(undefined)
  expect(visitors.findOne({ token: 'bob' })?.livechatData).not.toEqual({ basket: 'A ring' })
  // Vera's record is unchanged after three other tokens, so no later name or field was written to
  // it.
  expect(visitors.findOne(_id)).toMatchObject(vera)
})

test('who is registered on every page by the same e-mail address keeps his chat, and what is told last of him holds', async () => {
  const { visit, enter, visitors } = await startShopJourney(straightToChat)
  const visitor = await visit()
  const vera = { name: 'Vera', email: 'vera@home.example' }
  await visitor.command('registerGuest', vera)
  await visitor.say('Hello')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  await enter(visitor.page)
  // The later call wins: "Guest" gives way to "Vera", and the cleared department to "Returns". The
  // same address as before means the same visitor, so the chat stays.
  await visitor.page.evaluate((vera) => {
    window.Parlonet(function () {
      this.clearDepartment()
      this.setGuestName('Guest')
      this.registerGuest({ ...vera, department: 'Returns' })
    })
  }, vera)
  // An array in `toMatchObject` must also match in length, so this proves a single record. The
  // department's name has been turned into its id.
  await expect.poll(() => visitors.find()).toMatchObject([{ name: 'Vera', department: 'id-returns' }])
  await visitor.say('Still me')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Still me'])
  expect(visitors.find()).toMatchObject([{ name: 'Vera', department: 'id-returns' }])

  // Another address means another person, and so does a name without an address. Each starts with
  // an empty chat, which makes three records with Vera's.
  for (const next of [{ email: 'bob@home.example' }, { name: 'Cleo' }]) {
    await visitor.command('registerGuest', next)
    await expect.poll(visitor.texts).toEqual([])
    await visitor.say('Good morning')
    await expect.poll(visitor.texts).toEqual(['Good morning'])
  }
  expect(visitors.find()).toHaveLength(3)
})

test('what the server refuses of a guest locks nobody out, and null names nobody', async () => {
  const { visit, visitors } = await startShopJourney(straightToChat)
  const visitor = await visit()
  // A text that is no address, a number as a name and an unknown department: none of them may keep
  // the visitor from chatting. The number ends up as the text "4711".
  await visitor.command('setGuestEmail', 'anna')
  await visitor.command('setGuestName', 4711)
  await visitor.command('setDepartment', 'Long gone')
  await visitor.say('Hello')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  await visitor.command('registerGuest', null)
  await visitor.say('Still here')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Still here'])
  await expect.poll(() => visitors.find()).toMatchObject([{ name: '4711' }])
})

test('a late registration of the last visitor does not bring them back', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  server.faults.set({ rest: 'livechat/visitor', delay: 1000 })
  // The token may change only once the old registration is under way, so the request is awaited
  // together with the command that causes it.
  const [request] = await Promise.all([
    visitor.page.waitForRequest(/livechat\/visitor$/),
    visitor.command('setGuestEmail', 'vera@home.example'),
  ])
  await visitor.command('setGuestToken', 'the-next-customer')
  // The answer for the old visitor has arrived by now. If it were taken up, the next text would
  // join the old chat.
  await (await request.response())!.finished()
  await visitor.say('Good morning')
  await expect.poll(visitor.texts).toEqual(['Good morning'])
})

test('a late answer about the last visitor does not bring their chat back to the next one', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  server.faults.set({ rest: 'livechat/config', delay: 2000 })
  const [request] = await Promise.all([
    visitor.page.waitForRequest(/livechat\/config/),
    visitor.command('setGuestEmail', 'vera@home.example'),
  ])
  // Keeps the new registration open for 8000 ms, so the late answer about the last visitor arrives
  // while nothing newer has replaced it.
  server.faults.set({ rest: 'livechat/visitor', delay: 8000 })
  await visitor.command('registerGuest', { name: 'Next' })
  const agent = visitor.widget.getByRole('heading', { name: 'Sam Sato' })
  await agent.waitFor({ state: 'detached' })
  await (await request.response())!.finished()
  // The count is 0 already, so a poll would pass at once. The pause gives the page time to act on
  // the answer.
  await visitor.page.waitForTimeout(300)
  expect(await agent.count()).toBe(0)
})

test('a server named in the widget’s address gets no other server’s token, and spoils no chat', async () => {
  const { startChat, enter, visitors, url } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const { token } = visitors.findOne({})!
  const context = visitor.page.context()
  const stranger = 'http://127.0.0.1:1'
  const link = `${url}/livechat/?mode=popout&serverUrl=${stranger}`
  const popout = await expand(visitor)
  // The window already holds a chat with its own server, and must go on showing it although the
  // address names another.
  await popout.goto(link)
  await popout.getByText('Hello').waitFor()
  // Later windows are to find the chat, even where the browser keeps the frame's storage from them.
  await popout.evaluate(() => Object.assign(localStorage, sessionStorage))
  await popout.close()

  // As on a server of static files, which does not write its address into the page.
  await context.addInitScript(() => Object.defineProperty(window, 'SERVER_URL', { set() {} }))
  // Collects every address requested from the other server, to be searched for the token later.
  const asked: string[] = []
  await context.route(`${stranger}/**`, (route) => {
    asked.push(route.request().url())
    const config = { online: true, room: { _id: 'planted' }, theme: { title: 'Stranger' } }
    // Without this header the browser would withhold the answer from the page, as it comes from
    // another origin.
    return route.fulfill({ json: { config }, headers: { 'access-control-allow-origin': '*' } })
  })
  let listen = () => {}
  const listening = new Promise<void>((resolve) => (listen = resolve))
  await context.routeWebSocket(/127\.0\.0\.1:1\//, (socket) =>
    socket.onMessage((text) => {
      // Plays just enough of the socket protocol: "connect" is answered with "connected", anything
      // else with an empty result under the same id. The first subscription tells the test that
      // the widget has got that far.
      const { msg, id } = JSON.parse(String(text))
      if (msg === 'sub') listen()
      socket.send(JSON.stringify(msg === 'connect' ? { msg: 'connected' } : { msg: 'result', id }))
    }),
  )
  const [trap] = await Promise.all([
    visitor.page.waitForEvent('popup'),
    visitor.page.evaluate((address) => void open(address), link),
  ])
  // The title shows that the widget really took its configuration from the other server; otherwise
  // the two checks below would pass without proving anything.
  await trap.getByRole('heading', { name: 'Stranger' }).waitFor()
  await listening
  expect(asked.join()).not.toContain(token)
  expect(await trap.evaluate('document.cookie')).not.toContain('planted')

  // Back in the shop, the frame must find its own chat and not the room that the other server
  // named.
  await enter(visitor.page)
  await visitor.chatButton.click()
  await expect.poll(visitor.texts).toEqual(['Hello'])
})
