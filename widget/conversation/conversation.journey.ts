import { readFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Locator, Page, Route } from 'playwright'
import { expect, test } from 'vitest'
import { startShopJourney, straightToChat } from '../../testing/shop'

const picture = {
  name: 'cup.svg',
  mimeType: 'image/svg+xml',
  buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"/>'),
}

/** `given` resolves when the server has given its next such answer, which reaches the page only after `arrive`. */
const delayAnswer = async (page: Page, url: string) => {
  let answered = () => {}
  let arrive = () => {}
  const given = new Promise<void>((resolve) => (answered = resolve))
  const late = new Promise<void>((resolve) => (arrive = resolve))
  const answer = async (route: Route) => {
    const response = await route.fetch()
    answered()
    await late
    await route.fulfill({ response })
  }
  await page.route(url, answer, { times: 1 })
  return { given, arrive }
}

test('a new visitor consents, registers, writes, uploads, gets an answer and finds it all again; two tabs agree', async () => {
  const { visit, enter, takeChat, visitors } = await startShopJourney()
  const vera = await visit()
  const { widget } = vera
  await vera.press('I Agree')
  await widget.getByLabel('Name').fill('Vera')
  await widget.getByLabel('Email').fill('vera@nowhere')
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
  await expect
    .poll(() => widget.getByAltText('cup.svg').evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBe(40)

  const sam = await takeChat()
  await widget.getByRole('heading', { name: 'Sam Sato' }).waitFor()
  expect(await widget.getByRole('alert').count()).toBe(0)
  expect(await vera.heard('onAssignAgent')).toEqual([{ name: 'Sam Sato', username: 'sam', status: 'online' }])
  await sam.call('stream-notify-room', `${sam.rid}/typing`, 'Sam Sato', true)
  await widget.locator('.typing-dots').waitFor()
  await sam.listen('notify-room', `${sam.rid}/typing`)
  await vera.composer.fill('And')
  expect((await sam.event(`${sam.rid}/typing`)).slice(0, 2)).toEqual(['guest-1', true])
  // So Safari ends an input method's composition.
  await vera.composer.dispatchEvent('keydown', { key: 'Enter', keyCode: 229 })
  await sam.say('It is')
  const talk = ['Is Sencha in stock?', '', 'It is']
  await expect.poll(vera.texts).toEqual(talk)

  await enter(vera.page)
  await expect.poll(vera.texts).toEqual(talk)
  const otherTab = await enter(await vera.page.context().newPage())
  await otherTab.say('Thanks')
  for (const tab of [vera, otherTab]) await expect.poll(tab.texts).toEqual([...talk, 'Thanks'])
  await otherTab.press('Disable notifications')
  await widget.getByRole('button', { name: 'Enable notifications' }).waitFor()

  await sam.call('livechat:closeRoom', sam.rid, 'Done')
  await vera.press('No')
  for (const tab of [vera, otherTab]) await tab.sees('Thanks for talking with us')
  expect(await otherTab.widget.getByRole('alertdialog').count()).toBe(0)
})

test('answers to a minimised widget are counted until the next message after opening, and outlive the chat', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const badge = visitor.widget.locator('.screen__badge')
  await visitor.press('Minimize chat')
  const sound = visitor.page.waitForRequest(/chime/)
  for (const text of ['One', 'Two', 'Three']) await agent.say(text)
  await expect.poll(() => badge.innerText()).toBe('3')
  await sound

  await visitor.chatButton.click()
  await visitor.sees(/^3 new messages since \d\d:\d\d [A-Z][a-z]{2} \d\d$/)
  expect(await visitor.widget.locator('.separator--unread + .message').innerText()).toBe('One')
  await agent.say('Four')
  await badge.waitFor({ state: 'detached' })
  expect(await visitor.widget.getByRole('alert').count()).toBe(0)

  const reloaded = visitor.page.waitForResponse(/livechat\/config/)
  await visitor.command('setGuestEmail', 'vera@home.example')
  await (await reloaded).finished()
  await visitor.press('Minimize chat')
  await agent.say('Bye')
  await badge.waitFor()
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  // The question about the transcript covers the answer.
  await visitor.widget.locator('.screen__body[inert]').waitFor({ state: 'attached' })
  await visitor.chatButton.click()
  await visitor.press('No')
  await expect.poll(() => visitor.heard('onChatEnded')).toHaveLength(1)
  await visitor.sees('Bye')
  await visitor.command('setGuestToken', 'the-next-customer')
  await expect.poll(visitor.texts).toEqual([])
})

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
  for (const text of ['Read', 'Two']) await remove(text)
  await expect.poll(badge).toBe('2')

  await agent.call('livechat:transfer', { roomId: agent.rid, departmentId: 'id-orders' })
  await visitor.chatButton.click()
  await visitor.say('Well?')
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', 'Three', 'Well?'])

  server.faults.set({ disconnect: 60_000 })
  await visitor.sees('Livechat is not connected.')
  server.data.messages.remove({ rid: agent.rid, msg: 'Three' })
  server.faults.set({})
  await expect.poll(visitor.texts, { timeout: 15_000 }).toEqual(['Hello', 'One', 'Well?'])
})

