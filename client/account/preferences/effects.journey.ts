/*
 * Drives the preferences page in a real browser against a test server and checks what the saved
 * values do elsewhere. The first test watches a room in a second browser window, the second
 * follows sounds, notifications and the idle time under a fake clock, and the third watches a page
 * that poses as a phone. Each test prepares the server's data before it opens pages, then saves
 * through the shared helper and polls, because a saved change reaches the other page with a delay.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { createRoom } from '../../../server/chat/rooms'
import { type Desktop, fakeDesktop } from '../../../testing/desktop'
import { startJourney } from '../../../testing/journey'
import { openPanel } from '../../../testing/tabButtons'

/**
 * Exists only inside the browser page, once fakeDesktop has run there, so it can be read only
 * within functions passed to evaluate.
 */
declare const desktop: Desktop

/** Sets the controls of the preferences page, a list by the value or the text of an option, and saves. */
const save = async (page: Page, choices: Record<string, boolean | string>) => {
  // The controls are set in the order of the keys. The second test depends on this, because
  // choosing a sound plays it.
  for (const [name, value] of Object.entries(choices)) {
    const control = page.locator(`main [name="${name}"]`)
    // A boolean preference is a pair of radio buttons that share a name, with true first and false
    // second.
    if (typeof value === 'boolean') await control.nth(value ? 0 : 1).check()
    else if (await control.evaluate((element) => element.matches('select'))) await control.selectOption(value)
    else await control.fill(value)
  }
  // The exact match keeps out other buttons whose names merely contain the word.
  await page.getByRole('button', { name: 'Save', exact: true }).press('Enter')
}

test('what is saved on the page changes a room that is open in another browser', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('UI_DisplayRoles', true)
  const { users } = server.data
  const { _id: rid } = createRoom(server, { t: 'c', name: 'plans' }, users.findOne('id-ann'))
  const attachments = [{ title: 'Plan', image_url: '/file-upload/cleaning-plan.png' }]
  // An afternoon time tells the clock modes apart, since 15:04 can't appear on a 12-hour clock.
  // Months count from zero, and the time is local to the process that runs the test.
  const ts = new Date(2020, 0, 1, 15, 4)
  // The text has one emoji written as a shortcode and one as ASCII characters, so turning off the
  // conversion of the latter lowers the count from 2 to 1.
  postMessage(server, { rid, ts, msg: 'launch :smile: :)', attachments, u: users.findOne('id-admin')! })
  const [page, room] = await Promise.all([open('ann', '/account'), open('ann', '/channel/plans')])
  const message = room.locator('.message', { hasText: 'launch' })
  // Locators are looked up anew at each use, so one set serves before and after every save.
  const parts = {
    emoji: message.locator('.body .emoji-sprite'),
    picture: message.locator('.attachment-image img'),
    placeholder: message.locator('.image-to-download'),
    role: message.locator('.role-tag'),
    name: message.locator('.title > .user'),
    avatar: message.locator('.thumb'),
    highlight: message.locator('.highlight-text'),
    compact: room.locator('.compact .message'),
    sidebarAvatar: room.locator('.sidebar-item__picture .avatar').first(),
    discussions: room.getByRole('heading', { name: 'Discussions' }),
  }
  // Counts only visible elements, so a part that is hidden by style and a part that is gone both
  // count as 0. The name is used as the message, which tells which part failed.
  const shows = async (counts: Partial<Record<keyof typeof parts, number>>) => {
    for (const [name, count] of Object.entries(counts)) {
      const visible = parts[name as keyof typeof parts].filter({ visible: true })
      await expect.poll(() => visible.count(), { message: name, timeout: 10_000 }).toBe(count)
    }
  }
  // This starting state matters: without it, a later count of 0 could also mean that the part was
  // never there.
  await shows({ emoji: 2, picture: 1, role: 1, name: 1, avatar: 1, sidebarAvatar: 1 })
  await shows({ highlight: 0, compact: 0, discussions: 0 })

  await save(page, { convertAsciiEmoji: false, autoImageLoad: false, hideRoles: true, clockMode: '24-hour clock' })
  // The shortcode emoji is the one that remains, and a placeholder has taken the place of the
  // picture.
  await shows({ emoji: 1, picture: 0, placeholder: 1, role: 0, name: 1 })
  expect(await message.textContent()).toContain('15:04')

  await save(page, {
    useEmojis: false,
    collapseMediaByDefault: true,
    hideUsernames: true,
    hideAvatars: true,
    hideFlexTab: true,
    sidebarHideAvatar: true,
    sidebarShowDiscussion: true,
    messageViewMode: 'Compact',
    sendOnEnter: 'alternative',
    highlights: 'Launch',
  })
  // The shortcode emoji goes too, and collapsed media hide even the placeholder that the previous
  // save brought.
  await shows({ emoji: 0, placeholder: 0, name: 0, avatar: 0, sidebarAvatar: 0 })
  await shows({ highlight: 1, compact: 1, discussions: 1 })

  // The panel is opened first so that hideFlexTab has something to close: the click into the
  // message box must remove it.
  const panel = await openPanel(room, 'channel-settings')
  await panel.waitFor()
  const box = room.locator('.shown .js-input-message')
  await box.click()
  await panel.waitFor({ state: 'detached' })
  await box.fill('one')
  await box.press('Enter')
  // Types after the line break that Enter has just made, where fill would replace the whole text.
  await box.pressSequentially('two')
  await box.press('Control+Enter')
  // With the alternative mode, Enter only broke the line and Control+Enter sent it, so both words
  // arrive as one message.
  await expect.poll(() => server.data.messages.findOne({ rid, 'u._id': 'id-ann' })?.msg).toBe('one\ntwo')
})

