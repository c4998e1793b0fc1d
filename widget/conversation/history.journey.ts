/*
 * Checks the message list in a real browser while a scripted agent and a test server change what
 * lies behind it: deletions, failed loads, a cut line, a silent socket. Each test starts a shop of
 * its own and opens the chat through the widget. The screen follows the server with a delay, so
 * checks poll until the expected state is there, and a plain expect follows once something visible
 * has shown that the moment has come.
 */
import { expect, test } from 'vitest'
import { startShopJourney, straightToChat } from '../../testing/shop'

test('deleted messages go, also during a cut, and a transfer shows and counts as no message', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const badge = () => visitor.widget.locator('.screen__badge').innerText()
  const remove = (msg: string) => agent.call('deleteMessage', server.data.messages.findOne({ rid: agent.rid, msg }))
  await agent.say('Read')
  await visitor.sees('Read')
  await visitor.press('Minimize chat')
  for (const text of ['One', 'Two', 'Three']) await agent.say(text)
  await expect.poll(badge).toBe('3')
  // 'Read' is the last message that the visitor has read, so removeMessage moves the mark back to
  // 'Hello'. 'Two' was unread, so the count falls from 3 to 2, not to 1.
  for (const text of ['Read', 'Two']) await remove(text)
  await expect.poll(badge).toBe('2')

  await agent.call('livechat:transfer', { roomId: agent.rid, departmentId: 'id-orders' })
  await visitor.chatButton.click()
  await visitor.say('Well?')
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', 'Three', 'Well?'])

  server.faults.set({ disconnect: 60_000 })
  await visitor.sees('Livechat is not connected.')
  // No deletion can be announced while the line is down. After the reconnection the loaded page
  // lacks 'Three', though it is newer than the oldest message of that page, and so load drops it.
  server.data.messages.remove({ rid: agent.rid, msg: 'Three' })
  server.faults.set({})
  await expect.poll(visitor.texts, { timeout: 15_000 }).toEqual(['Hello', 'One', 'Well?'])
})

test('a history that fails to load blocks nothing and is asked for again', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  server.faults.set({ rest: 'livechat/messages.history/:rid', error: 500 })
  await enter(visitor.page)
  await visitor.sees('Livechat is not connected.')
  await visitor.choose('Change department')
  // The failed load must not leave the form locked.
  await expect.poll(() => visitor.widget.getByLabel('Departments').isEnabled()).toBe(true)
  server.faults.set({})
  await visitor.press('Cancel')
  await expect.poll(visitor.texts).toEqual(['Hello'])
})

test('on a zoomed page the list follows new messages, and keeps its place when older ones come in', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  // An uneven scale gives fractions of pixels, so the distance to the end may never be exactly 0.
  // Hence the checks for less than 2.
  const { visitor, agent } = await startChat({ deviceScaleFactor: 1.1 })
  for (let number = 1; number <= 40; number++) await agent.say(`Answer ${number}`)
  // These fill the first page of the history, and none of them is shown.
  for (let count = 0; count < 20; count++) {
    server.data.messages.insert({
      rid: agent.rid,
      t: 'livechat_navigation_history',
      msg: '',
      u: { _id: 'x' },
      ts: new Date(),
    })
  }
  await enter(visitor.page)
  const list = visitor.widget.getByRole('log')
  const toEnd = () => list.evaluate((element) => element.scrollHeight - element.scrollTop - element.clientHeight)
  // A page with nothing to show must not end the loading: loadUntil raises its limit by ten beyond
  // what is held until ten messages can be shown.
  await visitor.sees('Answer 31')
  await expect.poll(toEnd).toBeLessThan(2)
  // A single pixel must not count as having left the end, or the list would stop following.
  await list.evaluate((element) => element.scrollBy(0, -1))
  // Whoever writes several lines goes on seeing what is new.
  await visitor.composer.fill('One\nTwo\nThree')
  await visitor.composer.pressSequentially(' and four', { delay: 20 })
  await agent.say('Answer 41')
  await visitor.sees('Answer 41')
  await expect.poll(toEnd).toBeLessThan(2)

  // Which one it is depends on how many page visits have been noted by now.
  const [oldFirst] = await visitor.texts()
  await list.evaluate((element) => element.scrollTo(0, 0))
  await expect.poll(async () => (await visitor.texts())[0]).not.toBe(oldFirst)
  // Measured from the top of the list. Had the older messages pushed it down, it would be far
  // below the 70 pixels allowed.
  const offsetOfOldFirst = async () =>
    (await visitor.widget.getByText(oldFirst).boundingBox())!.y - (await list.boundingBox())!.y
  await expect.poll(offsetOfOldFirst).toBeLessThan(70)
  expect(await offsetOfOldFirst()).toBeGreaterThan(0)
})

test('whoever writes while reading older messages sees it, also on a line that is silent without closing', async () => {
  const { newBrowser, enter, takeChat } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  let isSilent = false
  // Has to be in place before the page opens its socket. Only what the server says is held back;
  // what the widget says still passes, and the socket stays open, so no close event gives the
  // silence away.
  await page.routeWebSocket(/websocket/, (client) => {
    const server = client.connectToServer()
    server.onMessage((text) => isSilent || client.send(text))
  })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  const agent = await takeChat()
  for (let number = 1; number <= 15; number++) await agent.say(`Answer ${number}`)
  await visitor.sees('Answer 15')
  const list = visitor.widget.getByRole('log')
  const toEnd = () => list.evaluate((element) => element.scrollHeight - element.scrollTop - element.clientHeight)
  await expect.poll(toEnd).toBeLessThan(2)
  // The wheel turns whatever is under the mouse.
  await list.hover()
  await page.mouse.wheel(0, -150)
  await expect.poll(toEnd).toBeGreaterThan(100)
  await agent.say('Answer 16')
  await visitor.sees('Answer 16')
  // 'Answer 16' is on the screen by now, so this shows that another's message leaves the reader's
  // place alone. The visitor's own one below does move the list.
  expect(await toEnd()).toBeGreaterThan(100)
  isSilent = true
  await visitor.say('Thanks')
  await visitor.widget.getByText('Thanks').waitFor({ timeout: 10_000 })
  await expect.poll(toEnd).toBeLessThan(2)
  // The route is still silent, so the new page too must show 'Thanks' without hearing it from the
  // socket.
  await enter(page)
  await visitor.widget.getByText('Thanks').waitFor({ timeout: 10_000 })
})