test('a waiting visitor is greeted once, and moves up in the queue', async () => {
  const { visit, takeChat } = await startShopJourney({ ...straightToChat, Livechat_waiting_queue_message: 'Soon' })
  const [first, second] = [await visit(), await visit()]
  await first.say('Hello')
  await first.sees('Your spot is #1')
  await second.say('Me too')
  await second.sees('Your spot is #2')
  await takeChat()
  await second.sees('Your spot is #1')
  expect((await second.texts()).sort()).toEqual(['Me too', 'Soon'])
  expect(await second.widget.locator('.separator--unread').count()).toBe(0)
  await expect.poll(async () => (await second.heard('onQueuePositionChange')).at(-1)).toMatchObject({ spot: 1 })
})

test('a chat that its agent returns to the queue has no agent, but a place', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const name = visitor.widget.getByRole('heading', { name: 'Sam Sato' })
  await name.waitFor()
  await agent.call('livechat:returnAsInquiry', agent.rid)
  await visitor.sees('Your spot is #1')
  expect(await name.count()).toBe(0)
})

test('what is unread stays unread on the next page, where an open chat wins over the offline form', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  await visitor.press('Minimize chat')
  const badge = visitor.widget.locator('.screen__badge')
  await agent.say('One')
  await badge.waitFor()
  for (const id of ['id-sam', 'id-uma']) server.data.users.update(id, { $set: { statusLivechat: 'not-available' } })
  await enter(visitor.page)
  await expect.poll(() => badge.innerText()).toBe('1')
  await visitor.chatButton.click()
  await visitor.sees(/^One new message since/)
  expect(await visitor.texts()).toEqual(['Hello', 'One'])
})

test('a chat stays if it can’t be closed; a question goes with it, and a late answer brings neither back', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  server.faults.set({ rest: 'livechat/room.close', error: 500 })
  await visitor.choose('Finish this chat')
  await visitor.press('Yes')
  await visitor.sees('Error closing chat.')
  await visitor.press('Dismiss this alert')
  server.faults.set({})
  // Without a line nobody knows whether the room is gone.
  await visitor.page.context().setOffline(true)
  await visitor.choose('Finish this chat')
  await visitor.press('Yes')
  await visitor.sees('Error closing chat.')
  await visitor.page.context().setOffline(false)
  await visitor.say('Still here')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Still here'])
  expect(await visitor.heard('onChatEnded')).toEqual([])
  await visitor.choose('Finish this chat')
  await visitor.sees('Are you sure you want to finish this chat?')
  const withRoom = await delayAnswer(visitor.page, '**/livechat/config*')
  await visitor.command('setGuestName', 'Vera')
  await withRoom.given
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  await visitor.sees('Thanks for talking with us')
  expect(await visitor.widget.getByRole('alertdialog').count()).toBe(0)
  expect(await visitor.widget.getByText('Error closing chat.').count()).toBe(0)
  await Promise.all([visitor.page.waitForResponse(/livechat\/config/), withRoom.arrive()])
  await visitor.press('New Chat')
  await visitor.say('Again')
  await expect.poll(visitor.texts).toEqual(['Again'])
})

test('records that make no sense cost only themselves', async () => {
  const { newBrowser, enter, takeChat, server } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  await page.route('**/livechat/config*', async (route) => {
    const response = await route.fetch()
    const { config } = await response.json()
    const nothing = { theme: null, triggers: null, settings: null, messages: null, departments: [null, { _id: 1 }] }
    await route.fulfill({ response, json: { config: { ...config, ...nothing } } })
  })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await visitor.sees('Hello')
  const { rid, say } = await takeChat()
  const quote = { message_link: 'x', text: 'Quoted', attachments: [null, 7] }
  const bad = { rid, msg: 'Bad', u: null, ts: new Date(), attachments: [null, quote] }
  server.data.messages.insert(bad as never)
  server.emit('room-messages', rid, null as never)
  await say('Good')
  await expect.poll(visitor.texts).toEqual(['Hello', expect.stringMatching(/^Quoted\s+Bad$/), 'Good'])
  await enter(page)
  await expect.poll(visitor.texts).toEqual(['Hello', expect.stringMatching(/^Quoted\s+Bad$/), 'Good'])
})

