/*
 * Drives the settings screens in real browsers against a test server and checks both ends: what
 * the page shows, and what it sends or the server stores. Each test starts its own journey, opens
 * one or two users' pages, and steers failures through server.faults or a blocked request. Steps
 * within a test build on each other: edits left in one group are looked for again later, and a
 * fault stays in force until it is replaced. Where a result arrives over the network, the test
 * waits or polls for it before it compares.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { accessibilityFaults } from '../../../testing/accessibility'
import { button } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'

const field = (page: Page, label: string) => page.getByLabel(label, { exact: true })
/**
 * Playwright refuses to click when a locator matches several links, so last() settles on one.
 */
const visit = (page: Page, group: string) =>
  page.locator('.side-menu').getByRole('link', { name: group, exact: true }).last().click()

/** The lists of changes that the page sends from now on. It takes a reload to see the socket. */
const watchSaves = async (page: Page) => {
  // The caller gets this same array, and it goes on filling after the return. Compare it only
  // after waiting for an effect of the save.
  const saves: unknown[] = []
  page.on('websocket', (socket) =>
    socket.on('framesent', ({ payload }) => {
      // Every frame the page sends has to be JSON here. The first parameter of the call is the
      // list of changes.
      const { method, params } = JSON.parse(String(payload))
      if (method === 'saveSettings') saves.push(params[0])
    }),
  )
  await page.reload()
  return saves
}

test('edits count at once, wait in their group, and reach other browsers when saved', async () => {
  const { open, server } = await startJourney()
  // One text with three cases: markup inside backticks must show as code, the bold tag must lose
  // its handler, and the link must become a real one.
  const hint = 'See `<base href>`, <b onclick="alert()">and</b> <https://parlonet.example/hosts|the notes>'
  server.data.setSetting('Custom_Translations', JSON.stringify({ en: { Site_Url_Description: hint } }))
  const [admin, ann] = [await open('admin', '/admin/General'), await open('ann', '/home')]
  const saves = await watchSaves(admin)
  await admin.locator('code', { hasText: '<base href>' }).waitFor()
  await admin.getByRole('link', { name: 'the notes' }).waitFor()
  expect(await admin.locator('b', { hasText: 'and' }).getAttribute('onclick')).toBeNull()
  // Stays unsaved on purpose while other groups are edited and saved. It is looked for again after
  // the return to this group.
  await field(admin, 'Site name').fill('Unsaved')

  await visit(admin, 'Layout')
  await button(admin, 'Content').click()
  // Emptying the field also focuses it, so the keys typed next land there. The line break at their
  // end is Enter, which saves without the button.
  await field(admin, 'Home title').fill('')
  await admin.keyboard.type('Our place\n')
  await ann.getByRole('heading', { name: 'Our place' }).waitFor()
  // The edited site name is absent, since a save collects the changes of its own group only.
  expect(saves).toEqual([[{ _id: 'Layout_Home_Title', value: 'Our place' }]])

  const body = admin.getByRole('textbox', { name: 'Home body' })
  await body.fill('<p>Dropped</p> here')
  expect(await accessibilityFaults(admin, '.code-editor')).toEqual([])
  await button(admin, 'Cancel').click()
  await expect.poll(() => body.textContent()).toContain('Welcome')
  await body.fill('')
  // Typed key by key, because an editor that closes tags by itself would add a second closing tag
  // and fail the exact comparison below.
  await admin.keyboard.type('<p>Good morning</p>')
  expect(await body.textContent()).toBe('<p>Good morning</p>')
  await button(admin, 'Colors').click()
  await field(admin, 'Buttons and links').fill('#004400')
  await admin.locator('#theme-color-pn-color-primary_editor').selectOption('expression')
  // The sidebar takes its colour from another colour's name. #004400 is rgb(0, 68, 0), as hex 44
  // is 68, so the sidebar proves that both edits arrived and the name was resolved.
  await field(admin, 'Sidebar').fill('pn-color-button-primary')
  await button(admin, 'Save changes').click()
  await ann.getByText('Good morning').waitFor()
  const sidebarColor = () => ann.locator('.sidebar').evaluate((sidebar) => getComputedStyle(sidebar).backgroundColor)
  await expect.poll(sidebarColor).toBe('rgb(0, 68, 0)')

  await visit(admin, 'Users')
  await admin.locator('#users-filter').waitFor()
  await visit(admin, 'General')
  expect(await field(admin, 'Site name').inputValue()).toBe('Unsaved')
  // A refused save ends in an error notice and brings no change from the server, so nothing
  // replaces the edit and it can be saved again.
  server.faults.set({ method: 'saveSettings', error: 'error-not-allowed' })
  await button(admin, 'Save changes').click()
  await admin.getByText('Not allowed').waitFor()
  expect(await field(admin, 'Site name').inputValue()).toBe('Unsaved')

  await admin.locator('[data-qa-section=Iframe_Integration]').getByRole('button').click()
  const origins = field(admin, 'Origins that may send commands')
  expect(await origins.isDisabled()).toBe(true)
  // The box is only ticked, not saved. The field is enabled at once because enable queries run
  // against the edited values, and Cancel disables it again.
  await admin.getByText('Accept commands from the embedding page').click()
  expect(await origins.isDisabled()).toBe(false)
  expect(await accessibilityFaults(admin)).toEqual([])
  await button(admin, 'Cancel').click()
  expect(await origins.isDisabled()).toBe(true)
  // Cancel dropped every edit of the group, including the site name "Unsaved", so nothing is left
  // to save.
  expect(await button(admin, 'Save changes').isDisabled()).toBe(true)

  await admin.locator('[data-qa-section=Translations]').getByRole('button').first().click()
  // The outer closing brace is left out, so the text can't be parsed.
  await admin.getByRole('textbox', { name: 'Custom translations' }).fill('{"en": {"Channels": "Rooms"}')
  // With the server willing again, only the check in the page can stop this save. The stored
  // translations still hold the hint from the start, so nothing was sent.
  server.faults.set({})
  await button(admin, 'Save changes').click()
  await expect.poll(() => admin.getByText('This is no valid JSON.').count()).toBe(2)
  expect(server.data.setting('Custom_Translations')).toContain('See ')
})

