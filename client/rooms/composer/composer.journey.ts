/*
 * Drives the message box with key presses in one or more browser pages, and compares what it holds
 * with what the server stores and other users see. `start` supplies the server, its faults and a
 * helper that opens a room ready for typing. Delayed, lost and refused answers show what the box
 * keeps and what it gives back. The order of steps matters, because drafts, messages and faults
 * carry over from one step to the next.
 */
import type { BrowserContextOptions, Page } from 'playwright'
import { expect, test } from 'vitest'
import { joinCodes } from '../../../server/areas/rooms'
import { notAllowed } from '../../../server/core/errors'
import { signIn } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'
import { box, said } from '../../../testing/shownRoom'

const start = async () => {
  const journey = await startJourney()
  /** Logs a user in and opens a room, ready to type. */
  const at = async (username: string, room = 'general') => {
    const page = await journey.open(username, `/channel/${room}`)
    // The keyboard types into whatever has the focus, so the first letters would be lost if the
    // test didn't wait for the box.
    await expect.poll(() => box(page).evaluate((input) => input === document.activeElement)).toBe(true)
    return page
  }
  return { ...journey, at, faults: journey.server.faults }
}

test('a message shows at once, and one that is refused comes back into the box', async () => {
  const { at, server } = await start()
  const ann = await at('ann')
  await ann.keyboard.type('hi there')
  await ann.keyboard.press('Enter')
  // Read once, without polling: the box is emptied by the key press, not by the server's answer.
  expect(await box(ann).inputValue()).toBe('')
  const id = await said(ann, 'hi there').getAttribute('id')
  const ben = await at('ben')
  // Both pages must know the message by the same id.
  expect(await said(ben, 'hi there').getAttribute('id')).toBe(id)

  let refuse!: () => void
  // The method waits for this promise, so the refusal comes after `next` has been typed.
  const refused = new Promise<void>((resolve) => (refuse = resolve))
  server.replaceMethod('sendMessage', async () => {
    await refused
    throw notAllowed()
  })
  // Typing goes to the box wherever the user last clicked.
  await said(ann, 'hi there').click()
  await ann.keyboard.type('never mind')
  await ann.keyboard.press('Enter')
  await ann.keyboard.type('next')
  await said(ann, 'never mind').waitFor()
  refuse()
  await ann.locator('.pn-toast--error').waitFor()
  expect(await said(ann, 'never mind').count()).toBe(0)
  // The refused text is put before what was typed since, on a line of its own.
  expect(await box(ann).inputValue()).toBe('never mind\nnext')
})

/** Follows a link to another room. */
const go = (page: Page, room: string) =>
  page.evaluate((href) => {
    // A clicked link lets the app change the room within the page, where `goto` would load the
    // page anew.
    const link = document.body.appendChild(document.createElement('a'))
    link.href = href
    link.click()
  }, `/channel/${room}`)

