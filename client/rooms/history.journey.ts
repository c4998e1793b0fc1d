/*
 * Plays whole journeys through a room's history in a browser against a server the test can reach
 * into. Each test starts its own journey, changes the server's data or posts as ben, and then
 * checks both what ann's page draws and what the server has stored about her. Reading is judged by
 * the alert flag on ann's subscription to the general room. Expected changes are polled for,
 * whereas something that must not happen is checked after a round trip or a fixed wait.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import type { Server } from '../../server/core/server'
import { attachments } from '../../server/sample/rooms'
import { startJourney } from '../../testing/journey'
import { box, listOf, messagesOf, said, write } from '../../testing/shownRoom'

/**
 * Posts directly on the server, so the message reaches ann's page as a live one. Extra fields are
 * spread last and may add attachments or override the defaults.
 */
const benSays = (server: Server, msg: string, fields = {}) =>
  postMessage(server, { rid: 'id-general', msg, u: server.data.users.findOne({ username: 'ben' })!, ...fields })

/**
 * The flag may be missing before anything was unread, which is why some tests accept any falsy
 * value and others ask for exactly false.
 */
const isUnread = (server: Server) =>
  server.data.subscriptions.findOne({ rid: 'id-general', 'u.username': 'ann' })!.alert

/** Scrolls up screen by screen to a message. Returns the most rows drawn, and how far a row has jumped at worst. */
const scrollUpTo = (page: Page, id: string) =>
  listOf(page).evaluate(async (list, id) => {
    const worst = { rows: 0, jump: 0 }
    // Ends only when the row with this id is in the document, so the id has to belong to a message
    // that scrolling up can reach.
    while (!document.getElementById(id)) {
      list.scrollTop -= 3 * list.clientHeight
      // A person's scroll is told at once, but one by a script only with the next frame.
      list.dispatchEvent(new Event('scroll'))
      const rows = [...list.querySelectorAll('.message')]
      // The first row that starts below the upper edge stands for the one being read. Its position
      // is what must hold still when older rows are put in above it.
      const read = rows.find((row) => row.getBoundingClientRect().top > list.getBoundingClientRect().top)!
      const before = read.getBoundingClientRect().bottom
      // A frame and then a timer let the page load and draw before the same row is measured again;
      // measuring at once would miss the jump.
      await new Promise(requestAnimationFrame)
      await new Promise((resolve) => setTimeout(resolve))
      worst.jump = Math.max(worst.jump, Math.abs(read.getBoundingClientRect().bottom - before))
      worst.rows = Math.max(worst.rows, rows.length)
    }
    return worst
  }, id)

test('far up in a room few rows are drawn, and the newest messages are still heard, reacted to and edited', async () => {
  const { open, server } = await startJourney({ messages: 600 })
  // Posted after the sample messages, so it is ann's latest one and the one that ArrowUp should
  // edit further down.
  const own = postMessage(server, { rid: 'id-general', msg: 'Mine', u: server.data.users.findOne('id-ann')! })
  const ann = await open('ann', '/channel/general')
  await ann.locator(`[id="${own._id}"]`).waitFor()
  const { rows, jump } = await scrollUpTo(ann, 'id-general-150')
  // Hundreds of messages lie between the target and the newest, so this bound holds only if rows
  // far from the view are taken out again.
  expect(rows).toBeLessThanOrEqual(200)
  expect(jump).toBeLessThan(2)

  await ann.getByRole('button', { name: 'Jump to recent messages' }).waitFor()
  const urgent = benSays(server, '@ann urgent')
  await ann.getByRole('button', { name: 'New messages' }).waitFor()
  // The reaction goes to the newest message in the room, ben's urgent one, although ann is still
  // far up in the history.
  await ann.keyboard.insertText('+:tada:')
  await ann.keyboard.press('Enter')
  await expect.poll(() => server.data.messages.findOne(urgent._id)?.reactions).toHaveProperty([':tada:'])
  // ArrowUp picks ann's own last message, not the newest. The wait after it shows that the newest
  // stretch is on the screen again.
  await ann.keyboard.press('ArrowUp')
  expect(await ann.locator('.shown .js-input-message').inputValue()).toBe('Mine')
  await messagesOf(ann).filter({ hasText: 'urgent' }).waitFor()

  await listOf(ann).hover()
  await ann.mouse.wheel(0, -1000)
  const below = () => listOf(ann).evaluate((list) => list.scrollHeight - list.scrollTop - list.clientHeight)
  // Being well away from the end is the condition for the next message to be announced by a button
  // instead of just appearing.
  await expect.poll(below).toBeGreaterThan(500)
  benSays(server, 'less urgent')
  await ann.getByRole('button', { name: 'New messages' }).click()
  await ann.locator('.shown .js-input-message:focus').waitFor()
})