test('a group can be saved again while the texts of the new language are out of reach', async () => {
  const { open, server } = await startJourney()
  const admin = await open('admin', '/admin/General')
  // The texts of the new language are awaited between the save and its notice. When they fail to
  // load, the notice must still come, here in English, and the next save must work.
  await admin.route('**/languages/de.json', (request) => request.fulfill({ status: 503 }))
  await field(admin, 'Language').selectOption('de')
  await button(admin, 'Save changes').click()
  await admin.getByText('Settings updated').waitFor()
  await field(admin, 'Site name').fill('Ours')
  await button(admin, 'Save changes').click()
  await expect.poll(() => server.data.setting('Site_Name')).toBe('Ours')
})

test('each kind of input saves what it shows, and no secret is stored in the browser', async () => {
  const { open, server } = await startJourney()
  // Moves a read-only setting into the group under test, before the page loads it.
  server.data.settings.update('Force_SSL', { $set: { readonly: true, group: 'Email' } })
  const admin = await open('admin', '/admin/Email')
  const saves = await watchSaves(admin)
  expect(await field(admin, 'Force SSL').isDisabled()).toBe(true)
  await button(admin, 'Content').click()
  await button(admin, 'SMTP').click()

  // End puts the caret behind the present value, so the typed part is appended instead of
  // replacing it.
  await field(admin, 'Unsubscribe page').press('End')
  await admin.keyboard.type('/mail')
  await field(admin, 'Digest rooms').fill('genera')
  await admin.getByRole('option', { name: 'general' }).click()
  await field(admin, 'Host').fill('localhost')
  await field(admin, 'Password').fill('very-secret')
  // An emptied number field gives NaN. One such value holds back the whole batch, so the host and
  // password aren't sent either.
  await field(admin, 'Port').fill('')
  await button(admin, 'Save changes').click()
  await expect.poll(() => admin.getByText('Enter a whole number.').count()).toBe(2)
  expect(await button(admin, 'Send a test email to me').isDisabled()).toBe(true)

  // The fraction is cut off, not rounded: 25.7 is saved as 25.
  await field(admin, 'Port').fill('25.7')
  await button(admin, 'Save changes').click()
  // Playwright waits until the button is enabled, so this click also waits for the save to come
  // through.
  await button(admin, 'Send a test email to me').click()
  await admin.getByText(/Your email was sent to admin@/).waitFor()
  // One list in all, as the refused attempt sent nothing. It follows the editor's order, not that
  // of typing: the port stands before the password although it was filled in later.
  expect(saves).toEqual([
    [
      { _id: 'Email_Unsubscribe_Page', value: '/account/preferences/mail' },
      {
        _id: 'Email_Digest_Rooms',
        value: [{ _id: server.data.rooms.findOne({ name: 'general' })!._id, name: 'general' }],
      },
      { _id: 'SMTP_Host', value: 'localhost' },
      { _id: 'SMTP_Port', value: 25 },
      { _id: 'SMTP_Password', value: 'very-secret' },
    ],
  ])

  // Resetting puts the default into the field as an edit, without a save.
  await admin.locator('[data-qa-reset-setting-id=SMTP_Port]').click()
  expect(await field(admin, 'Port').inputValue()).toBe('587')

  // Public settings are stored after the same delay as private ones would be.
  server.data.setSetting('Site_Name', 'Stored later')
  // The option adds IndexedDB to the cookies and local storage, so that a secret kept there would
  // be noticed too.
  const stored = async () => JSON.stringify(await admin.context().storageState({ indexedDB: true }))
  await expect.poll(stored, { timeout: 10_000 }).toContain('Stored later')
  expect(await stored()).not.toContain('very-secret')
})