test('drafts and pending messages survive a room switch, a disconnect and a reload', async () => {
  const { at, faults, server } = await start()
  const ann = await at('ann')
  // Waits until the message shows exactly once on Ann's page. Whether the server has it is for
  // `arrived` to tell.
  const write = async (text: string) => {
    await ann.keyboard.type(text)
    await ann.keyboard.press('Enter')
    await expect.poll(() => said(ann, text).count()).toBe(1)
  }
  // Returns an unfinished expectation, to be completed with `toBe`. The long timeout leaves time
  // for a new connection.
  const arrived = (msg: string) => expect.poll(() => server.data.messages.find({ msg }).length, { timeout: 15_000 })

  await ann.keyboard.type('uno')
  await go(ann, 'help')
  await said(ann, 'Who can change the topic').waitFor()
  await ann.keyboard.type('due')
  // Each room has its own draft: the reload restores `due` in this one, while `uno` waits in
  // `general`.
  await ann.reload()
  await expect.poll(() => box(ann).inputValue()).toBe('due')
  await go(ann, 'general')
  await expect.poll(() => box(ann).inputValue()).toBe('uno')

  // A draft written in another tab survives closing that tab.
  const opened = ann.waitForEvent('popup')
  // `waitForEvent` was called first, so the popup can't be missed.
  await ann.evaluate(() => open(location.href))
  const tab = await opened
  await expect.poll(() => box(tab).inputValue()).toBe('uno')
  await box(tab).fill('uno, due')
  // Playwright otherwise closes a page without running its `beforeunload` handlers. Here the tab
  // must close as it would for a user.
  await tab.close({ runBeforeUnload: true })
  await expect.poll(() => box(ann).inputValue()).toBe('uno, due')
  await box(ann).fill('uno')

  // A message whose reply was lost is resent, but appears only once.
  faults.set({ method: 'sendMessage', drop: true })
  await ann.keyboard.press('Enter')
  await arrived('uno').toBe(1)
  faults.set({})
  // The server has the message, but Ann's page doesn't know it. After the cut it has to ask again,
  // while `tre` is written without a connection.
  faults.set({ disconnect: 1000 })
  await write('tre')
  await arrived('tre').toBe(1)
  await expect.poll(() => said(ann, 'uno').count()).toBe(1)

  // Text still unsent when the page closes is restored on the next load.
  faults.set({ disconnect: 60_000 })
  // The connection stays down for longer than the reload takes, so this text can't have been sent
  // before the page closes.
  await write('quattro')
  await ann.reload()
  faults.set({})
  await expect.poll(() => box(ann).inputValue(), { timeout: 15_000 }).toBe('quattro')

  // The next page shows the room, and asks for the thread of a draft, before it hears that the login has ended.
  await ann.evaluate(() => localStorage.setItem('messagebox_id-general_id-general-1', 'Half a reply'))
  // Ends the login on the server alone, so that the reloaded page starts out with one that is no
  // longer valid.
  server.credentials.revokeOthers('id-ann', undefined)
  faults.set({ method: 'login', delay: 1000 })
  await ann.reload()
  await ann.locator('[name=pass]').waitFor()
  faults.set({})
  await ann.waitForTimeout(500)
  await signIn(ann, 'ann')
  await expect.poll(() => box(ann).inputValue()).toBe('quattro')

  // Who signs in again hears of what the end of the login has kept from being sent, wherever that was.
  faults.set({ disconnect: 1000 })
  server.credentials.revokeOthers('id-ann', undefined)
  // Sends `quattro` after the login has ended, then leaves the room. The warning must lead back to
  // where the text waits.
  await ann.keyboard.press('Enter')
  await go(ann, 'help')
  await signIn(ann, 'ann')
  await ann.locator('.pn-toast--warning').getByRole('link', { name: 'general' }).click()
  await expect.poll(() => box(ann).inputValue()).toBe('quattro')
})