test('when the connection dies and returns, both notices show, no message is missing and no text is lost', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  server.faults.set({ disconnect: 60_000 })
  await visitor.sees('Livechat is not connected.')
  await visitor.say('Anybody?')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Anybody?'])
  await visitor.widget.locator('input[type=file]').setInputFiles(picture)
  await visitor.widget.getByAltText(picture.name).waitFor()
  await visitor.page.context().setOffline(true)
  server.data.messages.insert({ rid: agent.rid, msg: 'Still there?', u: { _id: 'id-sam' }, ts: new Date() })
  await visitor.say('Where are you?')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Where are you?')

  await visitor.page.context().setOffline(false)
  server.faults.set({})
  await visitor.sees('Livechat connected.')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Hello', 'Anybody?', '', 'Still there?', 'Where are you?'])
  expect(server.connections.size).toBe(1)
})

test('a chat that was closed while the connection was down ends when it is back', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  server.faults.set({ disconnect: 0 })
  await visitor.sees('Livechat is not connected.')
  server.data.rooms.update(agent.rid, { $set: { open: false } })
  await visitor.sees('Thanks for talking with us')
  expect(await visitor.heard('onChatEnded')).toHaveLength(1)
})

test('a failed first connection is tried again, and loses nothing that the page has told of its guest', async () => {
  const { visit, server, visitors } = await startShopJourney({ Livechat_email_field_registration_form: false })
  server.faults.set({ rest: 'livechat/config', error: 500 })
  const visitor = await visit()
  await visitor.sees('Livechat is not connected.')
  await visitor.command('setDepartment', 'Returns')
  await visitor.command('setGuestEmail', 'vera@home.example')
  server.faults.set({})
  await visitor.press('I Agree')
  await visitor.widget.getByLabel('Name').fill('Vera')
  await visitor.press('Start chat')
  const vera = { name: 'Vera', visitorEmails: [{ address: 'vera@home.example' }], department: 'id-returns' }
  await expect.poll(() => visitors.find()).toMatchObject([vera])
})

test('a message waits only a moment for the answer to the one before, and not at all when the page changes', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  server.faults.set({ rest: 'livechat/message', delay: 30_000 })
  for (const text of ['One', 'Two']) await visitor.say(text)
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', 'Two'])
  await visitor.say('Three')
  await enter(visitor.page)
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', 'Two', 'Three'])
})

test('what has arrived does not count as failed when its answer is lost, with or without the connection', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  await visitor.page.route(/livechat\/(message$|upload)/, (route) => route.fetch().then(() => route.abort()))
  await visitor.say('One')
  await expect.poll(visitor.texts).toEqual(['Hello', 'One'])
  await expect.poll(() => visitor.composer.inputValue()).toBe('')

  server.faults.set({ disconnect: 60_000 })
  await visitor.sees('Livechat is not connected.')
  await visitor.widget.locator('input[type=file]').setInputFiles(picture)
  await visitor.widget.getByAltText('cup.svg').waitFor()
  expect(await visitor.widget.getByText('FileUpload Error').count()).toBe(0)
  await visitor.say('Two')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Two')
  await visitor.composer.press('Enter')
  await expect.poll(() => visitor.composer.inputValue()).toBe('')
  await visitor.say('Three')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Three')
  server.faults.set({})
  await expect.poll(visitor.texts).toEqual(['Hello', 'One', '', 'Two', 'Three'])
  await expect.poll(() => visitor.composer.inputValue()).toBe('')
})

test('a message that has arrived is not given back for the next chat', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  let lose = () => {}
  const lost = new Promise<void>((resolve) => (lose = resolve))
  await visitor.page.route('**/livechat/message', async (route) => {
    await route.fetch()
    await lost
    await route.abort()
  })
  await visitor.say('Bye')
  await visitor.sees('Bye')
  await agent.call('livechat:closeRoom', agent.rid, 'Done')
  await visitor.press('New Chat')
  await Promise.all([visitor.page.waitForEvent('requestfailed'), lose()])
  expect(await visitor.composer.inputValue()).toBe('')
})

test('a lost message is given back even if an earlier one reads the same', async () => {
  const { startChat, enter } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  let load = () => {}
  const held = new Promise<void>((resolve) => (load = resolve))
  await visitor.page.route('**/messages.history/**', (route) => held.then(() => route.continue()))
  await visitor.page.route('**/page.visited', (route) => route.abort())
  await visitor.page.route('**/livechat/message', async (route) => {
    load()
    await visitor.sees('Hello')
    await route.abort()
  })
  await enter(visitor.page)
  await visitor.say('Hello')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Hello')
})

