/*
 * Plays whole user journeys in a browser against a test server that `startJourney` sets up for
 * each test. Messages are posted on the server directly, then a user opens a room and works
 * through menus and panels. The checks look at the page and sometimes at the server's data.
 * Changes travel between the two with a delay, so most steps wait or poll before going on.
 */
import { expect, test } from 'vitest'
import { postMessage, postSystemMessage } from '../../server/chat/messages'
import { accessibilityFaults } from '../../testing/accessibility'
import { startJourney } from '../../testing/journey'
import { chooseMessageAction, openMessageMenu } from '../../testing/messageMenu'
import { highlighted } from '../../testing/shownRoom'
import { openPanel, pressTabButton } from '../../testing/tabButtons'

const u = { _id: 'id-ben', username: 'ben' }

test('a refused pin is taken back, and pins and stars come and go in their open panels', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  // The permissions come before the messages.
  await ann.locator('.shown .message').first().waitFor()
  // This panel never covers its room, and stays open in it.
  await pressTabButton(ann, 'mail-messages')
  await ann.locator('.room.selecting').waitFor()
  await ann.locator('.sidebar a[href="/group/design"]').click()
  const message = ann.locator('.messages-box .message', { hasText: 'Then let it cover' }).first()
  await pressTabButton(ann, 'pinned-messages')
  // `.shown` picks the room in view, as the room that was left keeps its own panel open.
  const panel = ann.locator('.shown .contextual-bar')
  await panel.getByText('No pinned messages').waitFor()

  // The server refuses the first pin. Had the local change not been taken back, the menu would now
  // offer 'Unpin', and the second 'Pin' below could not be chosen.
  server.faults.set({ method: 'pinMessage', error: 'error-not-allowed' })
  await chooseMessageAction(message, 'Pin')
  await ann.getByText('Not allowed').waitFor()
  server.faults.set({})
  await chooseMessageAction(message, 'Pin')
  await ann.getByText('Pinned a message:').first().waitFor()
  // The entry is chosen on the panel's copy of the message, which must then leave the list.
  await chooseMessageAction(panel.locator('.message'), 'Unpin')
  await panel.getByText('No pinned messages').waitFor()

  await chooseMessageAction(message, 'Star')
  await pressTabButton(ann, 'starred-messages')
  await panel.locator('.message').waitFor()
  expect(await accessibilityFaults(ann, '.contextual-bar')).toEqual([])
  const menu = await openMessageMenu(panel.locator('.message'))
  await menu.getByRole('menuitem', { name: 'Remove Star' }).waitFor()
  // Several jump entries share this label, so their contexts must leave exactly one for a starred
  // message. `count` does not wait, hence the wait for another entry before it.
  expect(await menu.getByRole('menuitem', { name: 'Jump to message' }).count()).toBe(1)
  await menu.getByRole('menuitem', { name: 'Remove Star' }).click()
  await panel.getByText('No starred messages').waitFor()

  for (const setting of ['Message_AllowPinning', 'Message_AllowStarring'] as const)
    server.data.setSetting(setting, false)
  // Closes the menu again after reading it, so that polling can open it afresh each time.
  const entries = async () => {
    const texts = await (await openMessageMenu(message)).getByRole('menuitem').allTextContents()
    await ann.keyboard.press('Escape')
    return texts
  }
  // Only the first check has to poll: the pin setting was changed before the star setting, so it
  // has arrived once 'Star' is gone.
  await expect.poll(entries).not.toContain('Star')
  expect(await entries()).not.toContain('Pin')
  for (const setting of ['Message_AllowPinning', 'Message_AllowStarring'] as const)
    server.data.setSetting(setting, true)
  await expect.poll(entries).toContain('Star')

  // Beside the sidebar there is no width for both: the panel covers the box that a quote goes into.
  await chooseMessageAction(message, 'Star')
  await ann.setViewportSize({ width: 1000, height: 800 })
  await chooseMessageAction(panel.locator('.message'), 'Quote')
  await panel.waitFor({ state: 'hidden' })
  await ann.locator('.js-input-message:focus').waitFor()
})

