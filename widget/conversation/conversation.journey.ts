/*
 * Plays whole chats in a browser, with the shop page, the server and the agent under the test's
 * control, to show that the conversation stays right when events come late, get lost or are
 * refused. Each test starts a journey of its own and compares what the visitor reads with what was
 * sent or stored. Trouble comes from server.faults, from Playwright's routes or from subscriptions
 * that are held back. The page changes in its own time, so the tests poll for a result, and where
 * the order matters they first wait for the step before.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import { delaySubscriptions, picture, startShopJourney, straightToChat } from '../../testing/shop'

test('a new visitor consents, registers, writes, uploads, gets an answer and finds it all again; two tabs agree', async () => {
  const { visit, enter, takeChat, visitors } = await startShopJourney()
  const vera = await visit()
  const { widget } = vera
  await vera.press('I Agree')
  await widget.getByLabel('Name').fill('Vera')
  await widget.getByLabel('Email').fill('vera@nowhere')
  // The address has no dot after the @, so it doesn't fit the form's pattern and the button must
  // stay off.
  expect(await widget.getByRole('button', { name: 'Start chat' }).isDisabled()).toBe(true)
  await widget.getByLabel('Email').fill('vera@home.example')
  await vera.press('Start chat')
  await vera.say('Is *Sencha* in stock?')
  await vera.sees('Your spot is #1 (Estimated wait time: 2 minutes)')
  expect(await vera.heard('onPrechatFormSubmit')).toEqual([
    { name: 'Vera', email: 'vera@home.example', department: 'id-orders' },
  ])
  expect(visitors.find()).toMatchObject([
    { token: expect.stringMatching(/^[0-9a-z]{26}$/), livechatData: { basket: 'Sencha, 100 g' } },
  ])

  // The picture loads only with the room's cookies, which a foreign frame must be allowed to send.
  await widget.locator('input[type=file]').setInputFiles(picture)
  // The image element is there before its data, and its naturalWidth stays 0 if loading fails.
  // Only a picture that has really arrived gives 40.
  await expect
    .poll(() => widget.getByAltText('cup.png').evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBe(40)

  const sam = await takeChat()
  await widget.getByRole('heading', { name: 'Sam Sato' }).waitFor()
  expect(await widget.getByRole('alert').count()).toBe(0)
  expect(await vera.heard('onAssignAgent')).toEqual([{ name: 'Sam Sato', username: 'sam', status: 'online' }])
  await sam.call('stream-notify-room', `${sam.rid}/typing`, 'Sam Sato', true)
  await widget.locator('.typing-dots').waitFor()
  await sam.listen('notify-room', `${sam.rid}/typing`)
  await vera.composer.fill('And')
  // Only the name and the flag matter here, so whatever else the event carries is cut off.
  expect((await sam.event(`${sam.rid}/typing`)).slice(0, 2)).toEqual(['guest-1', true])
  // So Safari ends an input method's composition.
  await vera.composer.dispatchEvent('keydown', { key: 'Enter', keyCode: 229 })
  await sam.say('It is')
  // The asterisks are gone because they became markup, and the upload counts as a message with
  // empty text. Had the Enter with keyCode 229 sent the composer's text, "And" would stand before
  // the last entry.
  const talk = ['Is Sencha in stock?', '', 'It is']
  await expect.poll(vera.texts).toEqual(talk)

  await enter(vera.page)
  await expect.poll(vera.texts).toEqual(talk)
  // A page of the same browser context shares storage and cookies with the first, which makes it a
  // second tab of the same visitor.
  const otherTab = await enter(await vera.page.context().newPage())
  await otherTab.say('Thanks')
  for (const tab of [vera, otherTab]) await expect.poll(tab.texts).toEqual([...talk, 'Thanks'])
  await otherTab.press('Disable notifications')
  await widget.getByRole('button', { name: 'Enable notifications' }).waitFor()

  await sam.call('livechat:closeRoom', sam.rid, 'Done')
  await vera.press('No')
  for (const tab of [vera, otherTab]) await tab.sees('Thanks for talking with us')
  // The question about a transcript was answered in the first tab, so it has to vanish from this
  // one too.
  expect(await otherTab.widget.getByRole('alertdialog').count()).toBe(0)
})

test('a chat with https may show its files on an http page too', async () => {
  const { newBrowser, server, url } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  const [shop, chat] = ['http://shop.example', 'https://chat.example']
  // Both invented hosts are answered by the one local server. That gives an http page with an
  // https frame from another site, without any certificate.
  await page.route(new RegExp(`^(${shop}|${chat})/`), async (route) => {
    const { pathname, search } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: url + pathname + search }) })
  })
  // The socket is played as well: connect gets its greeting, and whatever else is asked gets an
  // empty result, which is enough for the widget to go on.
  await page.routeWebSocket(/chat\.example/, (socket) =>
    socket.onMessage((text) => {
      const { msg, id } = JSON.parse(String(text))
      socket.send(JSON.stringify(msg === 'connect' ? { msg: 'connected' } : { msg: 'result', id }))
    }),
  )
  server.url = chat
  await page.goto(`${shop}/stand-in/shop`)
  // The first frame is the page itself, the second the widget.
  const [, widget] = page.frames()
  await widget.locator('.screen__chat-button').click()
  await widget.locator('textarea').fill('Hello')
  await page.keyboard.press('Enter')
  // Under an http page even an https frame is no secure context, so setCookies has to go by the
  // frame's own protocol. With the plain attributes the browser would drop the cookie and the
  // room's files would stay out of reach.
  await expect.poll(() => widget.evaluate('document.cookie')).toContain('pn_rid')
  // Requests may still be on their way through the handlers when the test ends, and their failures
  // mean nothing.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
})

test('records that make no sense cost only themselves', async () => {
  const { newBrowser, enter, takeChat, server } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  await page.route('**/livechat/config*', async (route) => {
    const response = await route.fetch()
    const { config } = await response.json()
    // Whole parts of the configuration are null, and the list of departments holds a null and a
    // record with a number for its id. The widget must start regardless.
    const nothing = { theme: null, triggers: null, settings: null, messages: null, departments: [null, { _id: 1 }] }
    await route.fulfill({ response, json: { config: { ...config, ...nothing } } })
  })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await visitor.sees('Hello')
  const { rid, say } = await takeChat()
  const quote = { message_link: 'x', text: 'Quoted', attachments: [null, 7] }
  // The sender is null, and a usable quote stands between useless attachments, at two levels. The
  // quote and the text must still be drawn.
  const bad = { rid, msg: 'Bad', u: null, ts: new Date(), attachments: [null, quote] }
  server.data.messages.insert(bad as never)
  // An event without any message must be dropped without harm to the subscription, which "Good"
  // then proves by arriving.
  server.emit('room-messages', rid, null as never)
  await say('Good')
  await expect.poll(visitor.texts).toEqual(['Hello', expect.stringMatching(/^Quoted\s+Bad$/), 'Good'])
  // The same records now come from the history instead of the live stream, and must read the same.
  await enter(page)
  await expect.poll(visitor.texts).toEqual(['Hello', expect.stringMatching(/^Quoted\s+Bad$/), 'Good'])
  // Of quotes in quotes, what can be drawn at once.
  const quotes = Array.from({ length: 70 }, () => ({ message_link: 'x', text: '*a* '.repeat(100) }))
  // Each of the 70 quotes holds all 70 again, 70 + 70 * 70 = 4970 in total, of which the widget
  // may draw no more than 20.
  const attachments = quotes.map((outer) => ({ ...outer, attachments: quotes }))
  server.data.messages.insert({ rid, msg: 'Quotes', u: { _id: 'id-sam' }, ts: new Date(), attachments })
  await visitor.sees('Quotes')
  expect(await visitor.widget.locator('.message').last().locator('.message-quote').count()).toBe(20)
})

