/*
 * Drives the import screens in a browser against a test server: upload, selection, progress and
 * history. Each test starts its own journey, and those that need an import already under way
 * insert one through `startAt`. `importScript(server)` sets what the scripted importer holds and
 * its pace. The tests change it between steps, so the order of those lines matters.
 */
import { expect, test } from 'vitest'
import { importOperations, importScript } from '../../../server/areas/imports/script'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { ProgressStep, type Step } from './steps'

/**
 * Starts a journey whose server already has one valid CSV import in the given status. Its id `now`
 * is what later updates in the tests refer to.
 */
const startAt = async (status: Step) => {
  const journey = await startJourney()
  importOperations(journey.server).insert({ _id: 'now', valid: true, importerKey: 'csv', user: 'id-admin', status })
  return journey
}

test('an import goes from the upload through the selection to its end', async () => {
  const { open, server, url } = await startJourney()
  const admin = await open('admin', '/admin/import')
  await admin.getByRole('link', { name: 'Import New File' }).click()
  await admin.getByLabel('Import Type').selectOption('slack')
  // The name stays the same and only the content differs, so the empty file is turned down for its
  // content and the second try goes through.
  const upload = (text: string) =>
    admin.locator('input[type=file]').setInputFiles({ name: 'old.zip', mimeType: '', buffer: Buffer.from(text) })
  await upload('')
  await admin.getByText('The import file is empty.').waitFor()
  await upload('an export')

  await admin.getByRole('button', { name: 'Uncheck Deleted Users' }).click()
  await admin.getByRole('button', { name: 'Uncheck Archived Channels' }).click()
  // The label is "username - email", so the dash picks the row of jon. This one is unticked by
  // hand, unlike those the two buttons handle.
  await admin.getByLabel('jon - ').uncheck()
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])
  // The pace is set before the start and lowered once the running text was seen. Otherwise the
  // import might end before the test can catch it under way.
  importScript(server).pace = 800
  // Aborts only the first request. It gets no answer, so the selection must stay on screen with
  // its ticks, and the second click sends the same choice.
  await admin.route('**/startImport', (route) => route.abort(), { times: 1 })
  await admin.getByRole('button', { name: 'Start Importing' }).click()
  await admin.getByText('The connection broke').waitFor()
  await admin.getByRole('button', { name: 'Start Importing' }).click()
  await admin.getByText(/^Importing the/).waitFor()
  importScript(server).pace = 10
  await admin.getByText('Importing complete!').waitFor()
  await admin.getByText('old.zip').waitFor()
  expect(admin.url()).toBe(`${url}/admin/import`)
  const users = server.data.users.find({ 'emails.address': /oldchat/ })
  const rooms = server.data.rooms.find({ name: /^old-(announcements|board|summer)/ })
  // The patterns above would also find jon by an address at oldchat and a room named old-summer.
  // Their absence shows that the unticked entries were left out, even after the broken first
  // start.
  expect([...users, ...rooms].map(({ name }) => name)).toEqual(['ida', 'old-announcements', 'old-board'])
})

test('pending files are downloaded with a progress, and only once', async () => {
  const { open, server } = await startJourney()
  // The history fails to load until the fault is lifted below. That has to happen before Retry is
  // clicked, or the retry would fail too.
  server.faults.set({ route: '/api/v1/getLatestImportOperations', error: 'error-not-allowed' })
  const admin = await open('admin', '/admin/import')
  await admin.getByText('Failed to load import history').waitFor()
  server.faults.set({})
  await admin.getByRole('button', { name: 'Retry' }).click()
  const download = admin.getByRole('button', { name: 'Download Pending Files' })
  importScript(server).pendingFiles = 200
  await download.click()
  await admin.getByText('Importing the files.').waitFor()
  importScript(server).pace = 0
  await admin.getByText('Importing complete!').waitFor()
  // The first run has fetched all the pending files, so the same button now has to report that
  // none are left.
  await download.click()
  await admin.getByText('No files left to download').waitFor()
})

