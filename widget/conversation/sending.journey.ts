/*
 * Checks that what a visitor writes arrives once and in order, or else comes back into the
 * composer. The tests hold, delay, drop or refuse requests at chosen moments, often so that a
 * message reaches the server while its answer is lost. They then compare three places: the rows of
 * the chat, the text in the composer and what the next page finds stored. Files, departments and
 * the offline form are followed in the same way, as each can take over or lose a text.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Locator, Route } from 'playwright'
import { expect, test, vi } from 'vitest'
import { button } from '../../testing/controls'
import { delayAnswer, delaySubscriptions, picture, startShopJourney, straightToChat } from '../../testing/shop'

test('a message waits only a moment for the answer to the one before, and not at all when the page changes', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  // An answer takes 30 seconds, so 'Two' can appear in time only if it doesn't wait for the answer
  // to 'One'.
  server.faults.set({ rest: 'livechat/message', delay: 30_000 })
  for (const text of ['One', 'Two']) await visitor.say(text)
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', 'Two'])
  // The page is left right after this, so whatever still waits has to go out with it.
  await visitor.say('Three')
  await enter(visitor.page)
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', 'Two', 'Three'])

  // Another tab has just left a text, of which this one has yet to hear.
  await visitor.page.frames()[1].evaluate(() => {
    // A storage event reaches other documents but not the one that writes, so this tab doesn't
    // learn of the text.
    localStorage['store unfinished'] = JSON.stringify([{ text: 'Four', status: 'draft' }])
  })
  // Changes the state of this tab, which must not overwrite the text that the other one has left.
  await visitor.press('Disable notifications')
  await enter(visitor.page)
  await expect.poll(() => visitor.composer.inputValue()).toBe('Four')
  // Otherwise 'Four' would still be there for the next case.
  await visitor.composer.clear()

  // As an earlier widget has left it, perhaps in a tab beside this one.
  await visitor.page.frames()[1].evaluate(() => {
    const unsent = { draft: 'Five', sent: [] }
    localStorage.store = JSON.stringify({ ...JSON.parse(localStorage.store), unsent })
  })
  await enter(visitor.page)
  await expect.poll(() => visitor.composer.inputValue()).toBe('Five')
})

test('what has arrived does not count as failed when its answer is lost, with or without the connection', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  // The request reaches the server and then fails for the page. The end of the pattern after
  // 'message' leaves the history alone, with which the widget can look up what has arrived.
  await visitor.page.route(/livechat\/(message$|upload)/, (route) => route.fetch().then(() => route.abort()))
  const choosing = vi.fn()
  visitor.page.on('filechooser', choosing)
  await visitor.composer.fill('One')
  // The second click would hit the button for files, which has taken the place of the first.
  await button(visitor.widget, 'Send').dblclick()
  await expect.poll(visitor.texts).toEqual(['Hello', 'One'])
  expect(choosing).not.toHaveBeenCalled()
  await expect.poll(() => visitor.composer.inputValue()).toBe('')

  server.faults.set({ disconnect: 60_000 })
  await visitor.sees('Livechat is not connected.')
  const chooser = visitor.widget.locator('input[type=file]')
  await chooser.setInputFiles(picture)
  await visitor.widget.getByAltText('cup.png').waitFor()
  // A few lines of SVG can freeze the page, so no drawing is shown unasked.
  await chooser.setInputFiles({ ...picture, name: 'cup.svg', mimeType: 'image/svg+xml' })
  await visitor.widget.getByRole('button', { name: 'cup.svg' }).waitFor()
  expect(await visitor.widget.getByText('FileUpload Error').count()).toBe(0)
  await visitor.say('Two')
  // What is given back ends in a line break, so that the visitor can write on below it.
  await expect.poll(() => visitor.composer.inputValue()).toBe('Two\n')
  // Sent a second time, 'Two' must still be in the chat only once, as the list below shows.
  await visitor.composer.press('Enter')
  await expect.poll(() => visitor.composer.inputValue()).toBe('')
  await visitor.say('Three')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Three\n')
  server.faults.set({})
  // The picture has no text of its own, hence the empty one. 'Three' is in the list although it
  // stood in the composer, which therefore has to be emptied.
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', '', 'cup.svg', 'Two', 'Three'])
  await expect.poll(() => visitor.composer.inputValue()).toBe('')
})

test('a message that has arrived is not given back for the next chat', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  // A promise runs its function at once, so lose is the real resolver before anything can call it.
  let lose = () => {}
  const lost = new Promise<void>((resolve) => (lose = resolve))
  // The message arrives at once, but its failure is held until the visitor has left for a new
  // chat.
  await visitor.page.route('**/livechat/message', async (route) => {
    await route.fetch()
    await lost
    await route.abort()
  })
  await visitor.say('Bye')
  await visitor.sees('Bye')
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  await visitor.press('New Chat')
  // The wait is set up before the request is let fail, as the array is evaluated in order.
  await Promise.all([visitor.page.waitForEvent('requestfailed'), lose()])
  expect(await visitor.composer.inputValue()).toBe('')
})

