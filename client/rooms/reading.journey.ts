/*
 * Drives a browser against a test server to check how rooms are opened, paged through, kept, left
 * and marked as read. A test starts its own server, opens pages as certain users, then changes
 * `server.data`, sets faults or cuts the line, and waits for what the page shows. Results come
 * over a socket, so most checks poll. A fixed pause precedes a check that something has not
 * happened. Listeners for a socket or frame are set up before the step that causes it, or it could
 * be missed.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import { addMember, createRoom, deleteRoom, directRoom, removeMember } from '../../server/chat/rooms'
import { notAllowed } from '../../server/core/errors'
import { fingerOn } from '../../testing/finger'
import { startJourney } from '../../testing/journey'
import { box, highlighted, listOf, messagesOf, said, write } from '../../testing/shownRoom'

/**
 * Takes pixels from the top. The browser limits the value to what can be scrolled, so 1e6 leads to
 * the end.
 */
const scrollTo = (page: Page, top: number) =>
  listOf(page).evaluate((list, top) => {
    list.scrollTop = top
  }, top)

/**
 * Zero at the very end. It is rounded because `scrollTop` can be a fraction while the two heights
 * are whole numbers.
 */
const distanceToEnd = (page: Page) =>
  listOf(page).evaluate((list) => Math.round(list.scrollHeight - list.clientHeight - list.scrollTop))

/** Records a message's screen position on each frame, until the list has `count` messages. */
const placesUntil = (page: Page, id: string, count: number) =>
  listOf(page).evaluate(
    async (list, { id, count }) => {
      // A set, so a message that stays in place leaves a single value however many frames pass.
      // The test relies on this when it expects a length of 1.
      const places = new Set<number>()
      // The countdown starts only when all messages are there. Two frames are thus measured with
      // the new page in place, and a correction of the scroll position that comes a frame late is
      // still noticed.
      for (let frames = 2; frames > 0; ) {
        await new Promise(requestAnimationFrame)
        // Measure after layout, to get what the user sees.
        await new Promise((resolve) => setTimeout(resolve))
        places.add(document.getElementById(id)!.getBoundingClientRect().top)
        if (list.querySelectorAll('.message').length >= count) frames--
      }
      return [...places]
    },
    { id, count },
  )

test('a room opens at its end, and scrolling up loads history without moving the view', async () => {
  const { open, server } = await startJourney()
  // The delay leaves time to begin measuring before the page of history arrives.
  server.faults.set({ method: 'loadHistory', delay: 200 })
  const ann = await open('ann', '/channel/general')
  await expect.poll(() => messagesOf(ann).count()).toBe(50)
  await expect.poll(() => distanceToEnd(ann)).toBe(0)

  const all = server.data.messages.find({ rid: 'id-general' }).length
  // The first round goes from 50 to 100 messages with the list 77 pixels down. The second loads
  // the rest from the very top, where browsers don't anchor the scroll position by themselves.
  for (const count of [100, all]) {
    const read = (await messagesOf(ann).nth(3).getAttribute('id'))!
    await scrollTo(ann, count === 100 ? 77 : 0)
    expect(await placesUntil(ann, read, count)).toHaveLength(1)
    expect(await messagesOf(ann).count()).toBe(count)
  }
  await ann.getByText('Start of conversation').waitFor()
})

test('a flick of the finger moves the list on, also near its end', async () => {
  const { open } = await startJourney()
  const ann = await open('ann', '/channel/general', { viewport: { width: 390, height: 780 }, hasTouch: true })
  await expect.poll(() => messagesOf(ann).count()).toBe(50)
  await expect.poll(() => distanceToEnd(ann)).toBe(0)
  const touch = await fingerOn(ann)
  await touch('touchStart', { x: 200, y: 400 })
  // The finger moves down by 80 pixels in four steps, which pulls the list away from its end
  // towards older messages.
  for (const y of [420, 440, 460, 480]) await touch('touchMove', { x: 200, y })
  await expect.poll(() => distanceToEnd(ann)).toBeGreaterThan(50)
  // Started before the finger is lifted and awaited afterwards, so it records where the list goes
  // in the half second after the release. The first entry is the position before that.
  const places = listOf(ann).evaluate(async (list) => {
    const places = [list.scrollTop]
    list.addEventListener('scroll', () => places.push(list.scrollTop))
    await new Promise((resolve) => setTimeout(resolve, 500))
    return places
  })
  await touch('touchEnd')
  // Moving on towards older messages can only lower the position, so the highest value has to be
  // the first. A jump back to the end would exceed it.
  expect(Math.max(...(await places))).toBe((await places)[0])
})