test('small pages and hidden rows are followed by more until the view is full, and then by none', async () => {
  const { open, server } = await startJourney()
  // Hides messages of type 'uj', the type of the forty inserted next. With five to a page they can
  // fill eight pages that draw nothing, so loading must not stop at a page without visible rows.
  server.data.settings.update('Hide_System_Messages', { $set: { value: ['uj'] } })
  const u = { _id: 'id-ben', username: 'ben' }
  for (let n = 0; n < 40; n++) {
    server.data.messages.insert({ rid: 'id-general', msg: 'ben', t: 'uj', ts: new Date(Date.now() - n), u })
  }
  const ann = await open('ann', '/channel/general?roomListLimit=5')
  // More than a full screen lies above the view, so enough was loaded. The missing start of the
  // conversation then shows that loading stopped before it had everything.
  await expect.poll(() => listOf(ann).evaluate((list) => list.scrollTop > list.clientHeight)).toBe(true)
  expect(await ann.getByText('Start of conversation').count()).toBe(0)
})

test('joining loads the history where the server had answered without messages', async () => {
  const { open, server } = await startJourney()
  const history = server.data.messages.find({ rid: 'id-random' })
  // The history is withheld until ann has a subscription, so the first answer is an empty room and
  // joining has to ask again.
  server.replaceMethod('loadHistory', (rid) => ({
    messages: server.data.subscriptions.findOne({ rid, 'u.username': 'ann' }) ? history : [],
  }))
  const ann = await open('ann', '/channel/random')
  await ann.getByText('Start of conversation').waitFor()
  await ann.locator('.js-join').click()
  await messagesOf(ann).filter({ hasText: 'Found an umbrella' }).waitFor()

  // Who only looks into a room follows its changes, and joins by writing.
  const sam = await open('sam', '/channel/random')
  await box(sam).waitFor()
  // The notice has to appear on a page that is already open. Archiving is then undone, since sam
  // could not write otherwise.
  server.data.rooms.update('id-random', { $set: { archived: true } })
  await sam.getByText('This room is read only').waitFor()
  server.data.rooms.update('id-random', { $set: { archived: false } })
  await write(sam, 'Is it red?')
  await messagesOf(ann).filter({ hasText: 'Is it red?' }).waitFor()
})

test('only the room on the screen is read, and not by an Escape that closes something', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await messagesOf(ann).first().waitFor()
  await expect.poll(() => isUnread(server)).toBeFalsy()
  /** Calls are answered in order, so any earlier read request has completed after this. */
  const roundTrip = async (name: string) => {
    await ann.getByRole('button', { name: 'Search' }).first().click()
    await ann.keyboard.type(name)
    await ann.getByRole('option', { name }).first().waitFor()
    await ann.keyboard.press('Escape')
  }

  // Takes the focus from the window, so the message that follows must stay unread, even though
  // each round trip ends with an Escape that closes the search.
  await ann.evaluate(() => dispatchEvent(new Event('blur')))
  benSays(server, '@ann look')
  await roundTrip('random')
  await roundTrip('random')
  expect(isUnread(server)).toBe(true)

  // pushState fires no popstate event of its own, so the event is sent by hand to make the page
  // follow the new address.
  await ann.evaluate(() => {
    history.pushState(null, '', '/home')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  await ann.getByRole('heading', { name: 'Home' }).waitFor()
  // Escape and focus can both mark a room as read, but here the room is off the screen and must be
  // left alone.
  await ann.keyboard.press('Escape')
  await ann.evaluate(() => dispatchEvent(new Event('focus')))
  await roundTrip('random')
  expect(isUnread(server)).toBe(true)
  // The badge must equal the sum over all of ann's rooms; a subscription without a count adds 0.
  const mentions = server.data.subscriptions
    .find({ 'u.username': 'ann' })
    .reduce((sum, { unread = 0 }) => sum + unread, 0)
  expect(await ann.locator('.unread-burger-alert').first().textContent()).toBe(String(mentions))

  // Blurred before going back, so that showing the room does not read it and the Escape below is
  // what does.
  await ann.evaluate(() => dispatchEvent(new Event('blur')))
  await ann.goBack()
  await messagesOf(ann).first().waitFor()
  await ann.keyboard.press('Escape')
  await expect.poll(() => isUnread(server)).toBe(false)
})

test('on a phone, what comes while the drawer or a thread covers the room stays unread', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general', { viewport: { width: 390, height: 780 } })
  await messagesOf(ann).first().waitFor()
  await expect.poll(() => isUnread(server)).toBeFalsy()
  await ann.getByRole('button', { name: 'Menu' }).click()
  benSays(server, '@ann look')
  const row = ann.getByRole('list', { name: 'Favorites' }).getByRole('link', { name: 'general' })
  await row.locator('.badge').waitFor()
  // There is no event to wait for when nothing should happen, so a wrong read request gets a
  // second to arrive.
  await ann.waitForTimeout(1000)
  expect(isUnread(server)).toBe(true)
  await row.click()
  await expect.poll(() => isUnread(server)).toBe(false)

  await ann.locator('.shown .js-open-thread').last().click()
  await ann.locator('.shown .pn-panel.thread').waitFor()
  // Twenty messages of three lines each outgrow a phone's view, so ann needs the Jump button to
  // get to the end afterwards.
  for (let count = 0; count < 20; count++) benSays(server, '@ann\nlook\nhere')
  // Tries both triggers, Escape and focus, while the thread covers the room; neither may read what
  // lies beneath.
  await ann.locator('.shown .thread .js-input-message').press('Escape')
  await ann.evaluate(() => dispatchEvent(new Event('focus')))
  await ann.waitForTimeout(1000)
  expect(isUnread(server)).toBe(true)
  await ann.locator('.shown .pn-panel.thread').getByRole('button', { name: 'Close' }).click()
  await ann.getByRole('button', { name: 'Jump' }).click()
  await expect.poll(() => isUnread(server)).toBe(false)
})