test('an old reply is edited from the pinned list, which covers the room', async () => {
  const { open, server } = await startJourney()
  const post = (msg: string, age: number, more = {}) =>
    postMessage(server, { rid: 'id-lunch', msg, u, ts: new Date(Date.now() - age * 1000), ...more })
  // The reply is 100 seconds old and its thread's first message 101. The 70 later messages, aged
  // 70 to 1 seconds, push it far back in the room.
  const { _id } = post('Leek', 100, { tmid: post('Which soup?', 101)._id, pinned: true })
  for (let age = 70; age > 0; age--) post('Hungry', age)
  const author = await open(u.username, '/channel/lunch', { viewport: { width: 700, height: 800 } })

  // The second round looks for the text that the first one wrote, so it also proves that the
  // pinned list follows an edit and can be opened again.
  for (const [before, after] of [
    ['Leek', 'Lentil'],
    ['Lentil', 'Onion'],
  ]) {
    await pressTabButton(author, 'pinned-messages')
    await chooseMessageAction(author.locator('.contextual-bar .message', { hasText: before }), 'Edit')
    const box = author.locator('.js-input-message:focus')
    await expect.poll(() => box.count()).toBe(1)
    expect(await box.inputValue()).toBe(before)
    await box.fill(after)
    await box.press('Enter')
    await expect.poll(() => server.data.messages.findOne(_id)!.msg).toBe(after)
  }
  // Editing must not bring the old reply into the room's own list.
  expect(await author.locator('.messages-box .message', { hasText: 'Onion' }).count()).toBe(0)
})

test('mentions load page by page, and keep arriving after a jump to an old one', async () => {
  const { open, server } = await startJourney()
  for (let n = 0; n < 70; n++) {
    // Number 0 is 70 seconds old and number 69 one second, so number 0 comes last in a list with
    // the newest first.
    postMessage(server, { rid: 'id-lunch', msg: `@ann number ${n}.`, u, ts: new Date(Date.now() - (70 - n) * 1000) })
  }
  const ann = await open('ann', '/channel/lunch')
  await pressTabButton(ann, 'mentions')
  const rows = ann.locator('.contextual-bar .message')
  await expect.poll(() => rows.count()).toBe(50)
  // Reaching the end of the first 50 rows loads the other 20.
  await rows.last().scrollIntoViewIfNeeded()
  await expect.poll(() => rows.count()).toBe(70)

  const entries = (await openMessageMenu(rows.last())).getByRole('menuitem')
  await expect.poll(() => entries.allTextContents()).toEqual(['Jump to message'])
  await entries.click()
  await highlighted(ann, '.messages-box .message', 'number 0.')
  // Posted while the room shows old messages around number 0. The panel must still take it in, as
  // row 71 and at the top.
  postMessage(server, { rid: 'id-lunch', msg: '@ann the newest', u })
  await expect.poll(() => rows.count()).toBe(71)
  expect(await rows.first().textContent()).toContain('the newest')
})

// The first text has a code block, which shows as code. The second has none, so the page falls
// back to the text exactly as typed, tags included.
test.each([
  ['Look:\n```\nif (a < b) go()\n```', 'pre code', 'if (a < b) go()'],
  ['<b>no</b> [code](https://example.com)', '.snippet-page__text', '<b>no</b> [code](https://example.com)'],
])('a notice leads to the page and the download of the snippet %j', async (msg, place, shown) => {
  const { open, server } = await startJourney()
  // The name holds a tag, a space, a slash and a question mark, so it would break a link that is
  // not escaped or a path that is not encoded.
  const snippetName = '<i>a b/c?.txt'
  // Dated 1970, with 50 later messages after it, the snippet is the oldest message here.
  const { _id } = postMessage(server, { rid: 'id-lunch', msg, u, ts: new Date(0), snippeted: true, snippetName })
  for (let n = 0; n < 50; n++) postMessage(server, { rid: 'id-lunch', msg: 'Hungry', u })
  postSystemMessage(server, 'id-lunch', 'message_snippeted', '', u, { snippetId: _id, snippetName })
  const ann = await open('ann', '/channel/lunch')
  const panel = await openPanel(ann, 'snippeted-messages')
  await expect.poll(() => panel.locator('.message').count()).toBe(1)
  await ann.locator('.messages-box').getByRole('link', { name: snippetName }).click()
  await ann.getByRole('heading', { name: snippetName }).waitFor()
  expect(await ann.locator(`.snippet-page ${place}`).textContent()).toContain(shown)
  const download = ann.getByRole('link', { name: 'Download' })
  expect(await download.evaluate(async (link: HTMLAnchorElement) => (await fetch(link.href)).text())).toContain(shown)
})