/** The sequence numbers of the rendered messages, taken from the sample's ids. */
const numbers = (page: Page) =>
  messagesOf(page).evaluateAll((messages) => messages.map(({ id }) => Number(id.split('-').at(-1))))

/**
 * For example, 7, 8, 9 passes, as the last is 7 + 2, while 7, 9 fails, as 7 + 1 is 8. An empty
 * list passes too.
 */
const withoutHole = (found: number[]) => found.every((number, index) => number === found[0] + index)

test('a link leads to a message far back, and from there every page down to what is said now', async () => {
  const { open, server } = await startJourney({ messages: 600 })
  const ann = await open('ann', '/channel/general?msg=id-general-200')
  await highlighted(ann, '#id-general-200')
  const offCentre = await listOf(ann).evaluate((list) => {
    const middle = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect()
      return (top + bottom) / 2
    }
    return middle(list) - middle(document.getElementById('id-general-200')!)
  })
  expect(Math.abs(offCentre)).toBeLessThan(10)
  await expect.poll(() => ann.locator('.highlight').count()).toBe(0)

  const jump = ann.getByRole('button', { name: 'Jump to recent messages' })
  await jump.waitFor()
  // Each round scrolls to the last drawn message, which makes the list load later ones, and waits
  // for a higher number at the end. The loop stops at 600, the newest of the sample. A page that
  // brings nothing fails the poll, so the loop can't run for ever.
  while ((await numbers(ann)).at(-1) !== 600) {
    const found = await numbers(ann)
    expect(withoutHole(found)).toBe(true)
    await messagesOf(ann).last().scrollIntoViewIfNeeded()
    await expect.poll(async () => (await numbers(ann)).at(-1)).toBeGreaterThan(found.at(-1)!)
  }
  // The button goes once no later history is left to load. Only then can a new message simply
  // follow the last one.
  await jump.waitFor({ state: 'detached' })
  const { _id, username, name } = server.data.users.findOne({ username: 'ben' })!
  server.data.messages.insert({ rid: 'id-general', msg: 'Just now', ts: new Date(), u: { _id, username, name } })
  await messagesOf(ann).filter({ hasText: 'Just now' }).waitFor()

  // Leads far back a second time, so that later history is missing again when the jump button is
  // used below.
  await ann.goto(ann.url().replace('200', '100'))
  const old = ann.locator('#id-general-100')
  await old.hover()
  await old.getByRole('button', { name: 'Reply in thread' }).click()
  // Whoever answers there stays there.
  await write(ann, 'Still so')
  await expect.poll(() => server.data.messages.findOne({ msg: 'Still so' })?.tmid).toBe('id-general-100')
  await old.getByRole('button', { name: '1 reply' }).click()
  // On a busy machine the driver may take the button for hidden, though it can be seen.
  await ann.getByRole('button', { name: 'Close' }).dispatchEvent('click')
  await jump.click()
  await messagesOf(ann).filter({ hasText: 'Just now' }).waitFor()
  await expect.poll(() => distanceToEnd(ann)).toBe(0)
})

/**
 * Clicks a link within the page, because loading an address would discard the rooms that are being
 * kept. `$=` compares only the end of the link.
 */
const go = (page: Page, path: string) => page.locator(`nav a[href$="${path}"]`).click()

/**
 * Follows the order in the document and cuts off the prefix, so `chat-window-id-lunch` becomes
 * `lunch`.
 */
const roomsOpen = (page: Page) =>
  page.locator('section.room').evaluateAll((rooms) => rooms.map(({ id }) => id.replace('chat-window-id-', '')))