test('messages that fail come back in the order of their writing, but none that has arrived', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const requests: Route[] = []
  await visitor.page.route('**/livechat/message', (route) => void requests.push(route))
  for (const text of ['Hi', 'Hi', 'Bye']) await visitor.say(text)
  await expect.poll(() => requests).toHaveLength(3)
  const [arrived, second, third] = requests
  await arrived.fetch()
  await expect.poll(visitor.texts).toEqual(['Hello', 'Hi'])
  await arrived.fulfill({ status: 504, json: {}, headers: { 'access-control-allow-origin': '*' } })
  await third.abort()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Bye')
  await second.abort()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Hi\nBye')
})

test('a history that fails to load blocks nothing and is asked for again', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  server.faults.set({ rest: 'livechat/messages.history/:rid', error: 500 })
  await enter(visitor.page)
  await visitor.sees('Livechat is not connected.')
  await visitor.choose('Change department')
  await expect.poll(() => visitor.widget.getByLabel('Departments').isEnabled()).toBe(true)
  server.faults.set({})
  await visitor.press('Cancel')
  await expect.poll(visitor.texts).toEqual(['Hello'])
})

test('two quick first messages share one room and keep their order; refused ones come back', async () => {
  const { visit, server } = await startShopJourney(straightToChat)
  const visitor = await visit()
  let roomRequests = 0
  visitor.page.on('request', (request) => (roomRequests += Number(request.url().includes('livechat/room?'))))

  server.faults.set({ rest: 'livechat/room', error: 'no-agent-online' })
  await visitor.say('Anybody?')
  await visitor.sees('Error starting a new conversation: No available agents to transfer')
  expect(await visitor.composer.inputValue()).toBe('Anybody?')
  expect(await visitor.heard('onServiceOffline')).toHaveLength(1)

  const withoutRoom = await delayAnswer(visitor.page, '**/livechat/config*')
  await visitor.command('setGuestName', 'Vera')
  await withoutRoom.given
  server.faults.set({ rest: 'livechat/room', delay: 1000 })
  await visitor.say('First')
  await visitor.say('Second')
  await expect.poll(visitor.texts).toEqual(['First', 'Second'])
  withoutRoom.arrive()

  let answer = () => {}
  const held = new Promise<void>((resolve) => (answer = resolve))
  await visitor.page.route('**/livechat/message', (route) => held.then(() => route.continue()))
  server.faults.set({ rest: 'livechat/message', error: 'room-closed' })
  await visitor.say('Third')
  await visitor.say('Fourth')
  await visitor.composer.fill('Fifth')
  answer()
  await visitor.sees('room-closed')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Third\nFourth\nFifth')
  expect(roomRequests).toBe(3)
  expect(await visitor.heard('onChatStarted')).toHaveLength(1)
})

test.each(['agent', 'visitor'])(
  'when the %s closes the chat, it ends once, with one transcript question',
  async (closer) => {
    const { startChat, server, visitors } = await startShopJourney(straightToChat)
    const { visitor, agent } = await startChat()
    const emails: string[] = []
    server.mail = (to, text) => emails.push(`${to} ${text}`)
    const reloaded = visitor.page.waitForResponse(/livechat\/config/)
    await visitor.command('setGuestEmail', 'vera@home.example')
    await (await reloaded).finished()
    expect(visitors.find()).toMatchObject([{ visitorEmails: [{ address: 'vera@home.example' }] }])

    if (closer === 'agent') await agent.call('livechat:closeRoom', agent.rid, 'Done')
    else {
      // The closing message overtakes the answer.
      server.faults.set({ rest: 'livechat/room.close', delay: 300 })
      await visitor.choose('Finish this chat')
      await visitor.press('Yes')
    }
    await visitor.sees('Would you like a copy of this chat by email?')
    await visitor.widget.locator('.spinner').waitFor({ state: 'detached' })
    if (closer === 'agent') server.faults.set({ rest: 'livechat/transcript', error: 'No mail today' })
    await visitor.press('Yes')
    await visitor.sees(closer === 'agent' ? 'No mail today' : 'Transcript sent')
    await visitor.press('New Chat')
    await visitor.composer.waitFor()
    expect(await visitor.texts()).toEqual([])
    expect(emails).toEqual(closer === 'agent' ? [] : ['vera@home.example guest-1: Hello'])
    expect(await visitor.heard('onChatEnded')).toHaveLength(1)
  },
)