test('assets are uploaded and deleted, and custom OAuth services added and removed', async () => {
  const { open, server, url } = await startJourney()
  server.faults.set({ method: 'private-settings/get', error: 'error-not-allowed' })
  const admin = await open('admin', '/admin/Assets')
  // It also retries by itself, so the button is pressed while the server still refuses.
  await button(admin, 'Retry').click()
  server.faults.set({})
  // The byte 0xff never occurs in UTF-8, so an upload that passed through a string would come back
  // changed.
  const buffer = Buffer.from([0x89, 0x50, 0, 0xff, 0x80])
  await admin.locator('#Assets_logo + input').setInputFiles({ name: 'ours.png', mimeType: 'image/png', buffer })
  // Waits for the preview to appear. The address must be absolute, because the test process
  // fetches it outside the page.
  const address = await admin.locator('.settings-file-preview img').getAttribute('src')
  expect(Buffer.from(await (await fetch(address!)).arrayBuffer())).toEqual(buffer)
  await button(admin, 'Delete').click()
  await button(admin, 'Yes, delete it!').click()
  await expect.poll(() => server.data.setting('Assets_logo')).not.toHaveProperty('url')

  await visit(admin, 'OAuth')
  await button(admin, 'Add custom oauth').click()
  await button(admin, 'Send').click()
  await admin.getByText("Name can't be empty").waitFor()
  // The markup in the name must appear literally in the heading. In the callback address the name
  // is in lower case and percent-encoded, hence decodeURI below.
  await admin.getByPlaceholder('Custom oauth unique name').fill('Ours<b>x')
  await button(admin, 'Send').click()
  const section = button(admin, 'Custom OAuth: Ours<b>x')
  await section.click()
  expect(decodeURI((await admin.locator('.settings-section__help pre').textContent())!)).toBe(`${url}/_oauth/ours<b>x`)
  await button(admin, 'Remove custom oauth').click()
  await button(admin, 'Yes, delete it!').click()
  await section.waitFor({ state: 'detached' })
})
