/*
 * Drives the member list and the user card in real browser pages, against a server that each test
 * starts for itself. Tests change the server's data directly, or make its methods fail or wait,
 * and then check what the pages show. Where several people take part, each has a page of their
 * own, so one can see what another's action does. The steps of a test build on one another and
 * can't be reordered freely.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import { addMember } from '../../server/chat/rooms'
import { createUser } from '../../server/chat/users'
import { accessibilityFaults } from '../../testing/accessibility'
import { startJourney } from '../../testing/journey'
import { pressTabButton } from '../../testing/tabButtons'

const panelOf = (page: Page) => page.locator('.contextual-bar')
/**
 * Matches the whole attribute and not the text, so `m1` doesn't find the row of `m10` as well.
 */
const rowOf = (page: Page, username: string) =>
  page.locator('.pn-member-list__user', { has: page.locator(`[data-username="${username}"]`) })

const openMembers = (page: Page) => pressTabButton(page, 'members-list')
const openMenuOf = (page: Page, username: string) => rowOf(page, username).locator('.pn-tool').click()
/**
 * The menu item is looked up on the page and not inside the row. The name must be exact, as `Mute
 * user` would otherwise also match `Unmute user`.
 */
const choose = async (page: Page, username: string, action: string) => {
  await openMenuOf(page, username)
  await page.getByRole('menuitem', { name: action, exact: true }).click()
}

test('250 online members come a hundred at a time, and a change of presence touches one row', async () => {
  const { open, server } = await startJourney()
  const room = server.data.rooms.findOne({ name: 'design' })!
  // Together with the three who are online in the room already, these make the 250 expected below.
  for (let i = 0; i < 247; i++) {
    addMember(server, createUser(server, { username: `m${i}`, name: `Member ${i}`, status: 'online' }), room)
  }
  const ann = await open('ann', '/group/design')
  const rows = ann.locator('.pn-member-list__user')
  const more = ann.getByRole('button', { name: 'Show more' })
  await openMembers(ann)
  await ann.getByText('Showing: 100, Online: 250, Total: 250').waitFor()
  // `count()` doesn't wait, so the text above has to be there first.
  expect(await rows.count()).toBe(100)
  // Their presence is yet to load.
  expect(await rows.getByRole('img', { name: 'Offline' }).count()).toBe(0)

  // The failed request asked for 100 + 100 members, and Retry repeats that limit, hence the 200
  // rows. The fault must be lifted before the click.
  server.faults.set({ method: 'getUsersOfRoom', error: 'error-not-allowed' })
  await more.click()
  await ann.getByRole('button', { name: 'Retry' }).waitFor()
  server.faults.set({})
  await ann.getByRole('button', { name: 'Retry' }).click()
  await expect.poll(() => rows.count()).toBe(200)
  // The filter finds only who is here.
  await ann.getByRole('searchbox').fill('m99')
  // `m99` exists on the server but isn't among the 200 loaded members.
  expect(await rows.count()).toBe(0)
  // This asks for 200 + 100; only 250 come, so the page isn't full and the button goes.
  await more.click()
  await rowOf(ann, 'm99').waitFor()
  expect(await more.count()).toBe(0)
  await ann.getByRole('searchbox').fill('')
  await expect.poll(() => rows.count()).toBe(250)

  // Not a valid pattern, so the filter keeps the whole list.
  await ann.getByRole('searchbox').fill('(')
  expect(await rows.count()).toBe(250)
  // Matches `m10` to `m19` whatever the case. The totals stay, since only the loaded rows are
  // filtered.
  await ann.getByRole('searchbox').fill('^M1.$')
  await ann.getByText('Showing: 10, Online: 250, Total: 250').waitFor()
  // Their presence loads once they are in view.
  await expect.poll(() => rows.getByRole('img', { name: 'Online' }).count()).toBe(10)

  // Collects the rows in which anything changes. The set stays in the page, and the handle reads
  // it later. The search starts at the parent because a text node has no `closest`; a change to
  // the list itself adds `null`, which would count as one more.
  const touched = await ann.locator('.pn-member-list ul').evaluateHandle((list) => {
    const rows = new Set<Element | null>()
    new MutationObserver((changes) => {
      for (const { target } of changes) rows.add(target.parentElement!.closest('li'))
    }).observe(list, { subtree: true, attributes: true, childList: true, characterData: true })
    return rows
  })
  server.data.users.update({ username: 'm12' }, { $set: { status: 'busy' } })
  // The change must have arrived before the touched rows are counted.
  await rowOf(ann, 'm12').locator('.pn-bullet--busy').waitFor()
  expect(await touched.evaluate((rows) => rows.size)).toBe(1)

  // With all users listed, the number online comes from a second request, so the two totals
  // differ: 249 and 250.
  server.data.users.update({ username: 'm13' }, { $set: { status: 'offline' } })
  await ann.getByLabel('Status').selectOption('All users')
  await ann.getByText('Online: 249, Total: 250').waitFor()
  await ann.getByLabel('Status').selectOption({ index: 0 })
  // One short of a full page: 99 rows for a limit of 100 mean the end, although the total still
  // says 250.
  const records = server.data.users.find({}, { limit: 99 })
  server.replaceMethod('getUsersOfRoom', () => ({ records, total: 250 }))
  await ann.getByRole('searchbox').fill('')
  await ann.getByLabel('Status').selectOption('All users')
  await expect.poll(() => rows.count()).toBe(99)
  expect(await more.count()).toBe(0)
})