test('five rooms stay as they were left, and a sixth takes the place of the one that was left first', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await expect.poll(() => messagesOf(ann).count()).toBe(50)
  await scrollTo(ann, 700)
  for (const path of ['/channel/help', '/channel/lunch', '/channel/news', '/group/design']) {
    await go(ann, path)
    await messagesOf(ann).first().waitFor()
  }
  // From here on no history can be loaded, so the 50 messages found on return must be the ones
  // that were kept.
  server.faults.set({ method: 'loadHistory', error: 'error-not-allowed' })
  await go(ann, '/channel/general')
  await expect.poll(() => listOf(ann).evaluate((list) => list.scrollTop)).toBe(700)
  expect(await messagesOf(ann).count()).toBe(50)

  server.faults.set({})
  await go(ann, '/direct/ben')
  await messagesOf(ann).first().waitFor()
  // General was visited again, which makes help the room that was left first. The others keep
  // their order.
  await expect
    .poll(() => roomsOpen(ann))
    .toEqual(['general', 'lunch', 'news', 'design', expect.stringContaining('ben')])
})

test('closed rooms leave no DOM nodes, listeners or subscriptions behind', async () => {
  const { open, server } = await startJourney({ subscriptions: 40 })
  const ann = await open('ann', '/channel/general')
  const browser = await ann.context().newCDPSession(ann)
  /** Visits a few more rooms and returns the browser's counts of nodes and listeners. */
  const walk = async (first: number) => {
    for (let number = first; number < first + 10; number++) {
      // Numbers divisible by three are passed over, so `walk(21)` visits 22, 23, 25, 26, 28 and
      // 29: the six rooms that the last check counts on.
      if (number % 3 === 0) continue
      await go(ann, `/channel/room-${number}`)
      await messagesOf(ann)
        .filter({ hasText: `This is room ${number}.` })
        .waitFor()
    }
    // Nodes that are detached but not yet collected would still be counted.
    await browser.send('HeapProfiler.collectGarbage')
    return browser.send('Memory.getDOMCounters')
  }
  // Fills the places for rooms that stay open, so that the next two walks start from the same
  // state and can be compared.
  await walk(1)
  const before = await walk(11)
  const [connection] = server.connections
  const subscribed = connection.subscriptionCount
  const after = await walk(21)
  expect(after.nodes).toBeLessThan(before.nodes + 300)
  expect(after.jsEventListeners).toBeLessThan(before.jsEventListeners + 30)
  // Six more rooms were opened: one subscription left by each would show.
  await expect.poll(() => connection.subscriptionCount).toBeLessThan(subscribed + 6)
})

test('a missing room shows an error, a phone leaves one that is awaited, and a user removed from a room is sent home', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/nowhere', { viewport: { width: 390, height: 780 } })
  await ann.getByText('No channel with name "nowhere" was found!').waitFor()
  // The request gets no answer, which keeps the page waiting for the room while its menu is used.
  server.faults.set({ method: 'getRoomByTypeAndName', drop: true })
  await ann.goto(`${server.url}/channel/elsewhere`)
  await ann.getByRole('button', { name: 'Menu' }).click()
  await go(ann, '/channel/help')
  await messagesOf(ann).first().waitFor()
  // Who is a member again by the time that her line is back stays.
  server.faults.set({})
  const reconnection = ann.waitForEvent('websocket')
  server.faults.set({ disconnect: 0 })
  removeMember(server, 'id-ann', 'id-help')
  addMember(server, server.data.users.findOne('id-ann')!, server.data.rooms.findOne('id-help')!)
  // The frame with `_deletedAt` tells the client of the removal that it missed. Only after that
  // does the message below prove that she was not sent home.
  await (await reconnection).waitForEvent('framereceived', ({ payload }) => String(payload).includes('_deletedAt'))
  postMessage(server, { rid: 'id-help', msg: 'Welcome back', u: server.data.users.findOne('id-ben')! })
  await said(ann, 'Welcome back').waitFor()
  server.data.subscriptions.remove({ rid: 'id-help', 'u.username': 'ann' })
  await ann.getByRole('heading', { name: 'Home' }).waitFor()
  await ann.getByText('You are no longer in "help"').waitFor()

  // Who leaves need not be told.
  const ben = await open('ben', '/channel/help')
  await write(ben, '/leave ')
  await ben.getByRole('heading', { name: 'Home' }).waitFor()
  expect(await ben.getByText('You are no longer in').count()).toBe(0)
})