test('a first unread message that is taller than the view is read', async () => {
  const { open, server } = await startJourney()
  // Sets the last-seen time a millisecond back, so that the message posted next is the first
  // unread one.
  server.data.subscriptions.update(
    { rid: 'id-general', 'u.username': 'ann' },
    { $set: { ls: new Date(Date.now() - 1) } },
  )
  // A hundred lines do not fit into the view, so reading must not depend on the whole row being
  // visible.
  benSays(server, 'line\n'.repeat(100))
  const ann = await open('ann', '/channel/general')
  await ann.locator('.first-unread').waitFor()
  await expect.poll(() => isUnread(server)).toBe(false)
})

test('pictures above the view stay unread, also in the first room that has any', async () => {
  const { open, server } = await startJourney()
  server.data.subscriptions.update(
    { rid: 'id-general', 'u.username': 'ann' },
    { $set: { ls: new Date(Date.now() - 1) } },
  )
  // Six pictures without text are more than the view holds, so the first ones end up above it,
  // where ann has not seen them.
  for (let count = 0; count < 6; count++) benSays(server, '', { attachments: [attachments['cleaning-plan']] })
  const ann = await open('ann', '/channel/general')
  await ann.locator('.shown .gallery-item').last().waitFor()
  await ann.waitForTimeout(1000)
  expect(isUnread(server)).toBe(true)
})

test('a server that limits its clients only delays them, in the open room least', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await said(ann).first().waitFor()
  server.faults.set({ limit: 10 })
  // The message posted right after the cut has to be fetched on reconnecting, the one after it
  // arrives live, and both under the limit.
  server.faults.set({ disconnect: 1 })
  benSays(server, 'Missed')
  await said(ann, 'Missed').waitFor()
  benSays(server, 'Heard')
  await said(ann, 'Heard').waitFor()

  // Now the message shows up on ann's page but does not get through to the server, which the two
  // checks below confirm. Leaving the room and coming back must neither lose nor double it.
  server.faults.set({ limit: 0 })
  await write(ann, 'Patience')
  await said(ann, 'Patience').waitFor()
  await ann.locator('.rooms-list').getByRole('link', { name: 'lunch' }).click()
  await ann.waitForTimeout(2000)
  await ann.goBack()
  expect(await said(ann, 'Patience').count()).toBe(1)
  expect(server.data.messages.find({ msg: 'Patience' })).toEqual([])
  await ann.goForward()
  // Lifts the limit while another room is open. The waiting message must still be sent, exactly
  // once, and the long timeout leaves room for the delay before the next try.
  server.faults.set({})
  await said(ann).first().waitFor()
  await expect.poll(() => server.data.messages.find({ msg: 'Patience' }), { timeout: 20_000 }).toHaveLength(1)
})