test('a visitor whose subscriptions are refused, as by a server that limits its clients, hears his agent after all', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  server.faults.set({ limit: 1 })
  // Breaking the line makes the widget subscribe anew, this time under the limit.
  server.faults.set({ disconnect: 1 })
  await visitor.sees('Livechat connected.')
  server.faults.set({})
  server.data.messages.insert({ rid: agent.rid, msg: 'Missed', u: { _id: 'id-sam' }, ts: new Date() })
  // After a refusal initRoom runs again following a pause, and loads the history again too, so
  // this may take a while.
  await expect.poll(visitor.texts, { timeout: 10_000 }).toEqual(['Hello', 'Missed'])
  // The history is already on the page, so this one shows that a live subscription stands at last.
  postMessage(server, { rid: agent.rid, msg: 'Heard', u: server.data.users.findOne({ username: 'sam' })! })
  await expect.poll(visitor.texts).toEqual(['Hello', 'Missed', 'Heard'])
})

test('when the connection dies and returns, both notices show, no message is missing and no text is lost', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  // The live connection stays away for a minute, longer than this part of the test needs. Texts
  // and uploads must get through without it.
  server.faults.set({ disconnect: 60_000 })
  await visitor.sees('Livechat is not connected.')
  await visitor.say('Anybody?')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Anybody?'])
  await visitor.widget.locator('input[type=file]').setInputFiles(picture)
  await visitor.widget.getByAltText(picture.name).waitFor()
  // Now requests fail as well, so the next text can't be sent and has to return to the composer.
  await visitor.page.context().setOffline(true)
  server.data.messages.insert({ rid: agent.rid, msg: 'Still there?', u: { _id: 'id-sam' }, ts: new Date() })
  await visitor.say('Where are you?')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Where are you?\n')

  await visitor.page.context().setOffline(false)
  server.faults.set({})
  await visitor.sees('Livechat connected.')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Anybody?', '', 'Still there?', 'Where are you?'])
  // Trying again must not leave a second connection open beside the one that works.
  expect(server.connections.size).toBe(1)
})