test('a file is downloaded with the cookies of the chat, and a refusal is told', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const file = { name: 'order.txt', mimeType: 'text/plain', buffer: Buffer.from('Two kettles') }
  await visitor.widget.locator('input[type=file]').setInputFiles(file)
  const downloaded = visitor.page.waitForEvent('download')
  await visitor.press(file.name)
  const download = await downloaded
  expect(download.suggestedFilename()).toBe(file.name)
  expect(await readFile(await download.path(), 'utf8')).toBe('Two kettles')

  server.files.clear()
  await visitor.press(file.name)
  await visitor.sees('The file could not be downloaded.')
})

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
  await dropPictures(visitor.widget.getByRole('log'))
  await expect.poll(() => pictures.count()).toBe(3)
  expect(uploads).toBe(3)
  expect(await visitor.widget.locator('.drop--dragover').count()).toBe(0)

  const chooser = visitor.widget.locator('input[type=file]')
  server.data.setSetting('FileUpload_MaxFileSize', 1024)
  await chooser.setInputFiles({ ...picture, buffer: Buffer.alloc(2000) })
  await visitor.sees('File exceeds allowed size of 1 KB.')
  server.data.setSetting('FileUpload_MediaTypeWhiteList', 'audio/*')
  await chooser.setInputFiles(picture)
  await visitor.sees('Media Types Not Accepted.')
})

test('on a zoomed page the list follows new messages, and keeps its place when older ones come in', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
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
  await visitor.sees('Answer 31')
  await expect.poll(toEnd).toBeLessThan(2)
  await list.evaluate((element) => element.scrollBy(0, -1))
  await agent.say('Answer 41')
  await visitor.sees('Answer 41')
  await expect.poll(toEnd).toBeLessThan(2)

  // Which one it is depends on how many page visits have been noted by now.
  const [oldFirst] = await visitor.texts()
  await list.evaluate((element) => element.scrollTo(0, 0))
  await expect.poll(async () => (await visitor.texts())[0]).not.toBe(oldFirst)
  const offsetOfOldFirst = async () =>
    (await visitor.widget.getByText(oldFirst).boundingBox())!.y - (await list.boundingBox())!.y
  await expect.poll(offsetOfOldFirst).toBeLessThan(70)
  expect(await offsetOfOldFirst()).toBeGreaterThan(0)
})

test('a hidden agent stays hidden, a reply quotes its parent, and messages of other rooms stay out', async () => {
  const { startChat, server } = await startShopJourney({ ...straightToChat, Livechat_show_agent_info: false })
  const { visitor, agent } = await startChat()
  const { _id: tmid } = server.data.messages.findOne({ rid: agent.rid, msg: 'Hello' })!
  const u = { _id: 'id-sam', username: 'sam' }
  await agent.call('stream-notify-room', `${agent.rid}/typing`, 'Sam Sato', true)
  server.streams.emit('livechat-room', agent.rid, [{ type: 'agentData', data: { ...u, hiddenInfo: true } }])
  server.emit('room-messages', agent.rid, { _id: 'stray', rid: 'another', msg: 'Stray', u, ts: new Date() })
  server.data.messages.insert({ rid: agent.rid, tmid, msg: 'Hello to you', u, ts: new Date() })
  await expect.poll(visitor.texts).toEqual(['Hello', expect.stringMatching(/^Hello\n+Hello to you$/)])
  expect(await visitor.widget.locator('#app').innerHTML()).not.toMatch(/\bsam\b/i)
})

test('only another’s new message makes a sound, and none while the sound is off', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const frame = visitor.page.frames()[1]
  await frame.evaluate(() => {
    const { play } = Audio.prototype
    const played: Promise<void>[] = []
    Object.assign(window, { played })
    Audio.prototype.play = function () {
      played.push(play.call(this))
      return played.at(-1)!
    }
  })
  // Fails if the browser has refused to play one.
  const sounds = () => frame.evaluate('Promise.all(played).then((all) => all.length)')

  await agent.say('One')
  await expect.poll(sounds).toBe(1)
  await visitor.say('Mine')
  server.data.messages.update({ msg: 'One' }, { $set: { msg: 'Edited', editedAt: new Date() } })
  await visitor.press('Disable notifications')
  await agent.say('Two')
  await expect.poll(async () => (await visitor.texts()).sort()).toEqual(['Edited', 'Hello', 'Mine', 'Two'])
  expect(await sounds()).toBe(1)
})