test('who is added to a room finds it as it is, also if the browser has kept it or it was refused before', async () => {
  const { open, server } = await startJourney()
  const { rooms, users } = server.data
  const [annsRecord, bensRecord] = ['id-ann', 'id-ben'].map((id) => users.findOne(id)!)
  const garden = createRoom(server, { t: 'c', name: 'garden', topic: 'Roses' }, bensRecord)
  const ann = await open('ann', '/channel/garden')
  await ann.locator('.shown header').getByText('Roses').waitFor()
  postMessage(server, { rid: 'id-lunch', msg: 'Soup', u: bensRecord })
  // Waits until the browser has stored the room with its old topic. Without that, the page load
  // below would find no outdated copy to replace.
  await expect
    .poll(async () => JSON.stringify(await ann.context().storageState({ indexedDB: true })), { timeout: 10_000 })
    .toContain('Roses')

  const shed = createRoom(server, { t: 'p', name: 'shed' }, bensRecord)
  await ann.goto(`${server.url}/group/shed`)
  await ann.getByText('No private group with name "shed" was found!').waitFor()
  // Ann is still at the address that was refused. Her membership alone has to open the room,
  // without another visit.
  addMember(server, annsRecord, shed)
  await box(ann).waitFor()
  // The topic changes before she is added, so the copy in her browser is out of date when she
  // becomes a member.
  rooms.update(garden._id, { $set: { topic: 'Tulips' } })
  addMember(server, annsRecord, garden)
  await ann.getByRole('link', { name: 'garden' }).click()
  await ann.locator('.shown header').getByText('Tulips').waitFor()
})

test('who is added to many rooms at once sees their last messages, which the client asks for together', async () => {
  const { open, server } = await startJourney()
  const { users } = server.data
  const [annsRecord, bensRecord] = ['id-ann', 'id-ben'].map((id) => users.findOne(id)!)
  users.update('id-ann', { $set: { settings: { preferences: { sidebarViewMode: 'extended' } } } })
  const beds = [1, 2, 3, 4, 5, 6].map((number) => createRoom(server, { t: 'c', name: `bed-${number}` }, bensRecord))
  for (const { _id } of beds) postMessage(server, { rid: _id, msg: 'Watered', u: bensRecord })
  const ann = await open('ann', '/channel/lunch')
  const asked: string[] = []
  // Only sockets opened after this line are heard, which is why the page is reloaded next.
  ann.on('websocket', (socket) => socket.on('framesent', ({ payload }) => asked.push(String(payload))))
  await ann.reload()
  await box(ann).waitFor()
  const before = asked.length
  for (const bed of beds) addMember(server, annsRecord, bed)
  await expect.poll(() => ann.locator('.sidebar').getByText('Watered').count()).toBe(beds.length)
  const forRooms = asked.slice(before).filter((text) => /"(getRoomById|rooms\/get)"/.test(text))
  // Asking for six rooms one by one would take six frames, so fewer than three shows that the
  // requests were joined.
  expect(forRooms.length).toBeLessThan(3)
})

test('a conversation that was deleted and has begun anew stays open', async () => {
  const { open, server } = await startJourney()
  const [annsRecord, bensRecord] = ['id-ann', 'id-ben'].map((id) => server.data.users.findOne(id)!)
  const ann = await open('ann', '/channel/lunch')
  await box(ann).waitFor()
  // Resolves when the client is back and has asked for its rooms, so that the deletion below
  // reaches it afterwards, over the new line.
  const renewed = ann
    .waitForEvent('websocket')
    .then((socket) => socket.waitForEvent('framesent', ({ payload }) => String(payload).includes('rooms/get')))
  server.faults.set({ disconnect: 0 })
  await renewed
  const link = ann.getByRole('link', { name: 'Ben Brook' })
  await link.waitFor()
  deleteRoom(server, 'id-annid-ben')
  await link.waitFor({ state: 'detached' })
  // Holds the answer back for 1.5 seconds, while typing 14 characters at 150 ms each takes about
  // 2.1 seconds. The room's record can thus arrive in the middle of the sentence, which must not
  // be lost.
  server.faults.set({ method: 'rooms/get', delay: 1500 })
  const { _id } = directRoom(server, bensRecord, annsRecord)
  postMessage(server, { rid: _id, msg: 'Once more', u: bensRecord })
  await link.click()
  await box(ann).pressSequentially('From the start', { delay: 150 })
  expect(ann.url()).toContain('/direct/ben')
  expect(await box(ann).inputValue()).toBe('From the start')
})

