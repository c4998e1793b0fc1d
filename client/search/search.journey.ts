/*
 * Drives the search panel in a browser against a test server, from typing to the jump into a room.
 * Each test starts a journey of its own, seeds messages straight into the server and opens pages
 * as a user. Slow or failing replies come from `server.faults`, `server.replaceMethod` or a
 * delayed route, so that the order of events is under the test's control.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import type { Server } from '../../server/core/server'
import { accessibilityFaults } from '../../testing/accessibility'
import { startJourney } from '../../testing/journey'
import { chooseMessageAction } from '../../testing/messageMenu'
import { highlighted, said } from '../../testing/shownRoom'
import { pressTabButton } from '../../testing/tabButtons'

const u = { _id: 'id-ben', username: 'ben' }

/**
 * Dates the messages one second apart with the last one newest: of 25 texts, number 0 is 25
 * seconds old and number 24 one second.
 */
const say = (server: Server, rid: string, texts: string[]) =>
  texts.map((msg, n) => postMessage(server, { rid, msg, u, ts: new Date(Date.now() - (texts.length - n) * 1000) }))

const numbered = (text: string, length: number) => Array.from({ length }, (_, n) => `${text} ${n}`)

test('results fill the panel and page on, name their room, and open there', async () => {
  const { open, server } = await startJourney()
  // The fillers are newer than the matches, so a jump has to reach back past 60 messages.
  say(server, 'id-lunch', [...numbered('zucchini', 35), ...numbered('filler', 60)])
  const ann = await open('ann', '/channel/news')
  // On a slow line the first text is typed before the code for its results is there.
  await ann.route('**/assets/DefaultResults-*.js', async (route) => {
    // Holds back the code of the result view, for which the scope waits before it sends the
    // search.
    await new Promise((resolve) => setTimeout(resolve, 1000))
    await route.continue()
  })
  await pressTabButton(ann, 'parlonet-search')
  const panel = ann.locator('.shown .contextual-bar')
  const rows = panel.locator('.message')
  await panel.getByRole('combobox').fill('zucchini')
  await expect
    .poll(async () => {
      // Each poll scrolls to the end again, since every longer list moves the end further down.
      await panel.locator('.pn-list__scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
      return rows.count()
    })
    .toBe(35)
  expect(await rows.last().locator('.found-in').textContent()).toBe('lunch')
  expect(await accessibilityFaults(ann, '.contextual-bar')).toEqual([])

  // The matches are all in lunch while news is open, so they vanish without the global search and
  // return with it.
  await panel.getByText('Global search').click()
  await panel.getByText('No results found').waitFor()
  await panel.getByText('Global search').click()
  await chooseMessageAction(rows.filter({ hasText: 'zucchini 30' }), 'Jump to message')
  await highlighted(ann, '.messages-box .message', 'zucchini 30')
  const found = said(ann, 'zucchini 30')
  // The message must come to rest well inside the view, with its top between 250 and 450 pixels,
  // and not merely be loaded.
  await expect.poll(async () => Math.abs((await found.boundingBox())!.y - 350)).toBeLessThan(100)
})

test('on a phone a jump within the room closes the panel that covers it', async () => {
  const { open, server } = await startJourney()
  say(server, 'id-lunch', ['zucchini', ...numbered('filler', 60)])
  // At this width the panel lies over the room, which is the case that `closeIfCovering` acts on.
  const ann = await open('ann', '/channel/lunch', { viewport: { width: 390, height: 780 } })
  await pressTabButton(ann, 'parlonet-search')
  const panel = ann.locator('.shown .contextual-bar')
  await panel.getByRole('combobox').fill('zucchini')
  await chooseMessageAction(panel.locator('.message'), 'Jump to message')
  await highlighted(ann, '.messages-box .message', 'zucchini')
  expect(await panel.count()).toBe(0)
})

test('a result from another room takes a reaction, goes when deleted, and its replies lead into that room', async () => {
  const { open, server } = await startJourney()
  const [parent, soup] = say(server, 'id-lunch', ['zucchini', 'zucchini soup'])
  // The reply gives its parent the "1 reply" button that is pressed at the end.
  postMessage(server, { rid: 'id-lunch', msg: 'Again?', u, tmid: parent._id })
  // Ben's reaction is there first, so a click on it by ann has to raise the count to 2.
  server.data.messages.update(parent._id, { $set: { reactions: { ':shipped:': { usernames: ['ben'] } } } })
  const ann = await open('ann', '/channel/news')
  await pressTabButton(ann, 'parlonet-search')
  await ann.locator('#message-search').fill('zucchini')
  await ann.locator('.message.search .reactions .emoji[style*="emoji-custom/shipped"]').click()
  await ann.locator('.message.search .reactions .selected .reaction-count', { hasText: '2' }).waitFor()
  const deleted = ann.locator('.message.search', { hasText: 'soup' })
  // The row must be seen before the event is sent, or its absence afterwards would prove nothing.
  await deleted.waitFor()
  server.notifyRoom('id-lunch', 'deleteMessage', { _id: soup._id })
  await deleted.waitFor({ state: 'detached' })
  // The edit falls into a broken connection, so it is the search repeated on reconnecting that has
  // to bring the new text.
  server.faults.set({ disconnect: 0 })
  server.data.messages.update(parent._id, { $set: { msg: 'zucchini, edited during a cut' } })
  await ann.locator('.message.search', { hasText: 'edited during a cut' }).waitFor()
  await ann.locator('.message.search').getByRole('button', { name: '1 reply' }).click()
  await ann.waitForURL('**/channel/lunch*')
  await ann.locator('.shown .messages-box .message', { hasText: 'zucchini' }).first().waitFor()
})

test('a late reply does not replace a newer one, and a failed search can be repeated', async () => {
  const { open, server } = await startJourney()
  const [slow, quick] = say(server, 'id-lunch', ['slow', 'quick'])
  // Replaced by the real resolver once the server receives the slow search; until then a call does
  // nothing.
  let answerSlow = () => {}
  server.replaceMethod('parlonetSearch.search', async (text) => {
    if (text === 'slow') await new Promise<void>((resolve) => (answerSlow = resolve))
    // Any text but "slow" gets the quick message, which is why the retry of "again" also ends with
    // a row.
    return { message: { docs: [text === 'slow' ? slow : quick] } }
  })
  const ann = await open('ann', '/channel/lunch')
  await pressTabButton(ann, 'parlonet-search')
  const panel = ann.locator('.shown .contextual-bar')
  const search = async (text: string) => {
    await panel.getByRole('combobox').fill(text)
    await ann.keyboard.press('Enter')
  }
  await search('slow')
  // Enter trims the text, so the spaces do not reach the server.
  await search(' quick ')
  await panel.locator('.message').waitFor()
  answerSlow()
  // This one travels behind the late reply.
  await new Promise(setImmediate)
  say(server, 'id-lunch', ['afterwards'])
  await ann.locator('.messages-box').getByText('afterwards').waitFor()
  // The later message has arrived by now, and the slow reply before it, so a single row shows that
  // the reply was ignored and not just still on its way.
  expect(await panel.locator('.message .body').allTextContents()).toEqual(['quick'])

  server.faults.set({ method: 'parlonetSearch.search', error: 500 })
  await search('again')
  await ann.getByText('Search request failed').waitFor()
  server.faults.set({})
  await panel.getByRole('button', { name: 'Retry' }).click()
  await panel.locator('.message').waitFor()

  // The first press closes the open panel, so that the second one has to ask for the provider
  // again and meets the fault.
  await pressTabButton(ann, 'parlonet-search')
  server.faults.set({ method: 'parlonetSearch.getProvider', error: 500 })
  await pressTabButton(ann, 'parlonet-search')
  await panel.getByText('Current Search Provider is not active').waitFor()
})

test('Chatpal suggests, marks the matches, and pages by number', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('Search_Provider', 'chatpalProvider')
  server.replaceMethod('parlonetSearch.suggest', () => [{ text: 'Help', type: 'link' }, { text: 'zucchini' }])
  say(server, 'id-lunch', numbered('<b>zucchini</b>', 25))
  const ann = await open('ann', '/channel/news')
  await pressTabButton(ann, 'parlonet-search')
  const panel = ann.locator('.shown .contextual-bar')

  await panel.getByRole('combobox').fill('zu')
  await panel.getByRole('option', { name: 'Help' }).click()
  await panel.getByRole('listbox').waitFor({ state: 'detached' })
  // The link suggestion gives no text to search for, so the list closes while the greeting stays.
  expect(await panel.getByText('Enjoy your search!').count()).toBe(1)
  await ann.mouse.move(0, 0)
  await ann.keyboard.type('c')
  await panel.getByRole('option', { name: 'zucchini' }).waitFor()
  // With nothing highlighted, ArrowUp wraps to the last of the two options: (0 - 1 + 2) % 2 = 1.
  // Had the second been highlighted already, it would move to "Help".
  await ann.keyboard.press('ArrowUp')
  await panel.getByRole('option', { name: 'zucchini Search' }).waitFor()
  await ann.keyboard.press('Enter')
  const first = panel.locator('.chatpal-entry p').first()
  // The tags of the message must appear as plain text, while the `em` around the match is real
  // markup. Number 24 is the newest message.
  expect(await first.textContent()).toBe('<b>zucchini</b> 24')
  expect(await first.locator('em').textContent()).toBe('zucchini')
  expect(await accessibilityFaults(ann, '.contextual-bar')).toEqual([])

  await panel.getByRole('button', { name: 'More' }).click()
  await panel.getByText('Found 25 results').waitFor()
  for (const page of [2, 3]) {
    await panel.getByRole('button', { name: 'Next' }).click()
    await panel.getByText(`Page ${page} of 3`).waitFor()
  }
  // The last page offers no way forward.
  expect(await panel.locator('.chatpal-pages button').allTextContents()).toEqual(['Previous'])
  await panel.getByRole('link', { name: 'Jump' }).last().click()
  // The newest come first, so the last link belongs to number 0. The closing tag in the text keeps
  // 10 and 20 from matching.
  await highlighted(ann, '.messages-box .message', '</b> 0')
})

test('an administrator reads the sanitised terms and gets a Chatpal key', async () => {
  const { open, server } = await startJourney()
  server.replaceMethod('chatpalUtilsGetTaC', () => '<b onclick="alert(1)">Terms</b>')
  const admin = await open('admin', '/admin/chatpal')
  // The harmless tag survives and its event handler is gone.
  await expect.poll(() => admin.locator('#chatpal-tac').innerHTML()).toBe('<b>Terms</b>')
  await admin.getByLabel('Email Address').fill('admin@example.com')
  // Without this tick `findMistake` would name the unread terms as the reason.
  await admin.getByText('I have read the terms').click()
  await admin.getByRole('button', { name: 'Create Key' }).click()
  expect(await admin.locator('.chatpal-admin code').textContent()).toMatch(/^\w{10,}$/)
  // A second request for the same address is refused, and the page has to show the server's
  // reason.
  await admin.getByRole('button', { name: 'Create Key' }).click()
  await admin.getByText('Username already exists').waitFor()
  server.faults.set({ method: 'chatpalUtilsCreateKey', error: 'error-not-allowed' })
  await admin.getByRole('button', { name: 'Create Key' }).click()
  await admin.getByText('Not allowed').waitFor()
})