test('a failed first connection is tried again, and loses nothing that the page has told of its guest', async () => {
  const { visit, server, visitors } = await startShopJourney({ Livechat_email_field_registration_form: false })
  server.faults.set({ rest: 'livechat/config', error: 500 })
  const visitor = await visit()
  await visitor.sees('Livechat is not connected.')
  // The departments aren't known yet, so the widget has to keep the name and turn it into
  // id-returns once the configuration comes.
  await visitor.command('setDepartment', 'Returns')
  await visitor.command('setGuestEmail', 'vera@home.example')
  server.faults.set({})
  await visitor.press('I Agree')
  await visitor.widget.getByLabel('Name').fill('Vera')
  await visitor.press('Start chat')
  const vera = { name: 'Vera', visitorEmails: [{ address: 'vera@home.example' }], department: 'id-returns' }
  await expect.poll(() => visitors.find()).toMatchObject([vera])
})

/** Has the server refuse the subscriptions and calls with these names. */
const refuse = (page: Page, names: RegExp) =>
  page.routeWebSocket(/websocket/, (client) => {
    // With a handler for the page's messages, Playwright no longer forwards them, so those let
    // through are sent on by hand. The server's answers still pass by themselves.
    const server = client.connectToServer()
    client.onMessage((text) => {
      // A subscription has a name and a call has a method. A message with neither is tested as the
      // word "undefined", which none of the patterns used here match.
      const { id, msg, name, method } = JSON.parse(String(text))
      if (!names.test(name ?? method)) return server.send(text)
      client.send(JSON.stringify({ msg: msg === 'sub' ? 'nosub' : 'result', id, error: { error: 'not-allowed' } }))
    })
  })

test('a server that keeps typing and deletions from visitors still gives them their chat', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  // Must come before the widget opens its socket, since a route doesn't touch connections that
  // already stand.
  await refuse(page, /^stream-notify-room$/)
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await expect.poll(visitor.texts).toEqual(['Hello'])
})

test.each(['livechat:setUpConnection', 'stream-room-messages'])('a refused %s leaves the history', async (name) => {
  const { startChat, enter } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  await refuse(visitor.page, new RegExp(name))
  // Loading the page again opens a new socket, which the route now catches. "Hello" can then come
  // from the history alone.
  await enter(visitor.page)
  await expect.poll(visitor.texts).toEqual(['Hello'])
})

test('what an agent does before the widget listens to the chat is noticed', async () => {
  const { newBrowser, enter, takeChat, server } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  let listen = () => {}
  // Each call makes a new promise and puts its release into listen. The callback below reads held
  // anew each time, so the second hold works as well.
  const hold = () => new Promise<void>((resolve) => (listen = resolve))
  let held = hold()
  await delaySubscriptions(page, () => held)
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await takeChat()
  listen()
  await visitor.widget.getByRole('heading', { name: 'Sam Sato' }).waitFor()
  expect(await visitor.widget.getByRole('alert').count()).toBe(0)
  // The agent may be found both in the configuration and in an event, but the page must hear of
  // him once.
  expect(await visitor.heard('onAssignAgent')).toHaveLength(1)

  held = hold()
  // Waiting starts before the line breaks, or the answer could slip by unseen.
  const asked = page.waitForResponse(/livechat\/config/)
  server.faults.set({ disconnect: 0 })
  // This answer still has the old status. The change comes after it and before the subscriptions,
  // so the widget must ask once more to notice.
  await (await asked).finished()
  server.data.users.update('id-sam', { $set: { status: 'busy' } })
  listen()
  await expect
    .poll(async () => (await visitor.heard('onAgentStatusChange')).at(-1))
    .toMatchObject({ username: 'sam', status: 'busy' })
  expect(await visitor.heard('onAssignAgent')).toHaveLength(1)
})

test('whoever comes while a chat begins does not get its history, and may write at once', async () => {
  const { newBrowser, enter, server } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  let listen = () => {}
  const held = new Promise<void>((resolve) => (listen = resolve))
  await delaySubscriptions(page, () => held)
  const refused: string[] = []
  page.on('response', (response) => {
    if (!response.ok() && /history/.test(response.url())) refused.push(response.url())
  })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  // An upload begins a chat too, and leaves a message that the next customer must not see.
  await visitor.widget.locator('input[type=file]').setInputFiles(picture)
  await expect.poll(() => visitor.heard('onChatStarted')).toHaveLength(1)
  server.faults.set({ rest: 'livechat/config', delay: 500 })
  // Both start together, so that the request can't go out before anyone waits for it.
  const [request] = await Promise.all([
    visitor.page.waitForRequest(/livechat\/config/),
    visitor.command('setGuestToken', 'the-next-customer'),
  ])
  // The first visitor's subscriptions are answered while the next one's configuration is still on
  // its way. initRoom must then see that the room has changed and stop, or it would ask for a
  // history that isn't this visitor's.
  listen()
  await visitor.composer.fill('Good morning')
  await (await request.response())!.finished()
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Good morning'])
  // The page could look right even after a refused request, so those are counted separately.
  expect(refused).toEqual([])
})