test('a user edits and deletes their own messages in the box', async () => {
  const { at, faults } = await start()
  const [ann, ben] = [await at('ann'), await at('ben')]
  await ann.keyboard.type('Lunch at nooon?')
  await ann.keyboard.press('Enter')
  await said(ben, 'nooon').waitFor()

  // An edit that was left with its tab does not open under the next words in another, whichever was there first.
  const tab = await ann.context().newPage()
  await tab.goto(ann.url())
  await said(tab, 'nooon').waitFor()
  // In an empty box, ArrowUp opens the user's latest message for editing.
  await box(tab).press('ArrowUp')
  await box(tab).pressSequentially('!')
  // With this script, the new page looks for what others have left.
  await Promise.all([ann.waitForResponse(/recover/), ann.reload()])
  await said(ann, 'nooon').waitFor()
  await tab.close({ runBeforeUnload: true })
  // Plays the user's return to this window.
  await ann.evaluate(() => dispatchEvent(new Event('focus')))
  // Nothing should happen, so there is nothing to poll for. The wait gives an edit that is wrongly
  // restored the time to appear.
  await ann.waitForTimeout(1500)
  expect(await box(ann).inputValue()).toBe('')

  await ann.keyboard.type('half a thought')
  // With a draft in the box, the caret goes to the start first, so that ArrowUp leaves the text
  // and opens the edit.
  await ann.keyboard.press('Home')
  await ann.keyboard.press('ArrowUp')
  expect(await box(ann).inputValue()).toBe('Lunch at nooon?')
  await ann.keyboard.type(' Really?')
  await ann.reload()
  await expect.poll(() => box(ann).inputValue()).toBe('Lunch at nooon? Really?')
  // The first Escape takes back the changes to the message, the second ends the edit and restores
  // the draft from before it.
  await box(ann).press('Escape')
  expect(await box(ann).inputValue()).toBe('Lunch at nooon?')
  await ann.keyboard.press('Escape')
  expect(await box(ann).inputValue()).toBe('half a thought')

  await ann.keyboard.press('Home')
  await ann.keyboard.press('ArrowUp')
  await box(ann).fill('Lunch at noon?')
  // Holding Enter must not also send the restored draft.
  for (let times = 0; times < 3; times++) await ann.keyboard.down('Enter')
  // Until the key goes up, Playwright marks each further `down` as a repeat, and the box doesn't
  // send on those.
  await ann.keyboard.up('Enter')
  expect(await box(ann).inputValue()).toBe('half a thought')
  await said(ben, 'Lunch at noon?').waitFor()

  // A refused edit returns to the box, and the message is unchanged.
  await box(ann).fill('')
  await ann.keyboard.press('ArrowUp')
  // Fails just the edit, so the message was opened as usual and its old text is still in the list.
  faults.set({ method: 'updateMessage', error: 'error-message-editing-blocked' })
  await box(ann).fill('Lunch at one?')
  await ann.keyboard.press('Enter')
  await ann.locator('.pn-toast--error').waitFor()
  expect(await box(ann).inputValue()).toBe('Lunch at one?')
  await said(ann, 'Lunch at noon?').waitFor()

  // Sending an edit with no text asks whether to delete the message. The box shows the old text
  // again while the question is open.
  await box(ann).fill('')
  await ann.keyboard.press('Enter')
  expect(await box(ann).inputValue()).toBe('Lunch at noon?')
  await ann.getByRole('dialog').getByText('Lunch at noon?').waitFor()
  await ann.getByRole('button', { name: 'Yes, delete it!' }).click()
  for (const page of [ann, ben]) await said(page, 'Lunch at noon?').waitFor({ state: 'detached' })
})

test('a user finds a room, reads it and replies', async () => {
  const { at, open } = await start()
  const [ann, ben] = [await open('ann', '/home'), await at('ben', 'lunch')]
  await ann.getByRole('button', { name: 'Search' }).click()
  await ann.keyboard.type('lun')
  await ann.keyboard.press('Enter')
  await said(ann, 'Soup, at half past twelve?').waitFor()
  // Opening the room from the search must move the focus to the box, as the next lines type
  // without a click.
  await expect.poll(() => box(ann).evaluate((input) => input === document.activeElement)).toBe(true)
  await ann.keyboard.type('`$x$ @all` @here :tada: ')
  await ann.keyboard.press('Enter')
  await ann.keyboard.type(':tada: :tada: ')
  await ann.keyboard.press('Enter')

  const answer = said(ben, '@all')
  await answer.waitFor()
  expect(await answer.locator('code').innerText()).toBe('$x$ @all')
  expect(await answer.locator('.mention-link').allInnerTexts()).toEqual(['here'])
  // The first emoji stands among other text and stays small. The other two make up a whole message
  // and are shown big.
  await expect
    .poll(() =>
      ben.locator('.emoji-sprite').evaluateAll((all) => all.map(({ classList }) => classList.contains('big'))),
    )
    .toEqual([false, true, true])
})

