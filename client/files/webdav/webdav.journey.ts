/*
 * Drives the WebDAV dialogs in a browser against the test server. The first journey adds an
 * account, after a failed try, and follows the menu as accounts come and go; the second takes a
 * file from one account to a room and on to another account. `start` opens a page and switches the
 * integration on, `choose` picks from the menu of the message box, and each server fault is
 * cleared before the step is tried again.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { webdavAccounts } from '../../../server/areas/webdav'
import { webdavFiles } from '../../../server/areas/webdavFiles'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { chooseMessageAction } from '../../../testing/messageMenu'

/**
 * Exact, so that a name which is also part of a longer one matches one button.
 */
const button = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true })
const row = (page: Page, name: string) => page.getByRole('row', { name })
const listed = (page: Page) => page.locator('.webdav td:nth-child(2)').allInnerTexts()

/** The entries of the menu arrive some time after the setting. */
const choose = async (page: Page, name: string, count = 1) => {
  const entries = page.getByRole('menuitem', { name })
  // Each try closes an open menu and opens it afresh before counting. The click waits for the
  // right number, so `count` also proves that no account is listed twice or left over.
  await expect
    .poll(async () => {
      if (await page.getByRole('menu').isVisible()) await page.keyboard.press('Escape')
      await page.locator('.room-container.shown .pn-message-box__action-menu').click()
      await page.getByRole('menu').waitFor()
      return entries.count()
    })
    .toBe(count)
  await entries.first().click()
}

const start = async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await ann.locator('.pn-message-box__action-menu').waitFor()
  // Changed only once the message box is there, so that the client has to add WebDAV to a running
  // page.
  server.data.settings.update('Webdav_Integration_Enabled', { $set: { value: true } })
  return { ann, server }
}

test('switched on without a reload, WebDAV takes a new account and lists each account once', async () => {
  const { ann, server } = await start()
  await choose(ann, 'Add Server')
  await button(ann, 'Add a new WebDAV account').click()
  // Of the four fields the name may stay empty, which leaves three messages.
  await expect.poll(() => ann.getByText('Field required').count()).toBe(3)
  await ann.getByLabel('Name (optional)').fill('Team drive')
  await ann.getByLabel('WebDAV Server Access URL').fill('https://other.parlonet.example')
  await ann.getByLabel('Username').fill('ann')
  // A single space has to count as a password.
  await ann.getByLabel('Password').fill(' ')
  server.faults.set({ method: 'addWebdavAccount', error: 'could-not-access-webdav' })
  await ann.keyboard.press('Enter')
  await ann.getByText('The WebDAV server could not be reached').waitFor()
  server.faults.set({})
  // The dialog has kept what was typed, so Enter alone sends it again.
  await ann.keyboard.press('Enter')
  await ann.getByText('WebDAV account saved').waitFor()

  // The test data already holds an account of this name, so the new one makes two.
  await choose(ann, 'Team drive', 2)
  await row(ann, 'Photos').waitFor()
  await button(ann, 'Close').click()
  // Removed on the server alone; the page has to drop the entry without a reload.
  webdavAccounts(server).remove({ server_url: 'https://other.parlonet.example' })
  await choose(ann, 'Team drive', 1)

  // An answer that reports failure, in contrast to the earlier call that ended in an error.
  server.replaceMethod('getFileFromWebdav', () => ({ success: false }))
  await row(ann, 'Read me.txt').click()
  await ann.getByText('The file could not be fetched').waitFor()
  expect(await ann.getByRole('dialog').count()).toBe(0)
})

test('a picked file goes to the room it was picked in, and from there to another account', async () => {
  const { ann, server } = await start()
  await choose(ann, 'Team drive')
  await row(ann, 'Photos').waitFor()
  server.faults.set({ method: 'getWebdavFileList', error: 'could-not-access-webdav' })
  await row(ann, 'Photos').click()
  await ann.getByRole('dialog').getByText('The WebDAV server could not be reached').waitFor()
  server.faults.set({})
  await button(ann, 'Retry').click()
  // Previews are requested after the listing, so a picture in the row shows that the retry went
  // all the way through.
  await row(ann, 'Harbour.png').locator('img').waitFor()
  await button(ann, 'Back').click()
  // A folder opens at a single click, but many are used to two: the second one must choose nothing in it.
  await row(ann, 'Documents').click()
  await row(ann, 'Archive').dispatchEvent('click', { detail: 2 })
  await button(ann, 'Size').click()
  // An entry without a size counts as 0, so the folder leads in ascending order and comes last
  // after the second click.
  await expect.poll(() => listed(ann)).toEqual(['Archive', 'Budget.csv', 'Meeting notes.txt'])
  await button(ann, 'Size').click()
  await expect.poll(() => listed(ann)).toEqual(['Meeting notes.txt', 'Budget.csv', 'Archive'])
  expect(await accessibilityFaults(ann, '.pn-modal')).toEqual([])
  await ann.getByPlaceholder('Search...').fill('not')
  await expect.poll(() => listed(ann)).toEqual(['Meeting notes.txt'])
  // The row is chosen slowly, by keyboard.
  await ann.keyboard.press('Tab')
  await ann.waitForTimeout(400)
  expect(await listed(ann)).toEqual(['Meeting notes.txt'])

  await row(ann, 'Meeting notes.txt').click()
  // With this field empty the file must be posted under its own name, which the query in `posted`
  // looks for.
  await ann.getByLabel('File name').fill('')
  // The room changes under the dialog, as after a click on a notification.
  await ann.getByRole('link', { name: 'design' }).first().dispatchEvent('click')
  await ann.waitForURL(/design/)
  await button(ann, 'Send').click()
  const posted = () => server.data.messages.findOne({ 'file.name': 'Meeting notes.txt' })
  // The page shows `design` by now, yet the message belongs in `general`, where the dialog was
  // opened.
  await expect.poll(() => posted()?.rid).toBe(server.data.rooms.findOne({ name: 'general' })!._id)

  await ann.goBack()
  const save = async () => {
    await chooseMessageAction(ann.locator(`[data-id="${posted()!._id}"]`).first(), 'Save to WebDAV')
    await button(ann, 'ann@archive.parlonet.example').click()
  }
  // Fails a single request, so the second `save` can reach the file.
  await ann.route('**/file-upload/**', (route) => route.fulfill({ status: 500 }), { times: 1 })
  await save()
  await ann.getByText('The file could not be downloaded').waitFor()
  // Only the page's own server knows the login.
  server.data.settings.update('CDN_PREFIX', { $set: { value: 'https://cdn.example' } })
  server.data.settings.update('Site_Url', { $set: { value: 'https://chat.example' } })
  await save()
  await ann.getByText('File uploaded').waitFor()
  const archive = webdavFiles(server, webdavAccounts(server).findOne({ server_url: /archive/ })!._id)
  // The upload lands in the top folder of the account, and its bytes are compared with the copy
  // that this account has under `/Documents`.
  expect(archive.get('/Meeting notes.txt')?.content).toEqual(archive.get('/Documents/Meeting notes.txt')!.content)
})