test('leaving during the wait ends the polling, and 50,000 users keep their ticks out of view', async () => {
  const { open, server, url } = await startAt(ProgressStep.UPLOADING)
  const admin = await open('admin', '/admin/import')
  // The clock is installed so that `runFor` can later pass three seconds at once instead of
  // waiting for them.
  await admin.clock.install()
  await admin.getByRole('link', { name: 'Continue' }).waitFor()
  let polls: string[] = []
  // Matches requests such as `getImportProgress` and `getCurrentImportOperation`. The handler
  // reads the variable anew each time, so it fills the fresh array once `polls` is replaced.
  admin.on('request', (request) => /\/get\w*Import/.test(request.url()) && polls.push(request.url()))
  await admin.getByRole('link', { name: 'Continue' }).click()
  await expect.poll(() => polls.length).toBeGreaterThan(2)
  await admin.getByRole('link', { name: 'Mailer' }).click()
  await admin.getByLabel('Email body').waitFor()
  // Emptied only after the other page is shown, so that requests made before leaving do not count.
  polls = []
  await admin.clock.runFor(3000)
  expect(polls).toEqual([])

  // Only the last user is deleted, so the button has to untick a row that is far out of view and
  // not drawn at that time.
  importScript(server).content.users = Array.from({ length: 50_000 }, (_, index) => ({
    user_id: `U${index}`,
    username: `user${index}`,
    is_deleted: index === 49_999,
  }))
  importOperations(server).update('now', { $set: { status: ProgressStep.USER_SELECTION } })
  await admin.goto(`${url}/admin/import/prepare`)
  // Without `exact`, the label would also match user10, user11 and so on.
  await admin.getByLabel('user1', { exact: true }).uncheck()
  await admin.getByRole('button', { name: 'Uncheck Deleted Users' }).click()
  const scrollTo = (top: number) =>
    admin
      .locator('.tick-list__scroll')
      .first()
      .evaluate((it, to) => it.scrollTo(0, to), top)
  // 50,000 rows of 48 pixels make 2,400,000, so ten million is past the end and the browser stops
  // at the bottom.
  await scrollTo(1e7)
  expect(await admin.getByLabel('user49999').isChecked()).toBe(false)
  expect(await admin.getByLabel('user49998').isChecked()).toBe(true)
  // A list draws at most 10 rows in view and 6 spare ones on either side, which is 22. The lists
  // of users and channels together stay at 44 or fewer.
  expect(await admin.getByRole('checkbox').count()).toBeLessThan(50)
  // The row of user1 was removed while out of view. Drawn again, it must read its state from the
  // store of ticks, not from the old box.
  await scrollTo(0)
  expect(await admin.getByLabel('user1', { exact: true }).isChecked()).toBe(false)
})

test('the history draws the failures of a large import as they are scrolled to', async () => {
  const { open, server } = await startAt(ProgressStep.DONE)
  const users = Array.from({ length: 5000 }, (_, index) => ({
    user_id: `U${index}`,
    username: '',
    error: `fault ${index}`,
  }))
  importOperations(server).update('now', { $set: { fileData: { users } } })
  const admin = await open('admin', '/admin/import')
  // Bringing number 99 into view must bring number 100 as well, while fewer than 500 of the 5000
  // are in the page. `exact` keeps "fault 99" from matching "fault 990".
  await admin.getByText('fault 99', { exact: true }).scrollIntoViewIfNeeded()
  await admin.getByText('fault 100', { exact: true }).waitFor()
  expect(await admin.getByText(/^fault/).count()).toBeLessThan(500)
})

test('an end that comes before the answer is told, and a status without progress leads to the history', async () => {
  const { open, server, url } = await startAt(ProgressStep.IMPORTING_USERS)
  server.faults.set({ rest: 'getImportProgress', drop: true })
  const admin = await open('admin', '/admin/import/progress')
  await admin.getByText('Importing the users.').waitFor()
  // The import under way is a CSV one, so the end of a Slack import must be ignored. The next
  // event has its key in capitals and must still count.
  server.emit('importers', 'progress', { key: 'slack', step: ProgressStep.CANCELLED })
  server.emit('importers', 'progress', { key: 'CSV', step: ProgressStep.DONE })
  await admin.getByText('Importing complete!').waitFor()

  // This reply has neither a key nor a step, which the screen must take as no import running.
  await admin.route('**/getImportProgress', (route) => route.fulfill({ json: { success: true } }))
  await admin.getByRole('link', { name: 'Check Progress' }).click()
  await admin.getByText('The importer is currently not running.').waitFor()
  await admin.waitForURL(`${url}/admin/import`)
})