test('a lost message is given back even if an earlier one reads the same', async () => {
  const { startChat, enter } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  let load = () => {}
  const held = new Promise<void>((resolve) => (load = resolve))
  // The new page has no history yet when the visitor writes, so the old 'Hello' turns up only
  // after the new one was sent.
  await visitor.page.route('**/messages.history/**', (route) => held.then(() => route.continue()))
  await visitor.page.route('**/page.visited', (route) => route.abort())
  // The request never gets to the server. It fails once the old 'Hello' is on the screen, which
  // must not be taken for the new one.
  await visitor.page.route('**/livechat/message', async (route) => {
    load()
    await visitor.sees('Hello')
    await route.abort()
  })
  await enter(visitor.page)
  await visitor.say('Hello')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Hello\n')

  // He writes on, and sends that too. While it is looked up whether the first has arrived, he begins the next.
  await visitor.page.unroute('**/livechat/message')
  const history = await delayAnswer(visitor.page, '**/messages.history/**')
  // Typed below the returned line, so the composer holds 'Hello' and 'Anybody?', and Enter sends
  // them as two messages.
  await visitor.composer.pressSequentially('Anybody?')
  await visitor.composer.press('Enter')
  await history.given
  // Written while the answer is still held. What comes of the lookup must neither wipe nor send
  // it.
  await visitor.composer.pressSequentially('My num')
  history.arrive()
  await expect.poll(visitor.texts).toEqual(['Hello', 'Hello', 'Anybody?'])
  expect(await visitor.composer.inputValue()).toBe('My num')
})

test('messages that fail come back in the order of their writing, but none that has arrived', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const requests: Route[] = []
  // No request is answered here; each waits in the list until the test decides its fate.
  await visitor.page.route('**/livechat/message', (route) => void requests.push(route))
  for (const text of ['Hi', 'Hi', 'Bye']) await visitor.say(text)
  await expect.poll(() => requests).toHaveLength(3)
  await visitor.widget.locator('.spinner').waitFor()
  const [arrived, second, third] = requests
  // The first 'Hi' is stored, but the page gets no answer yet. From here on two messages with the
  // same text have different fates.
  await arrived.fetch()
  await expect.poll(visitor.texts).toEqual(['Hello', 'Hi'])
  // Without this header the browser would hide the status from the page, and it would look like a
  // broken line instead of a server's answer.
  await arrived.fulfill({ status: 504, json: {}, headers: { 'access-control-allow-origin': '*' } })
  // The last one fails first. When the second fails after it, 'Hi' has to be put before 'Bye', not
  // behind it.
  await third.abort()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Bye\n')
  await second.abort()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Hi\nBye\n')

  // He changes the first and adds one. When it fails again, none behind it overtakes it.
  await visitor.composer.fill('Hi you\nBye\nAnybody?')
  await visitor.composer.press('Enter')
  // Three lines were sent but only one request is added to the first three: the others wait for
  // the changed 'Hi you'.
  await expect.poll(() => requests).toHaveLength(4)
  await requests[3].abort()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Hi you\nBye\nAnybody?\n')
  // Several messages have failed, but the visitor is told once.
  expect(await visitor.widget.getByText('Livechat is not connected.').count()).toBe(1)
  await visitor.page.unroute('**/livechat/message')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Hi', 'Hi you', 'Bye', 'Anybody?'])
})