test('what an agent writes arrives as written: lines, emoji and what goes with a file, but no empty notes', async () => {
  const { startChat, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  await visitor.press('Minimize chat')
  await agent.call('createDiscussion', { prid: agent.rid, t_name: 'How come?', users: [] })
  await agent.say('Main Street 1\n12345 Town :smile: :none: `:smile:`')
  const file = { title: 'invoice.pdf', title_link: '/invoice.pdf', description: 'Please *sign* <b>\nand send' }
  const u = { _id: 'id-sam', username: 'sam' }
  server.data.messages.insert({ rid: agent.rid, msg: '', u, ts: new Date(), attachments: [file] })
  await expect.poll(() => visitor.widget.locator('.screen__badge').innerText()).toBe('2')
  await visitor.chatButton.click()
  await expect
    .poll(visitor.texts)
    .toEqual([
      'Hello',
      'Main Street 1\n12345 Town 😄 :none: :smile:',
      expect.stringMatching(/^invoice\.pdf\s+Please \*sign\* <b>\nand send$/),
    ])
})

test('what stood in the open widget is read once it closes or the page goes, unless a question covered it', async () => {
  const { startChat, enter, server } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const badge = visitor.widget.locator('.screen__badge')
  const receiveClosed = async (text: string) => {
    await visitor.press('Minimize chat')
    await agent.say(text)
    await badge.waitFor()
  }
  await receiveClosed('One')
  await visitor.chatButton.click()
  await visitor.sees(/^One new message since/)
  await visitor.press('Minimize chat')
  await badge.waitFor({ state: 'detached' })
  await visitor.chatButton.click()

  await receiveClosed('Two')
  await visitor.chatButton.click()
  await visitor.sees('Two')
  await enter(visitor.page)
  await visitor.sees('Two')
  expect(await visitor.widget.locator('.separator--unread').count()).toBe(0)

  await visitor.choose('Finish this chat')
  await agent.say('Three')
  await badge.waitFor()
  await visitor.command('minimizeWidget')
  await visitor.page.locator('[data-state=closed]').waitFor()
  expect(await badge.innerText()).toBe('1')
  // The last one that was read.
  server.data.messages.update({ msg: 'Two' }, { $set: { t: 'rm', msg: '', editedAt: new Date() } })
  await agent.say('Four')
  await expect.poll(() => badge.innerText()).toBe('2')
})

test('whoever writes while reading older messages sees it, also on a line that is silent without closing', async () => {
  const { newBrowser, enter, takeChat } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  let isSilent = false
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
  await list.hover()
  await page.mouse.wheel(0, -150)
  await expect.poll(toEnd).toBeGreaterThan(100)
  await agent.say('Answer 16')
  await visitor.sees('Answer 16')
  expect(await toEnd()).toBeGreaterThan(100)
  isSilent = true
  await visitor.say('Thanks')
  await visitor.widget.getByText('Thanks').waitFor({ timeout: 10_000 })
  await expect.poll(toEnd).toBeLessThan(2)
  await enter(page)
  await visitor.widget.getByText('Thanks').waitFor({ timeout: 10_000 })
})

test('an agent whose browser has closed stops typing', async () => {
  const { startChat } = await startShopJourney(straightToChat)
  const { visitor, agent } = await startChat()
  const frame = visitor.page.frames()[1]
  await frame.evaluate(() => {
    const { setTimeout: later } = window
    Object.assign(window, {
      setTimeout: (work: () => void, delay: number, ...args: unknown[]) =>
        later(work, delay === 15_000 ? 1000 : delay, ...args),
    })
  })
  await agent.call('stream-notify-room', `${agent.rid}/typing`, 'Sam Sato', true)
  const dots = visitor.widget.locator('.typing-dots')
  await dots.waitFor()
  await dots.waitFor({ state: 'detached' })
})

test('a visitor whose department was deleted gets another agent, and one of an empty department is told', async () => {
  const { visit, takeChat, server, departments } = await startShopJourney(straightToChat)
  const visitor = await visit()
  await visitor.command('registerGuest', { name: 'Vera', department: 'Returns' })
  const offered = () => visitor.widget.locator('option:not([disabled])').allInnerTexts()
  for (const other of ['Orders', 'Returns']) {
    await visitor.choose('Change department')
    await expect.poll(offered).toEqual([other])
    await visitor.widget.getByLabel('Departments').selectOption(other)
    await visitor.press('Start chat')
    await visitor.press('Yes')
    await visitor.composer.waitFor()
  }

  server.data.users.update('id-uma', { $set: { status: 'offline' } })
  await visitor.say('Hello')
  await visitor.sees('Error starting a new conversation: No available agents to transfer (Returns)')
  expect(await visitor.composer.inputValue()).toBe('Hello')
  departments.remove('id-returns')
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  await takeChat()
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
  await expect.poll(() => message.inputValue()).toBe('Is Sencha in stock?')
  await message.fill('Is Assam in stock?')
  await enter(visitor.page)
  await expect.poll(() => message.inputValue()).toBe('Is Assam in stock?')

  setAgents('available')
  // The widget looks for agents when it opens.
  const reopen = async () => {
    await visitor.press('Minimize chat')
    const asked = visitor.page.waitForResponse(/livechat\/config/)
    await visitor.chatButton.click()
    await (await asked).finished()
  }
  const name = visitor.widget.locator('[name=name]')
  await name.pressSequentially('V')
  await reopen()
  await visitor.page.waitForTimeout(300)
  expect(await name.inputValue()).toBe('V')
  setAgents('not-available')
  await enter(visitor.page)
  await message.waitFor()
  setAgents('available')
  await reopen()
  await expect.poll(() => visitor.composer.inputValue()).toBe('Is Assam in stock?')
})

test('a visitor is away after five idle minutes, and back as soon as they use any tab', async () => {
  const { startChat, enter, visitors } = await startShopJourney(straightToChat)
  const { visitor } = await startChat()
  const status = () => visitors.findOne({})?.status
  const otherTab = await enter(await visitor.page.context().newPage())
  await otherTab.sees('Hello')
  await otherTab.composer.press('Shift')

  // Only this tab's five minutes pass: the page clock would move both.
  const frame = visitor.page.frames()[1]
  await frame.evaluate(() => {
    const { setTimeout: later } = window
    Object.assign(window, {
      setTimeout: (work: () => void, delay: number, ...args: unknown[]) =>
        later(work, delay === 300_000 ? 0 : delay, ...args),
    })
    dispatchEvent(new Event('mousemove'))
  })
  await expect.poll(status).toBe('away')
  await expect.poll(() => otherTab.composer.press('Shift').then(status)).toBe('online')
})

/** Has the server refuse the subscriptions and calls with these names. */
const refuse = (page: Page, names: RegExp) =>
  page.routeWebSocket(/websocket/, (client) => {
    const server = client.connectToServer()
    client.onMessage((text) => {
      const { id, msg, name, method } = JSON.parse(String(text))
      if (!names.test(name ?? method)) return server.send(text)
      client.send(JSON.stringify({ msg: msg === 'sub' ? 'nosub' : 'result', id, error: { error: 'not-allowed' } }))
    })
  })

test('a server that keeps typing and deletions from visitors still gives them their chat', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser()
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
  await enter(visitor.page)
  await expect.poll(visitor.texts).toEqual(['Hello'])
})