test('a failure that comes late covers no conversation, and who may see none begins none', async () => {
  const { open, server } = await startJourney()
  const { rooms } = server.data
  const conversations = () => rooms.find({ t: 'd' })
  const before = conversations().length
  // Holds the function that rejects the call, so the test decides when the failure arrives. It is
  // unset until the client has asked.
  let refuse: (() => void) | undefined
  server.replaceMethod('getRoomById', () => new Promise((_, reject) => (refuse = () => reject(notAllowed()))))
  const ann = await open('ann', '/direct/cy')
  await expect.poll(() => refuse).toBeDefined()
  // The room arrives by itself first.
  rooms.update(conversations().at(-1)!._id, { $set: { topic: 'Us' } })
  await box(ann).waitFor()
  // The room has been found by now, and `openRoom` ignores an error that comes after that.
  refuse!()
  // The answer to what is written comes behind the refusal.
  await write(ann, 'Hello')
  await ann.locator('.shown .message:not(.temp)', { hasText: 'Hello' }).waitFor({ state: 'attached' })
  expect(await ann.getByText('User not found').count()).toBe(0)
  // The one added is the conversation with cy: it was begun before its record was asked for and
  // refused.
  expect(conversations()).toHaveLength(before + 1)

  // `fetchRoom` checks this permission before it begins a conversation, so the count must stay the
  // same.
  server.data.permissions.update('view-d-room', { $set: { roles: ['admin'] } })
  const ben = await open('ben', '/direct/dee')
  await ben.getByText('Not allowed').waitFor()
  expect(conversations()).toHaveLength(before + 1)
})

test('the link to a message leads both partners to their conversation, whose address follows a new username', async () => {
  const { open, server, url } = await startJourney()
  const { users } = server.data
  const room = directRoom(server, users.findOne('id-ann')!, users.findOne('id-ben')!)
  const { _id } = postMessage(server, { rid: room._id, u: { _id: 'id-ben', username: 'ben' }, msg: 'Lunch?' })
  const ann = await open('ann', `/direct/ann?msg=${_id}`)
  await ann.locator('.shown .message', { hasText: 'Lunch?' }).waitFor()
  await write(ann, 'Yes')
  // The answer belongs in the room shared with Ben, not in a conversation of Ann with herself.
  await expect.poll(() => server.data.messages.findOne({ msg: 'Yes' })?.rid).toBe(room._id)

  await ann.goto(`${url}/direct/ben`)
  // The address is followed once all has loaded that comes behind the messages.
  await ann.getByRole('button', { name: 'Bold' }).waitFor()
  users.update('id-ben', { $set: { username: 'benno' } })
  await ann.waitForURL('**/direct/benno')
})

test('messages that arrive while the user is away are marked unread, and read on return', async () => {
  const { open, server } = await startJourney()
  const { users, messages, subscriptions, settings } = server.data
  const { _id, username, name } = users.findOne({ username: 'ben' })!
  // The first message inserted below has this type and is hidden, so the unread mark has to pass
  // over it and land on "One".
  settings.update('Hide_System_Messages', { $set: { value: ['uj'] } })
  const ann = await open('ann', '/channel/general')
  await messagesOf(ann).first().waitFor()
  // Tells the client that its window has lost the focus, as if the user had turned to something
  // else.
  await ann.evaluate(() => dispatchEvent(new Event('blur')))
  const isUnread = () => subscriptions.findOne({ rid: 'id-general', 'u.username': 'ann' })!.alert

  // Which of the two comes first is up to the server.
  subscriptions.update({ rid: 'id-general', 'u.username': 'ann' }, { $set: { alert: true } })
  messages.insert({ rid: 'id-general', msg: 'ben', t: 'uj', ts: new Date(), u: { _id, username, name } })
  for (const msg of ['One', 'Two', 'Number three']) {
    messages.insert({ rid: 'id-general', msg, ts: new Date(), u: { _id, username, name } })
  }
  await messagesOf(ann).filter({ hasText: 'Number three' }).waitFor()
  await expect.poll(() => ann.locator('.first-unread .body').allInnerTexts()).toEqual(['One'])
  // Leaves time for a mark as read that must not come.
  await ann.waitForTimeout(1000)
  expect(isUnread()).toBe(true)
  await ann.evaluate(() => dispatchEvent(new Event('focus')))
  await expect.poll(isUnread).toBe(false)

  // What comes further down has not been seen.
  await scrollTo(ann, 300)
  const last = postMessage(server, { rid: 'id-general', msg: 'Four', u: { _id, username, name } })
  await ann.getByRole('button', { name: 'New messages' }).waitFor()
  await ann.waitForTimeout(1000)
  expect(isUnread()).toBe(true)
  await messagesOf(ann)
    .and(ann.locator(`[data-id="${last._id}"]`))
    .scrollIntoViewIfNeeded()
  await expect.poll(isUnread).toBe(false)

  // Whoever watches the end of a busy room reads it, although the first unread message is soon out of view.
  await scrollTo(ann, 1e6)
  // Twenty messages of three lines, 100 ms apart, keep pushing the list up for about two seconds.
  for (let count = 20; count > 0; count--) {
    postMessage(server, { rid: 'id-general', msg: 'A\nlong\nstory', u: { _id, username, name } })
    await ann.waitForTimeout(100)
  }
  await expect.poll(isUnread).toBe(false)

  // Nobody has read what is still being loaded.
  const news = postMessage(server, { rid: 'id-lunch', msg: 'Soup', u: { _id, username, name } })
  // For a second the room is open without its messages. Were it marked as read in that time, the
  // message would be drawn without its unread mark.
  server.faults.set({ method: 'loadHistory', delay: 1000 })
  await go(ann, '/channel/lunch')
  await ann.locator(`[data-id="${news._id}"].first-unread`).waitFor()
})