test('two quick first messages share one room and keep their order; refused ones come back', async () => {
  const { visit, server } = await startShopJourney(straightToChat)
  const visitor = await visit()
  let roomRequests = 0
  // The question mark keeps out longer paths that begin the same way. A match adds 1, any other
  // request 0.
  visitor.page.on('request', (request) => (roomRequests += Number(request.url().includes('livechat/room?'))))

  server.faults.set({ rest: 'livechat/room', error: 'no-agent-online' })
  await visitor.say('Anybody?')
  await visitor.sees('Error starting a new conversation: No available agents to transfer')
  await visitor.press('Cancel')
  expect(await visitor.composer.inputValue()).toBe('Anybody?\n')
  expect(await visitor.heard('onServiceOffline')).toHaveLength(1)

  // This answer was made before there was a room and arrives after the chat has begun. It must not
  // take the new room away again.
  const withoutRoom = await delayAnswer(visitor.page, '**/livechat/config*')
  await visitor.command('setGuestName', 'Vera')
  await withoutRoom.given
  // Long enough for 'Second' to be sent while the room for 'First' is still being asked for.
  server.faults.set({ rest: 'livechat/room', delay: 1000 })
  await visitor.say('First')
  await visitor.say('Second')
  await expect.poll(visitor.texts).toEqual(['First', 'Second'])
  withoutRoom.arrive()

  let answer = () => {}
  const held = new Promise<void>((resolve) => (answer = resolve))
  // Holds the requests until 'Fourth' is sent and 'Fifth' is written, so that the refusal meets
  // all three.
  await visitor.page.route('**/livechat/message', (route) => held.then(() => route.continue()))
  server.faults.set({ rest: 'livechat/message', error: 'room-closed' })
  await visitor.say('Third')
  await visitor.say('Fourth')
  await visitor.composer.fill('Fifth')
  answer()
  await visitor.sees('room-closed')
  // The refused ones go before what was written meanwhile, in their own order.
  await expect.poll(() => visitor.composer.inputValue()).toBe('Third\nFourth\nFifth')
  // Had 'First' and 'Second' each asked for a room, there would be one more.
  expect(roomRequests).toBe(3)
  expect(await visitor.heard('onChatStarted')).toHaveLength(1)
})

/**
 * Runs inside the page, where the files have to be made. The events bubble, so that a handler
 * further up gets them, and can be cancelled, so that it can keep the browser from opening the
 * files.
 */
const dropPictures = (target: Locator) =>
  target.evaluate((element) => {
    const dataTransfer = new DataTransfer()
    for (const name of ['a.png', 'b.png']) dataTransfer.items.add(new File(['x'], name, { type: 'image/png' }))
    for (const type of ['dragenter', 'drop'])
      element.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }))
  })

test('dropped pictures are uploaded once, and refusals say why', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  let uploads = 0
  visitor.page.on('request', (request) => (uploads += Number(request.url().includes('livechat/upload/'))))
  const pictures = visitor.widget.locator('.message__content > img')
  await dropPictures(visitor.composer)
  await expect.poll(() => pictures.count()).toBe(2)
  // Two files are dropped here too, but the list takes one of them: 2 + 1 = 3.
  await dropPictures(visitor.widget.getByRole('log'))
  await expect.poll(() => pictures.count()).toBe(3)
  expect(uploads).toBe(3)
  expect(await visitor.widget.locator('.drop--dragover').count()).toBe(0)
  // A picture of the chat itself is no new file. The count of uploads is still 3 when it is read
  // again below.
  await pictures.last().dragTo(visitor.composer)
  const isLeftToBrowser = (text: string) =>
    visitor.composer.evaluate((field, text) => {
      const clipboardData = new DataTransfer()
      clipboardData.items.add(new File(['x'], 'cells.png', { type: 'image/png' }))
      clipboardData.setData('text/plain', text)
      // Returns false if a handler has called preventDefault, which means that the widget has
      // taken the paste for itself.
      return field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    }, text)
  // Copied cells bring their text along with a picture of them, and then the text is what the
  // visitor wants. The count is read after the paste.
  expect([await isLeftToBrowser('12'), uploads]).toEqual([true, 3])
  // Here the text is merely the name of the file, so the file is meant.
  expect(await isLeftToBrowser('cells.png')).toBe(false)
  await expect.poll(() => uploads).toBe(4)

  const chooser = visitor.widget.locator('input[type=file]')
  server.data.setSetting('FileUpload_MaxFileSize', 1024)
  // 2000 bytes are more than the 1024 just set, which the message gives as 1 KB.
  await chooser.setInputFiles({ ...picture, buffer: Buffer.alloc(2000) })
  await visitor.sees('File exceeds allowed size of 1 KB.')
  server.data.setSetting('FileUpload_MediaTypeWhiteList', 'audio/*')
  await chooser.setInputFiles(picture)
  await visitor.sees('Media Types Not Accepted.')
})