test('an owner mutes, promotes, removes and adds; the member sees each at once and is offered none of it', async () => {
  const { open, server } = await startJourney()
  const [ann, cy] = await Promise.all([open('ann', '/group/design'), open('cy', '/group/design')])
  await Promise.all([openMembers(ann), openMembers(cy)])
  await openMenuOf(cy, 'ben')
  // Entries that mention a call are left out of the comparison.
  const offered = cy.getByRole('menuitem').filter({ hasNotText: 'call' })
  expect(await offered.allTextContents()).toEqual(['Conversation', 'Ignore'])
  await cy.getByRole('menuitem', { name: 'Ignore' }).click()
  await rowOf(cy, 'ben').getByText('(Ignored)').waitFor()
  expect(await cy.getByRole('button', { name: 'Add users' }).count()).toBe(0)

  // The effect is checked on cy's page: muting removes the message box, and unmuting brings it
  // back without a reload.
  await choose(ann, 'cy', 'Mute user')
  await ann.getByRole('button', { name: 'Yes, mute user' }).click()
  await cy.locator('.footer textarea').waitFor({ state: 'detached' })
  await ann.keyboard.press('Escape')
  await choose(ann, 'cy', 'Unmute user')
  await cy.locator('.footer textarea').waitFor()

  await choose(ann, 'cy', 'Set as moderator')
  // The button that a plain member lacked above appears as soon as cy is a moderator.
  await panelOf(cy).getByRole('button', { name: 'Add users' }).waitFor()

  await choose(ann, 'cy', 'Remove from room')
  await ann.getByRole('button', { name: 'Yes, remove user' }).click()
  await cy.waitForURL('**/home')
  await rowOf(ann, 'cy').waitFor({ state: 'detached' })
  await ann.keyboard.press('Escape')

  await ann.route(/InviteUsers/, (route) => setTimeout(() => route.continue(), 500))
  await panelOf(ann).getByRole('button', { name: 'Add users' }).click()
  await ann.keyboard.type('C ')
  await panelOf(ann).locator('[role=combobox]:focus').waitFor()
  await ann.keyboard.type('Y!')
  expect(await ann.locator('.footer textarea').inputValue()).toBe('')
  await ann.getByRole('option', { name: '@cy' }).click()
  const add = panelOf(ann).getByRole('button', { name: 'Add', exact: true })
  // With this fault the button is expected to stay disabled after the click, while the adding
  // itself still reaches cy, whose link to the room comes back.
  server.faults.set({ method: 'addUsersToRoom', drop: true })
  await add.click()
  expect(await add.isDisabled()).toBe(true)
  await cy.getByRole('link', { name: 'design' }).waitFor()
})