test('the box takes what is typed, formatted and pasted, and the list above it stays at its end', async () => {
  const { at } = await start()
  const ann = await at('ann')
  await ann.keyboard.type('very soon')
  // Selects `soon` backwards from the end, so the shortcut puts its marks around that word alone.
  await ann.keyboard.press('Control+Shift+ArrowLeft')
  await ann.keyboard.press('Control+b')
  expect(await box(ann).inputValue()).toBe('very *soon*')
  // The word is still selected, so the button takes the marks off again. Undo must then bring them
  // back, which it can't if the box's value is set by script.
  await ann.getByRole('button', { name: 'bold' }).click()
  expect(await box(ann).inputValue()).toBe('very soon')
  await ann.keyboard.press('Control+z')
  expect(await box(ann).inputValue()).toBe('very *soon*')

  await ann.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await ann.evaluate(() => {
    // The HTML has one `Soup` and the plain text twenty, so the result tells which of the two was
    // pasted.
    const kinds = { 'text/html': '<b>Agenda</b><ul><li>Soup', 'text/plain': `Agenda${'\nSoup'.repeat(20)}` }
    return navigator.clipboard.write([new ClipboardItem(kinds)])
  })
  const height = () => box(ann).evaluate((input) => input.clientHeight)
  // The height with a single line, to compare with that of the 21 pasted ones.
  const before = await height()
  await ann.keyboard.press('Control+a')
  await ann.keyboard.press('Control+v')
  await expect.poll(() => box(ann).inputValue()).toMatch(/^Agenda(\nSoup){20}$/)
  await expect.poll(height).toBeGreaterThan(before * 5)
  // The distance from the lower edge of the last message to the top of the footer. It is negative
  // when the footer covers the message.
  const gap = async () => {
    const [last, foot] = [ann.locator('.shown .message').last(), ann.locator('.shown .footer')]
    const [message, room] = [await last.boundingBox(), await foot.boundingBox()]
    return Math.round(room!.y - message!.y - message!.height)
  }
  await expect.poll(async () => Math.abs(await gap())).toBeLessThan(30)
  // Taken with the box at its new height. The smaller window may change it by less than two
  // pixels.
  const usual = await gap()

  // The space a phone leaves above its keyboard.
  await ann.setViewportSize({ width: 390, height: 360 })
  // Images in the list shrink too, to fractional heights.
  await expect.poll(async () => Math.abs((await gap()) - usual)).toBeLessThan(2)
  const { y, height: shown } = (await box(ann).boundingBox())!
  // The lower edge of the box must lie within the window's 360 pixels.
  expect(y + shown).toBeLessThan(360)
})

test('suggestions follow the typing, and Enter takes one before it sends', async () => {
  const { at } = await start()
  const ann = await at('ann')
  await ann.keyboard.type('@ben')
  // An open list gets the key before the box does: this Enter completes the name and adds a space,
  // and the next one sends.
  await ann.keyboard.press('Enter')
  expect(await box(ann).inputValue()).toBe('@ben ')
  await ann.keyboard.press('Enter')
  await said(ann, 'Ben Brook').last().waitFor()

  // The server also suggests rooms the user has not joined.
  await ann.keyboard.type('#ran')
  await ann.getByRole('option', { name: 'random' }).waitFor()
  await ann.keyboard.press('Tab')
  expect(await box(ann).inputValue()).toBe('#random ')
  await box(ann).fill('')
  // Neither a lone colon nor `:3` may open a list that would take the Enter.
  for (const text of ['Bonjour :', 'Miaow :3']) {
    await ann.keyboard.type(text)
    await ann.keyboard.press('Enter')
    await said(ann, text).waitFor()
  }

  await ann.keyboard.type('See #general')
  await ann.getByRole('option', { name: 'general' }).waitFor()
  // The button sends while the list is still open, so the list has to close without a key press.
  await ann.getByRole('button', { name: 'Send', exact: true }).click()
  await expect.poll(() => ann.locator('.message-popup').count()).toBe(0)
})