const delaySubscriptions = (page: Page, wait: () => Promise<void>) =>
  page.routeWebSocket(/websocket/, (client) => {
    const server = client.connectToServer()
    client.onMessage(async (text) => {
      if (String(text).includes('"sub"')) await wait()
      server.send(text)
    })
  })

test('an agent who takes the chat before the widget listens to it is noticed', async () => {
  const { newBrowser, enter, takeChat } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  let listen = () => {}
  const held = new Promise<void>((resolve) => (listen = resolve))
  await delaySubscriptions(page, () => held)
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await takeChat()
  listen()
  await visitor.widget.getByRole('heading', { name: 'Sam Sato' }).waitFor()
  expect(await visitor.widget.getByRole('alert').count()).toBe(0)
  expect(await visitor.heard('onAssignAgent')).toHaveLength(1)
})

test('a visitor learns the place in the queue also if the widget could not listen yet when it was given', async () => {
  const { newBrowser, enter } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  await delaySubscriptions(page, () => sleep(300))
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('Hello')
  await visitor.sees('Your spot is #1')
})

test('a second message does not overtake the first while that waits', async () => {
  const { newBrowser, enter, server } = await startShopJourney(straightToChat)
  const page = await newBrowser()
  await delaySubscriptions(page, () => new Promise(() => {}))
  await page.route('**/livechat/message', async (route) => {
    if (route.request().postDataJSON().msg === 'First') await sleep(500)
    await route.continue()
  })
  const visitor = await enter(page)
  await visitor.chatButton.click()
  await visitor.say('First')
  await expect.poll(() => visitor.heard('onChatStarted')).toHaveLength(1)
  await visitor.say('Second')
  const sent = () => server.data.messages.find({ msg: { $in: ['First', 'Second'] } }).map(({ msg }) => msg)
  await expect.poll(sent).toHaveLength(2)
  expect(sent()).toEqual(['First', 'Second'])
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
  await visitor.widget.locator('input[type=file]').setInputFiles(picture)
  await expect.poll(() => visitor.heard('onChatStarted')).toHaveLength(1)
  server.faults.set({ rest: 'livechat/config', delay: 500 })
  const [request] = await Promise.all([
    visitor.page.waitForRequest(/livechat\/config/),
    visitor.command('setGuestToken', 'the-next-customer'),
  ])
  listen()
  await visitor.composer.fill('Good morning')
  await (await request.response())!.finished()
  await visitor.composer.press('Enter')
  await expect.poll(visitor.texts).toEqual(['Good morning'])
  expect(refused).toEqual([])
})