test('a visitor whose department was deleted gets another agent, and one of an empty department may leave a message', async () => {
  const { visit, takeChat, server, departments } = await startShopJourney(straightToChat)
  const visitor = await visit()
  await visitor.command('registerGuest', { name: 'Vera', department: 'Returns' })
  const offered = () => visitor.widget.locator('option:not([disabled])').allInnerTexts()
  // The visitor's present department is not offered. From Returns there is only Orders, and from
  // there only Returns, where the loop ends.
  for (const other of ['Orders', 'Returns']) {
    await visitor.choose('Change department')
    await expect.poll(offered).toEqual([other])
    await visitor.widget.getByLabel('Departments').selectOption(other)
    await visitor.press('Start chat')
    await visitor.press('Yes')
    await visitor.composer.waitFor()
  }

  server.data.users.update('id-uma', { $set: { status: 'offline' } })
  server.faults.set({ rest: 'livechat/room', delay: 500 })
  await visitor.say('Hello')
  // 19 characters at 60 ms take over a second and the refusal comes after half of one, so it falls
  // into the middle of the typing. No letter may be lost.
  await visitor.composer.pressSequentially('Where is my parcel?', { delay: 60 })
  await visitor.sees('Error starting a new conversation: No available agents to transfer (Returns)')
  server.faults.set({})
  // The widget asks for its settings again here. The form is read only after the answer is
  // complete, as that could still change it.
  const asked = visitor.page.waitForResponse(/livechat\/config/)
  await visitor.press('Leave a message')
  await (await asked).finished()
  const field = (name: string) => visitor.widget.locator(`[name=${name}]`)
  expect(await field('message').inputValue()).toBe('Hello\nWhere is my parcel?')
  // An emptied form must leave nothing behind, so that 'Call me' starts in an empty composer.
  await field('message').clear()
  await visitor.press('Cancel')
  await visitor.say('Call me')
  await visitor.press('Leave a message')
  await field('name').fill('Vera')
  await field('email').fill('vera@home.example')
  await visitor.press('Send')
  await visitor.sees('Your message has been sent')

  await visitor.say('Hello')
  await visitor.press('Cancel')
  expect(await visitor.composer.inputValue()).toBe('Hello\n')
  // The visitor still has the department that the server no longer knows. The same text now has to
  // start a chat with somebody else.
  departments.remove('id-returns')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  await takeChat()
})

test('a visitor who has chosen no department reaches whoever is there', async () => {
  // Without straightToChat the visitor meets the form first, which is filled in here with no
  // department chosen.
  const { visit, takeChat, server } = await startShopJourney({ Livechat_force_accept_data_processing_consent: false })
  // Leaves one agent, so the chat must find its way to her.
  server.data.users.update('id-sam', { $set: { statusLivechat: 'not-available' } })
  const visitor = await visit()
  await visitor.widget.getByLabel('Name').fill('Vera')
  await visitor.widget.getByLabel('Email').fill('vera@home.example')
  await visitor.press('Start chat')
  await visitor.say('Hello')
  await takeChat('uma')
  await visitor.widget.getByRole('heading', { name: 'Uma Voss' }).waitFor()
})

test('when the last agent leaves, the text goes to the offline form and its next page, and back to the chat', async () => {
  const { visit, enter, server } = await startShopJourney(straightToChat)
  const visitor = await visit()
  const setAgents = (statusLivechat: string) => {
    for (const id of ['id-sam', 'id-uma']) server.data.users.update(id, { $set: { statusLivechat } })
  }
  setAgents('not-available')
  await visitor.say('Is Sencha in stock?')
  const message = visitor.widget.locator('[name=message]')
  await expect.poll(() => message.inputValue()).toBe('Is Sencha in stock?\n')
  // The changed text has to outlast the page, not the one that came from the composer.
  await message.fill('Is Assam in stock?')
  await enter(visitor.page)
  await expect.poll(() => message.inputValue()).toBe('Is Assam in stock?')

  // Who is filling in the form is not led away from it.
  const name = visitor.widget.locator('[name=name]')
  // A single letter is enough for the form to count as being filled in.
  await name.pressSequentially('V')
  setAgents('available')
  // The widget looks for agents when it opens.
  const reopen = async () => {
    await visitor.press('Minimize chat')
    const asked = visitor.page.waitForResponse(/livechat\/config/)
    await visitor.chatButton.click()
    await (await asked).finished()
  }
  await reopen()
  // Nothing is expected to happen, so there is nothing to poll for; a wrong change of screen gets
  // time to show.
  await visitor.page.waitForTimeout(300)
  expect(await name.inputValue()).toBe('V')
  setAgents('not-available')
  // The new page has the text but nothing typed into the form, so this time the visitor may be led
  // back to the chat.
  await enter(visitor.page)
  await message.waitFor()
  setAgents('available')
  await reopen()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Is Assam in stock?')
})