test('a mention opens the card, on which only the newest answer shows; a phone closes it with the room', async () => {
  const { open, server } = await startJourney()
  const u = server.data.users.findOne({ username: 'cy' })!
  postMessage(server, { rid: 'id-general', msg: 'For @dee, @ben and @all', u })
  const admin = await open('admin', '/channel/general')
  const panel = panelOf(admin)
  const mention = (attribute: string) => admin.locator(`.mention-link[${attribute}]`).last().click()

  // Takes the resolver out of the promise, so the test itself decides when the answer about dee
  // may go on.
  let release!: () => void
  const late = new Promise<void>((resolve) => {
    release = resolve
  })
  await admin.route('**/users.info?username=dee', (route) => late.then(() => route.continue()))
  await mention('data-username=dee')
  await panel.locator('.pn-user-info').waitFor()
  await mention('data-username=ben')
  await panel.getByRole('link', { name: 'ben@parlonet.example' }).waitFor()
  // The wait is set up before the release, or the answer could pass unnoticed.
  const answered = admin.waitForResponse('**/users.info?username=dee')
  release()
  // Only once the late answer is complete does the name check below prove that it didn't replace
  // Ben's card.
  await (await answered).finished()
  expect(await accessibilityFaults(admin, '.contextual-bar')).toEqual([])
  expect(await panel.locator('.pn-user-info__name').textContent()).toBe('Ben Brook')

  await mention('data-group=all')
  await rowOf(admin, 'eve').waitFor()

  // At this width the panel is expected to fill the screen, and going to another room from the
  // card must close it.
  await admin.setViewportSize({ width: 500, height: 800 })
  await expect.poll(() => admin.locator('.pn-room-actions button').count()).toBe(1)
  expect((await panel.boundingBox())?.width).toBe(500)
  await rowOf(admin, 'ben').getByRole('button').first().click()
  await panel.getByRole('button', { name: 'Conversation' }).click()
  await admin.waitForURL('**/direct/ben')
  await expect.poll(() => panel.count()).toBe(0)
  await pressTabButton(admin, 'user-info')
  await panel.getByRole('heading', { name: 'Ben Brook' }).waitFor()
  // Opened from the tab, the card covers no list, so there is nothing to go back to.
  expect(await panel.getByRole('button', { name: 'View All' }).count()).toBe(0)
})

test('a call takes the place of a card until it ends, and the keyboard shortcuts for good', async () => {
  const { open } = await startJourney()
  const ann = await open('ann', '/group/design')
  const card = panelOf(ann).getByRole('heading', { name: 'Ben Brook' })
  await openMembers(ann)
  await rowOf(ann, 'ben').getByRole('button').first().click()
  await panelOf(ann).getByRole('button', { name: 'Start video call' }).click()
  await ann.getByRole('dialog').getByRole('button', { name: 'Start video call' }).click()
  // The card must go while the call runs and come back after Stop, without being opened again.
  await card.waitFor({ state: 'detached' })
  await panelOf(ann).getByRole('button', { name: 'Stop' }).click()
  await card.waitFor()

  await pressTabButton(ann, 'keyboard-shortcut-list')
  const shortcut = panelOf(ann).getByRole('heading', { name: 'Edit previous message' })
  expect(await shortcut.locator('+ p').innerText()).toBe('Up Arrow')
  // Here the card is replaced for good. The heading awaited through `innerText` above shows that
  // the new panel is already in place.
  expect(await card.count()).toBe(0)
})
