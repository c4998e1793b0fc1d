/*
 * Runs the accessibility check over the client's main views in a real browser, and tests what a
 * screen reader is told. The first two tests compare the faults found with an empty list, after
 * proving that the check does report one. The last follows the live log and the connection status
 * while messages arrive, the connection breaks and it returns. Its steps build on each other,
 * since the log keeps its earlier lines.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../server/chat/messages'
import { accessibilityFaults } from './accessibility'
import { startJourney } from './journey'

test('the sign-in page passes the accessibility check, and a button without a name does not', async () => {
  const { open } = await startJourney()
  const page = await open()
  await page.locator('input[type=password]').waitFor()
  expect(await accessibilityFaults(page)).toEqual([])

  // A button without a name is planted to show that the empty list above does not come from a
  // check that finds nothing.
  await page.evaluate(() => document.body.append(Object.assign(document.createElement('button'), { id: 'mute' })))
  expect(await accessibilityFaults(page)).toEqual([expect.stringContaining('button-name at #mute')])
  // The button hangs on the body, outside the form, so a check of the form alone must not report
  // it.
  expect(await accessibilityFaults(page, 'form')).toEqual([])
})

test('so do home, a room, its menus, a dialog, the picker, suggestions and the search', async () => {
  const { open, server } = await startJourney()
  // The style is a class name that the client uses for its dialogs. The announcement must not take
  // it on, which the test of its class attribute below shows.
  const announcementDetails = { style: 'pn-modal-wrapper' }
  server.data.rooms.update({ name: 'general' }, { $set: { announcement: 'Lunch is at one', announcementDetails } })
  const ann = await open('ann', '/home')
  const button = (name: string) => ann.getByRole('button', { name, exact: true }).first()
  const faults: string[] = []
  // Waits for one element but may check a larger part around it. Faults are gathered, so a failure
  // at the end lists those of every view.
  const check = async (shown: string, part = shown) => {
    await ann.locator(shown).first().waitFor()
    faults.push(...(await accessibilityFaults(ann, part)))
  }
  await check('.sidebar-item', 'html')
  expect(await ann.getByRole('link', { name: 'help 1' }).count()).toBe(1)

  await button('View Mode').click()
  await ann.getByRole('menuitem', { name: 'Extended' }).click()
  await ann.getByRole('link', { name: 'general' }).first().click()
  await check('.message', 'html')
  expect(await ann.locator('.announcement').getAttribute('class')).toBe('announcement')

  await ann.getByRole('button', { name: 'Ann Adams,' }).click()
  await check('.pn-popover')
  await ann.getByRole('menuitem', { name: 'Edit Status' }).click()
  await check('.edit-status', '.pn-modal-wrapper')
  await ann.keyboard.press('Escape')

  await button('Emoji').click()
  // One section stands for all: thousands of cells take axe a minute.
  await ann.locator('.emoji-picker-item').first().waitFor()
  await ann.locator('[data-section]').evaluateAll((sections) => {
    for (const section of sections.slice(0, -1)) section.remove()
  })
  await check('.emoji-picker')
  await ann.keyboard.press('Escape')

  await ann.locator('.pn-message-box__textarea').fill('@')
  await check('.message-popup')
  await ann.keyboard.press('Control+k')
  await check('.search-results-list .sidebar-item', '.sidebar')
  expect(faults).toEqual([])
})

test('who only hears a room is told what is new, once, where he writes, and that the line has gone', async () => {
  const { open, server } = await startJourney({ messages: 120 })
  const ann = await open('ann', '/channel/general')
  await ann.locator('.message').first().waitFor()
  const log = ann.getByRole('log')
  await expect.poll(() => log.count()).toBe(1)
  await ann.locator('.shown .wrapper').evaluate((list) => list.scrollTo(0, 0))
  // Scrolling up through older messages must not have them read out as news.
  expect(await log.textContent()).toBe('')
  // With a letter a line, a long text would hold up the page.
  expect((await log.boundingBox())!.width).toBeGreaterThan(300)

  const box = ann.locator('.shown .js-input-message')
  expect(await box.evaluate((box) => box.ariaDescribedByElements?.map((text) => text.textContent))).toEqual([
    'general',
    '',
  ])
  const { _id: rid } = server.data.rooms.findOne({ name: 'general' })!
  const ben = { _id: 'id-ben', username: 'ben' }
  const { subscriptions } = server.data
  // Eve is ignored before she writes. Ben writes after her, so once his line is in the log, the
  // missing one from her shows that she was left out.
  subscriptions.update(subscriptions.findOne({ rid, 'u.username': 'ann' })!._id, { $set: { ignored: ['id-eve'] } })
  postMessage(server, { rid, u: { _id: 'id-eve', username: 'eve' }, msg: 'Ignored' })
  postMessage(server, { rid, u: ben, msg: 'Soup is *ready*' })
  await expect.poll(() => log.locator('p').allTextContents()).toEqual(['ben: Soup is ready'])

  server.faults.set({ disconnect: 60_000 })
  await box.fill('Coming')
  await box.press('Enter')
  const status = ann.locator('.connection-status [role=status]')
  await expect.poll(() => status.textContent()).toBe('The server connection failed')
  // Ann's own message is not announced while the connection is down.
  expect(await log.locator('p').count()).toBe(1)
  // Ben writes while ann is cut off, so his line can reach her log only after she reconnects, and
  // it is expected ahead of her own.
  postMessage(server, { rid, u: ben, msg: 'Hurry' })
  server.faults.set({})
  await expect
    .poll(() => log.locator('p').allTextContents())
    .toEqual(['ben: Soup is ready', 'ben: Hurry', 'Ann Adams: Coming'])
  expect(await status.textContent()).toBe('Connected')
})