test('a first message is sent also if the page names its visitor meanwhile', async () => {
  const { visit, server, visitors } = await startShopJourney(straightToChat)
  const visitor = await visit()
  server.faults.set({ rest: 'livechat/visitor', delay: 500 })
  const registering = visitor.page.waitForRequest(/livechat\/visitor$/)
  await visitor.say('Hello')
  await registering
  await visitor.command('setGuestToken', 'vera')
  await expect.poll(visitor.texts).toEqual(['Hello'])
  expect(visitors.findOne({ token: 'vera' })).toBeDefined()
})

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
  await expect.poll(() => visitor.composer.inputValue()).toBe('Hello')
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
  await expect.poll(() => held).toHaveLength(3)
  await held.find((route) => route.request().postData()?.includes('Arrived'))!.fetch()
  const otherTab = await enter(await visitor.page.context().newPage())
  await otherTab.composer.fill('Elsewhere')
  // The browser keeps this page for the way back, and then brings it back.
  const restored = otherTab.page.waitForEvent('framenavigated')
  await otherTab.page.frames()[1].evaluate(() => {
    dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
    dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  })
  await restored
  await expect.poll(() => otherTab.composer.inputValue()).toBe('Elsewhere')
  await otherTab.page.close()
  const stored = () => visitor.page.frames()[1].evaluate(() => localStorage.store)
  await expect.poll(stored).toContain('Elsewhere')
  await enter(visitor.page)
  await visitor.sees('cup.svg: FileUpload Error')
  await expect.poll(() => visitor.composer.inputValue()).toBe('Lost\nHalf\nElsewhere')
  expect(await visitor.texts()).toEqual(['Hello', 'Arrived'])
})

test('a greeting waits for a form that is half filled in', async () => {
  const { newBrowser, enter, triggers } = await startShopJourney({
    Livechat_force_accept_data_processing_consent: false,
  })
  triggers.insert({
    name: 'Late',
    description: '',
    enabled: true,
    runOnce: false,
    conditions: [{ name: 'time-on-site', value: '2' }],
    actions: [{ name: 'send-message', params: { sender: 'custom', msg: 'Welcome', name: 'robot' } }],
  })
  const visitor = await enter(await newBrowser())
  await visitor.chatButton.click()
  const field = visitor.widget.locator('[name=name]')
  await field.fill('Ver')
  await visitor.page.waitForTimeout(3000)
  expect(await field.inputValue()).toBe('Ver')
  await field.fill('')
  await visitor.sees('Welcome')
})

test('triggers greet once each, in the name of their own sender, and a run-once one not after a reload', async () => {
  const { newBrowser, enter, triggers } = await startShopJourney({
    Livechat_force_accept_data_processing_consent: false,
  })
  const add = (msg: string, sender: string, conditions: string[][], runOnce = false) =>
    triggers.insert({
      name: msg,
      description: '',
      enabled: true,
      runOnce,
      conditions: conditions.map(([name, value]) => ({ name, value })),
      actions: [{ name: 'send-message', params: { sender, msg, name: 'robot' } }],
    })
  add('Never', 'custom', [
    ['page-url', '('],
    ['page-url', 'pricing'],
  ])
  add(
    'Welcome',
    'custom',
    [
      ['time-on-site', '0'],
      ['page-url', 'shop'],
    ],
    true,
  )
  add('Need tea?', 'queue', [
    ['page-url', 'shop'],
    ['page-url', 'stand-in'],
  ])

  const visitor = await enter(await newBrowser())
  await expect.poll(visitor.texts).toEqual(['Welcome', 'Need tea?'])
  const senders = () =>
    visitor.widget.locator('.message img').evaluateAll((all: HTMLImageElement[]) => all.map(({ alt }) => alt))
  expect(await senders()).toEqual(['robot', 'sam'])

  await enter(visitor.page)
  await expect.poll(visitor.texts).toEqual(['Need tea?'])
  await visitor.say('Yes')
  await expect.poll(visitor.texts).toEqual(['Yes'])
  await visitor.widget.getByRole('heading', { name: 'Sam Sato' }).waitFor()
})