test('others see who is typing, until the message arrives or the user leaves', async () => {
  const { at } = await start()
  const ann = await at('ann')
  await ann.clock.install()
  // From here time stands still unless the test moves it, so no typing notice runs out by itself.
  await ann.clock.pauseAt(Date.now() + 10_000)
  const line = ann.locator('.pn-message-box__typing')
  // What others do is shown with the next frame.
  const shown = () => ann.clock.runFor(20).then(() => line.textContent())
  const others = await Promise.all(['ben', 'cy', 'dee', 'eve', 'admin'].map((name) => at(name)))
  // They type one after another, in the order in which the line is expected to name them.
  for (const page of others) {
    await page.keyboard.type('x')
    await expect.poll(shown).toMatch(/typing/)
  }
  // Five people are more than the four that the line names by default, so it stops after three.
  await expect.poll(shown).toMatch(/^Ben Brook, Cy Cole, Dee Diaz and others are typing$/)
  // Sending a message ends the typing of everybody but Ben.
  for (const page of others.slice(1)) await page.keyboard.press('Enter')
  await expect.poll(shown).toBe('Ben Brook is typing')
  await ann.keyboard.type('me too')
  // Her own typing changes the wording, but adds no name.
  expect(await line.textContent()).toBe('Ben Brook is also typing')
  // Ben's page closes without sending his text, so only time removes his name: it is still there
  // after 14 seconds and gone after 15.
  await others[0].close()
  await ann.clock.fastForward(14_000)
  expect(await line.textContent()).toBe('Ben Brook is also typing')
  await ann.clock.fastForward(1000)
  await expect.poll(() => line.textContent()).toBe('')
})

const phone: BrowserContextOptions = {
  viewport: { width: 390, height: 780 },
  isMobile: true,
  hasTouch: true,
  userAgent: 'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 Chrome/130 Mobile Safari/537.36',
}

// Each row gives the preference, the device, the key that sends and the key that breaks the line.
// With `alternative`, a plain Enter breaks the line and one with a modifier sends. On the phone,
// `desktop` leaves no key for sending in this table, so the button is tapped.
test.each([
  ['normal', {}, 'Enter', 'Shift+Enter'],
  ['alternative', {}, 'Control+Enter', 'Enter'],
  ['desktop', phone, undefined, 'Enter'],
])('the send and newline keys follow the preference: %s', async (sendOnEnter, device, sends, breaks) => {
  const { open, server } = await startJourney()
  // Set before the page is opened, so that it loads with this preference.
  server.data.users.update('id-ann', { $set: { settings: { preferences: { sendOnEnter } } } })
  const ann = await open('ann', '/channel/general', device)
  await box(ann).click()
  await ann.keyboard.type('eins')
  await ann.keyboard.press(breaks)
  await ann.keyboard.type('zwei')
  expect(await box(ann).inputValue()).toBe('eins\nzwei')

  // This Enter confirms an IME composition.
  await box(ann).dispatchEvent('keydown', { key: 'Enter', ctrlKey: sends === 'Control+Enter', isComposing: true })
  expect(await box(ann).inputValue()).toBe('eins\nzwei')

  if (sends) await ann.keyboard.press(sends)
  else await ann.getByRole('button', { name: 'Send' }).tap()
  await said(ann, 'zwei').waitFor()
  // There is no click before this, so sending must leave the focus in the box, even when the
  // button was tapped.
  await ann.keyboard.type('still here')
  expect(await box(ann).inputValue()).toBe('still here')
})