test('first messages keep their order on a slow, uneven line, and all go out with the page', async () => {
  const { newBrowser, enter, server } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  // The promise never settles, so no subscription gets through and the order can't depend on live
  // messages.
  await delaySubscriptions(page, () => new Promise(() => {}))
  const [texts, more] = [
    ['Hello', 'number 1234', 'please', 'I have a question'],
    ['Bye', 'thanks', 'for', 'all'],
  ]
  await page.route('**/livechat/message', async (route) => {
    // Sent side by side, the later ones would overtake: 'please' needs 600 ms, 'Hello' 2500. Texts
    // without an entry go at once.
    await sleep([2500, 1200, 600][texts.indexOf(route.request().postDataJSON().msg)] ?? 0)
    await route.continue()
  })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  for (const text of texts) await visitor.say(text)
  const sent = () => server.data.messages.find({ 'u.username': 'guest-1', t: undefined }).map(({ msg }) => msg)
  // One after the other, the delays add up to 2500 + 1200 + 600 = 4300 ms, hence the longer
  // timeout.
  await expect.poll(sent, { timeout: 8000 }).toHaveLength(4)
  expect(sent()).toEqual(texts)

  await page.unroute('**/livechat/message')
  server.faults.set({ rest: 'livechat/message', delay: 30_000 })
  for (const text of more) await visitor.say(text)
  await page.goto('about:blank')
  // Both sides are sorted, since what goes out with a closing page has to be complete but may
  // arrive in any order.
  await expect.poll(() => sent().sort()).toEqual([...texts, ...more].sort())
})

test('a first message is sent also if the page names its visitor meanwhile', async () => {
  const { visit, server, visitors } = await startShopJourney(straightToChat)
  const visitor = await visit()
  server.faults.set({ rest: 'livechat/visitor', delay: 500 })
  const registering = visitor.page.waitForRequest(/livechat\/visitor$/)
  await visitor.say('Hello')
  // The token changes while the registration under the old one is still unanswered. The message
  // must then go out for the new visitor.
  await registering
  await visitor.command('setGuestToken', 'vera')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  expect(visitors.findOne({ token: 'vera' })).toBeDefined()
})

// Runs once with the room still unknown when the page goes, and once with it known from elsewhere.
// In neither case has the text been sent.
test.each([false, true])('a first message is given back if its page goes first (room known: %s)', async (isKnown) => {
  const { visit, enter, server } = await startShopJourney(straightToChat)
  const visitor = await visit()
  server.faults.set({ rest: 'livechat/room', delay: 5000 })
  const asked = visitor.page.waitForRequest(/livechat\/room\?/)
  await visitor.say('Hello')
  await asked
  if (isKnown) {
    // The visitor's reloaded record brings the room before the delayed answer does.
    await visitor.command('setGuestEmail', 'vera@home.example')
    await visitor.choose('Finish this chat')
  }
  await enter(visitor.page)
  // The new page knows nothing of the old one's pending request, so the text can only come from
  // what was stored.
  await expect.poll(() => visitor.composer.inputValue()).toBe('Hello\n')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Hello'])
})

test('the next page has what was half written in any tab, gives back what did not arrive, and names the file', async () => {
  const { startChat, enter } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const held: Route[] = []
  await visitor.page.route(/livechat\/(message$|upload)/, (route) => void held.push(route))
  await visitor.widget.locator('input[type=file]').setInputFiles(picture)
  for (const text of ['Arrived', 'Lost']) await visitor.say(text)
  await visitor.composer.fill('Half')
  // The upload and the two messages.
  await expect.poll(() => held).toHaveLength(3)
  // Stored by the server but never answered, so for the page it looks the same as 'Lost' until it
  // is looked up. The body may be null, hence the optional call.
  await held.find((route) => route.request().postData()?.includes('Arrived'))!.fetch()
  // Only the tab that the visitor uses has the focus.
  await visitor.page.locator('h1').click()
  const otherTab = await enter(await visitor.page.context().newPage())
  await otherTab.composer.fill('Elsewhere')
  await Promise.all([otherTab.page.waitForEvent('framenavigated'), otherTab.comeBack()])
  await expect.poll(() => otherTab.composer.inputValue()).toBe('Elsewhere')
  await otherTab.page.close()
  const stored = () => visitor.page.frames()[1].evaluate(() => localStorage['store unfinished'])
  // This tab has to keep the other's text after that one is closed, or the next page could not
  // find it.
  await expect.poll(stored).toContain('Elsewhere')
  await enter(visitor.page)
  await visitor.sees('cup.png: FileUpload Error')
  // What was not delivered comes first, then this tab's draft, then the other tab's. 'Arrived' is
  // missing because it was found in the chat.
  await expect.poll(() => visitor.composer.inputValue()).toBe('Lost\nHalf\nElsewhere')
  expect(await visitor.texts()).toEqual(['Hello', 'Arrived'])
})