test('sounds, notifications and the idle time are those that were saved', async () => {
  const { open, server } = await startJourney()
  const { users } = server.data
  // A stored limit of 600 seconds differs from the 300 saved later, so going away after 310
  // seconds proves that the new value is used.
  users.update('id-ann', { $set: { settings: { preferences: { idleTimeLimit: 600 } } } })
  const page = await open('ann', '/account')
  // Init scripts run on a fresh load before the page's own code, so the reload below is needed for
  // the fake to be there from the start.
  await page.addInitScript(fakeDesktop)
  await page.clock.install()
  await page.reload()
  await save(page, {
    idleTimeLimit: '300',
    desktopNotificationDuration: '20',
    desktopNotificationRequireInteraction: true,
    desktopNotifications: 'mentions',
    newMessageNotification: 'ding',
    newRoomNotification: 'beep',
    notificationsSoundVolume: '40',
  })
  await page.getByRole('button', { name: 'Enable Desktop Notifications' }).click()
  await page.getByRole('button', { name: 'Test Desktop Notifications' }).click()
  // Copies plain fields only, because the result of evaluate has to be serialised on its way out
  // of the browser.
  const shown = () => page.evaluate(() => desktop.shown.map(({ text, stays, isClosed }) => ({ text, stays, isClosed })))
  await expect.poll(shown).toHaveLength(1)

  const ben = users.findOne('id-ben')!
  for (const msg of ['for nobody', '@ann for you']) postMessage(server, { rid: 'id-lunch', msg, u: ben })
  // The first entry is the test notification and is cut off. Of the two messages only the one that
  // mentions ann may follow, as the mode is 'mentions'.
  await expect
    .poll(async () => (await shown()).slice(1))
    .toEqual([{ text: expect.stringContaining('for you'), stays: true, isClosed: false }])
  server.data.subscriptions.update('id-news-ann', { $unset: { ls: 1 } })
  // The first two sounds were played when they were chosen, before the new volume was saved. The
  // last two come from the message and the changed subscription, at the saved volume of 40 out of
  // 100, which is 0.4.
  await expect.poll(() => page.evaluate(() => desktop.played)).toEqual(['ding 1', 'beep 1', 'ding 0.4', 'beep 0.4'])

  // Runs through the saved duration of 20 seconds, after which both notifications are closed, even
  // the one marked as staying.
  await page.clock.runFor(20_000)
  expect((await shown()).map(({ isClosed }) => isClosed)).toEqual([true, true])
  expect(users.findOne('id-ann')?.status).toBe('online')
  const status = () => users.findOne('id-ann')?.status
  // Together with the 20 seconds before, 310 have passed, which is over the saved limit of 300 and
  // under the old one of 600.
  await page.clock.fastForward(290_000)
  await expect.poll(status, { timeout: 10_000 }).toBe('away')
  // The server takes a new connection for somebody who is there.
  server.faults.set({ disconnect: 0 })
  await expect.poll(status, { timeout: 20_000 }).toBe('online')
  // Another 310 seconds without activity exceed the limit again, so the idle timer must still work
  // after the reconnection.
  await page.clock.fastForward(310_000)
  await expect.poll(status, { timeout: 10_000 }).toBe('away')
})

test('pictures on a phone, the alert, the sound in sight and skipped questions follow the page', async () => {
  const { open, server } = await startJourney()
  const { users, subscriptions } = server.data
  // Stored before the page opens, because the form reads the list from the user's record.
  const dontAskAgainList = [{ action: 'hideRoom', label: 'Hide room' }]
  users.update('id-ann', { $set: { settings: { preferences: { dontAskAgainList } } } })
  const say = (msg: string, more = {}) =>
    postMessage(server, { rid: 'id-lunch', msg, u: users.findOne('id-ben')!, ...more })
  say('', { attachments: [{ image_url: '/file-upload/cleaning-plan.png' }] })
  subscriptions.update({ 'u._id': 'id-ann' }, { $set: { alert: false, unread: 0 } })
  // Comes after the broader update, which could otherwise clear this alert again. The dot in the
  // phone's title depends on it.
  subscriptions.update('id-news-ann', { $set: { alert: true } })
  const [page, phone] = await Promise.all([
    open('ann', '/account'),
    open('ann', '/channel/lunch', { userAgent: 'iPhone' }),
  ])
  // The picture must first be held back, so that its appearance after the save can be put down to
  // saveMobileBandwidth.
  await phone.locator('.image-to-download').waitFor()
  // Runs in the page as it is, without a reload, so only sounds played from here on are recorded.
  await phone.evaluate(fakeDesktop)
  await expect.poll(() => phone.title()).toContain('•')

  // Removing the entry changes the form alone, and the save below carries the shorter list to the
  // server.
  await page.getByRole('listbox').selectOption('hideRoom')
  await page.getByRole('button', { name: 'Remove' }).click()
  await save(page, { saveMobileBandwidth: false, unreadAlert: false, muteFocusedConversations: false })
  await phone.locator('.attachment-image img').waitFor()
  await expect.poll(() => phone.title()).not.toContain('•')
  // The phone has this very room open, so a sound is heard only because muting of focused
  // conversations was turned off. No sound was chosen, which leaves the usual chime at full
  // volume.
  say('@ann in sight')
  await expect.poll(() => phone.evaluate(() => desktop.played)).toEqual(['chime 1'])
  await expect.poll(() => users.findOne('id-ann')?.settings?.preferences?.dontAskAgainList).toEqual([])
})