test('commands and reactions typed in the box are run, not posted', async () => {
  const { at, server } = await start()
  const ann = await at('ann')
  const ben = await at('ben')
  const send = async (text: string) => {
    // Enters the whole text in one input event without key presses, which also keeps the very long
    // one quick.
    await ann.keyboard.insertText(text)
    await ann.keyboard.press('Enter')
  }
  const last = () => expect.poll(() => server.data.messages.find({}, { sort: { ts: -1 }, limit: 1 })[0])

  await send('/shrug whatever')
  await said(ben, 'whatever ¯\\_(ツ)_/¯').waitFor()
  await send('+:tada:')
  await last().toMatchObject({ reactions: { ':tada:': { usernames: ['ann'] } } })

  // A failed command shows an error and keeps the text.
  await send('/usr/bin is full')
  await said(ann, 'No such command').waitFor()
  expect(await box(ann).inputValue()).toBe('/usr/bin is full')
  await box(ann).fill('')
  // A text that is too long brings up a question. After "No" it must be back with all its 5001
  // characters, none cut off.
  await send('x'.repeat(5001))
  await ann.getByRole('button', { name: 'No', exact: true }).click()
  await expect.poll(async () => (await box(ann).inputValue()).length).toBe(5001)
  await box(ann).fill('')

  await said(ann, 'whatever').focus()
  // Tab past the reaction and any feature buttons to the menu.
  const isAtMenu = () => ann.locator('.message-actions__menu:focus').count()
  // The limit of ten stops lets the test fail if the menu can't be reached, instead of going round
  // forever.
  for (let stop = 0; stop < 10 && !(await isAtMenu()); stop++) await ann.keyboard.press('Tab')
  await ann.keyboard.press('Enter')
  // The next letter would go astray if the menu had not taken the focus yet.
  await expect.poll(() => ann.locator('[role=menuitem]:focus').count()).toBe(1)
  // The letter moves to the item that starts with it, which is `Quote`.
  await ann.keyboard.press('q')
  await ann.keyboard.press('Enter')
  await send('indeed')
  // The quote goes along as an attachment, and its preview leaves the box once the message is
  // sent.
  await last().toMatchObject({ attachments: [{ text: 'whatever ¯\\_(ツ)_/¯' }] })
  await expect.poll(() => ann.locator('.reply-preview').count()).toBe(0)
})

test('a user who may not write sees why, and one who may join can join', async () => {
  const { open, server, at } = await start()
  const { data } = server
  const foot = (page: Page) => page.locator('.room-container.shown .pn-message-box')
  // Each room gets its own obstacle: the conversation with Ben is blocked, `lunch` is archived and
  // `random` asks for a code.
  data.subscriptions.update({ rid: 'id-annid-ben' }, { $set: { blocker: true } })
  data.rooms.update('id-lunch', { $set: { archived: true } })
  data.rooms.update('id-random', { $set: { joinCodeRequired: true } })
  joinCodes(server).set('id-random', 'sesame')
  data.permissions.update('preview-c-room', { $set: { roles: [] } })

  const ann = await open('ann', '/direct/ben')
  await foot(ann).getByText('This room is blocked').waitFor()
  // `lunch` is read only because it was archived above, while `news` is so without any change made
  // here.
  for (const room of ['lunch', 'news']) {
    await go(ann, room)
    await foot(ann).getByText('This room is read only').waitFor()
  }
  await go(ann, 'random')
  const code = foot(ann).getByLabel('Password')
  // A wrong code gives an error but leaves the field in place for another try.
  await code.fill('abracadabra')
  await code.press('Enter')
  await ann.locator('.pn-toast--error').waitFor()
  await code.fill('sesame')
  await code.press('Enter')
  await said(ann, 'Found an umbrella').waitFor()

  // The guest needs both settings, one to read the room without a login and one to write in it.
  data.settings.update('Accounts_AllowAnonymousRead', { $set: { value: true } })
  data.settings.update('Accounts_AllowAnonymousWrite', { $set: { value: true } })
  const guest = await open(undefined, '/channel/general')
  await guest.getByRole('button', { name: 'Or talk as anonymous' }).click()
  await box(guest).fill('Hello from outside')
  await guest.getByRole('button', { name: 'Send' }).click()
  await said(await at('ben'), 'Hello from outside').waitFor()
})
