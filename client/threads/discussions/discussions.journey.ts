/*
 * Walks through discussions in a browser against a test server, starting one from a message, from
 * the sidebar and from the box of a room on a phone. The tests act as one or two users and partly
 * read the server's data to see what was stored. In the long first test the steps build on each
 * other: the room made in the dialog is the one that the sidebar, the tab and the menu are checked
 * with.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { chooseMessageAction, openMessageMenu } from '../../../testing/messageMenu'
import { box } from '../../../testing/shownRoom'
import { pressTabButton } from '../../../testing/tabButtons'

const sectionOf = (page: Page) =>
  page.locator('.rooms-list > div', { has: page.getByRole('heading', { name: 'Discussions' }) })

const row = (page: Page, text: string) => page.locator('.shown .room .message', { hasText: text })

test('a discussion started from a message is made once, and shows in the sidebar, its parent room and the tab', async () => {
  const { open, server } = await startJourney()
  // 19 characters ten times make 190, more than the 140 that the dialog takes over as the name.
  const text = 'Lunch on the roof? '.repeat(10)
  // Ben is the author, so Ann starts a discussion from someone else's message, and Ben is the
  // fixed entry among the invited users.
  const origin = postMessage(server, { rid: 'id-lunch', msg: text, u: server.data.users.findOne('id-ben')! })
  // Without this preference Ben's sidebar would have no discussion section to check further down.
  server.data.users.update('id-ben', { $set: { 'settings.preferences.sidebarShowDiscussion': true } })
  const [ann, ben] = await Promise.all([open('ann', '/channel/lunch'), open('ben', '/channel/lunch')])
  await pressTabButton(ben, 'discussions')
  await ben.getByText('No discussions yet').waitFor()

  await chooseMessageAction(row(ann, 'Lunch on the roof?'), 'Start a Discussion')
  const dialog = ann.getByRole('dialog')
  const name = dialog.getByLabel('Discussion name')
  const create = dialog.locator('[type=submit]')
  // Seven repeats make 133 characters, so the name ends 7 characters into the eighth, with "Lunch
  // o".
  expect(await name.inputValue()).toBe(text.slice(0, 140))
  expect(await name.evaluate((input) => input === document.activeElement)).toBe(true)
  expect(await dialog.getByLabel('Parent channel').inputValue()).toBe('lunch')
  await name.fill(' ')
  expect(await create.isDisabled()).toBe(true)
  await name.fill('The roof')

  const users = dialog.getByRole('combobox', { name: 'Invite Users' })
  // Backspace in the empty field must not remove Ben, who is fixed. The two tags counted below are
  // Ben and cy.
  await users.press('Backspace')
  await users.fill('cy')
  await dialog.getByRole('option', { name: '@cy' }).click()
  await expect.poll(() => dialog.locator('.pn-tags__tag').count()).toBe(2)
  await dialog.getByLabel('Your message').fill('Who has the key?')
  expect(await accessibilityFaults(ann, '.pn-modal')).toEqual([])

  // The Escape key and a click beside the dialog must both ask first, and Cancel must leave the
  // text as it was.
  for (const leave of [() => ann.keyboard.press('Escape'), () => ann.mouse.click(5, 5)]) {
    await leave()
    await ann.getByText('What you have written here will be lost').waitFor()
    // Else an Enter would answer the form.
    await ann.locator('.js-confirm:focus').waitFor()
    await ann.getByRole('button', { name: 'Cancel' }).click()
    expect(await dialog.getByLabel('Your message').inputValue()).toBe('Who has the key?')
  }

  // After a refused call the dialog must stay open with its values, since the same form is sent
  // again below.
  server.faults.set({ method: 'createDiscussion', error: 'error-not-allowed' })
  await create.click()
  await ann.getByText('Not allowed').waitFor()
  expect(await name.inputValue()).toBe('The roof')
  // The delay leaves time for the second click and for more typing while the call is still
  // running. The double click must make one room only, which the empty rest of the search by prid
  // shows.
  server.faults.set({ method: 'createDiscussion', delay: 1000 })
  await create.dblclick()
  await dialog.getByLabel('Your message').pressSequentially(' I have')
  // The question goes with the form.
  await ann.keyboard.press('Escape')
  await ann.locator('.shown .message', { hasText: 'Who has the key?' }).waitFor()
  expect([await dialog.count(), await box(ann).inputValue()]).toEqual([0, 'I have'])
  const [room, ...others] = server.data.rooms.find({ prid: 'id-lunch' })
  expect(others).toEqual([])
  // Only cy was picked by hand: Ann created the room, and Ben is there as the author of the
  // message.
  expect(
    server.data.subscriptions
      .find({ rid: room._id })
      .map(({ u }) => u.username)
      .sort(),
  ).toEqual(['ann', 'ben', 'cy'])

  await sectionOf(ben).getByText('The roof').waitFor()
  // The one message counted is the first message from the dialog.
  await ben.locator(`[id="${origin._id}"]`).getByRole('button', { name: '1 message' }).waitFor()
  await openMessageMenu(row(ben, 'Lunch on the roof?'))
  // Waits until the menu is drawn, as the count of 0 on the next line would also hold for a menu
  // that isn't there yet.
  await ben.getByRole('menuitem', { name: 'Copy' }).waitFor()
  expect(await ben.getByRole('menuitem', { name: 'Start a Discussion' }).count()).toBe(0)
  await ben.keyboard.press('Escape')
  // The same message is on the page twice. The prefix picks the row in the tab, while the row in
  // the room has the bare id.
  await ben.locator(`[id="discussions-${origin._id}"]`).getByRole('button', { name: '1 message' }).click()
  await ben.waitForURL(`**/channel/${room.name}`)

  // Started inside a discussion, the next one gets the same parent.
  await chooseMessageAction(row(ann, 'Who has the key?'), 'Start a Discussion')
  expect(await dialog.getByLabel('Parent channel').inputValue()).toBe('lunch')

  // Switching discussions off removes the section, but the room must still be listed elsewhere in
  // the sidebar.
  server.data.settings.update('Discussion_enabled', { $set: { value: false } })
  await sectionOf(ben).waitFor({ state: 'detached' })
  await ben.locator('.rooms-list').getByText('The roof').waitFor()
})

test('from the sidebar the parent is searched for, and the name is announced there as text', async () => {
  const { open } = await startJourney()
  const ann = await open('ann', '/home')
  await ann.locator('.sidebar__content').getByRole('button', { name: 'Create new' }).click()
  await ann.getByRole('menuitem', { name: 'Discussion' }).click()
  const parent = ann.getByRole('combobox', { name: 'Parent channel' })
  await parent.waitFor()
  // Typed into the page and not into a field, so this works only if the search has the focus. The
  // capitals must still find "lunch".
  await ann.keyboard.type('LUN')
  await ann.getByRole('option', { name: '#lunch' }).click()
  await ann.getByText('You are creating a discussion in "lunch"').waitFor()
  await ann.getByLabel('Discussion name').fill('<b>Soup</b> & bread')
  const create = ann.getByRole('dialog').getByRole('button', { name: 'Create', exact: true })
  // Backspace in the empty search removes the chosen parent, so the form is incomplete again
  // although the name is filled in.
  await parent.press('Backspace')
  expect(await create.isDisabled()).toBe(true)
  await parent.fill('lunch')
  await ann.getByRole('option', { name: 'lunch' }).click()
  await create.click()
  await ann.locator('.shown .pn-header--room').getByText('<b>Soup</b> & bread').waitFor()

  await ann.locator('.rooms-list').getByRole('link', { name: 'lunch' }).click()
  const notice = ann.locator('.shown .discussion-created')
  // The tags must be part of the text. Drawn as markup, they would be missing from textContent.
  expect((await notice.locator('.body').textContent())?.trim()).toBe('<b>Soup</b> & bread')
  await notice.getByRole('button', { name: 'No messages yet' }).waitFor()

  await box(ann).pressSequentially('See #sou')
  await ann.getByRole('option', { name: '<b>Soup</b> & bread' }).waitFor()
  // The first Enter takes the suggested room, the second sends the message.
  await ann.keyboard.press('Enter')
  await ann.keyboard.press('Enter')
  // Ben isn't in the discussion.
  for (const page of [ann, await open('ben', '/channel/lunch')])
    await row(page, 'See').getByText('#<b>Soup</b> & bread', { exact: true }).waitFor()
  await chooseMessageAction(notice, 'Delete')
  await ann.getByRole('button', { name: 'Yes, delete it!' }).click()
  await ann.getByText('Your entry has been deleted.').waitFor()
})

test("on a phone the button under the room's box starts a discussion in that room", async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/lunch', { viewport: { width: 390, height: 780 } })
  await ann.locator('.shown .pn-message-box').getByRole('button', { name: 'Discussion' }).click()
  await ann.getByLabel('Discussion name').fill('Soup')
  // Enter in the name field sends the form: the parent comes from the room, so the name was all
  // that it lacked.
  await ann.keyboard.press('Enter')
  await ann.locator('.shown .pn-header--room').getByText('Soup').waitFor()
  expect(server.data.rooms.findOne({ fname: 'Soup' })?.prid).toBe('id-lunch')
})