test('a message that was read while the line was cut is read once it is back', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await messagesOf(ann).first().waitFor()
  let attempts = 0
  // Refusing each attempt keeps the message unread on the server, so the client has reason to try
  // again after it reconnects.
  server.replaceMethod('readMessages', () => {
    attempts++
    throw notAllowed()
  })
  postMessage(server, { rid: 'id-general', msg: 'News', u: server.data.users.findOne('id-ben')! })
  await expect.poll(() => attempts).toBe(1)
  server.faults.set({ disconnect: 0 })
  await expect.poll(() => attempts, { timeout: 15_000 }).toBeGreaterThan(1)
})

test('more unread messages than a page that are read on another device do not hold up later ones', async () => {
  const { open, server } = await startJourney({ messages: 200 })
  const { messages, subscriptions, users } = server.data
  const own = { rid: 'id-general', 'u.username': 'ann' }
  // Reading ended at message 50 of 200, which leaves 150 unread, while a page holds 50.
  subscriptions.update(own, { $set: { ls: messages.findOne('id-general-50')!.ts, alert: true } })
  const ann = await open('ann', '/channel/general')
  await ann.locator('.unread-bar').waitFor()
  subscriptions.update(own, { $set: { ls: new Date(), alert: false } })
  await ann.locator('.unread-bar').waitFor({ state: 'detached' })
  postMessage(server, { rid: 'id-general', msg: 'News', u: users.findOne('id-ben')! })
  await expect.poll(() => subscriptions.findOne(own)).toMatchObject({ alert: false })
})

// A row gives the case, the view mode, the last message read and the one expected next. In the
// first, 63 is hidden, so 64 follows 62. In the second, 59 to 61 are left out, so 62 follows 58.
test.each([
  ['joins, which are hidden', 0, 'id-general-62', 'id-general-64'],
  ['replies, which the compact list leaves out', 2, 'id-general-58', 'id-general-62'],
])('the first unread message is found behind %s', async (_, messageViewMode, lastRead, first) => {
  const { open, server } = await startJourney({ messages: 200 })
  const { messages, subscriptions, users } = server.data
  server.data.setSetting('Hide_System_Messages', ['uj'])
  messages.update('id-general-63', { $set: { t: 'uj' } })
  users.update('id-ann', { $set: { 'settings.preferences.messageViewMode': messageViewMode } })
  const { ts: ls } = messages.findOne(lastRead)!
  subscriptions.update({ rid: 'id-general', 'u.username': 'ann' }, { $set: { ls, alert: true } })
  const ann = await open('ann', '/channel/general')
  await ann.getByRole('button', { name: 'Jump to first unread' }).click()
  // The jump moves the keyboard focus to its target, so the focused element tells where it led.
  await expect.poll(() => ann.evaluate(() => document.activeElement!.id)).toBe(first)
  // Had the jump led to a reply, its thread would have opened in a panel at the side.
  expect(await ann.locator('.contextual-bar').count()).toBe(0)
})
