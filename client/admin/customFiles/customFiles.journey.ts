/*
 * Takes an emoji and a sound through their admin pages in a real browser, from adding to use
 * elsewhere in the app. The first test has a second person in a channel, to show that changes
 * arrive there without a reload. Both also make the server withhold answers and cut the
 * connection, to check that the page still ends up showing what the server really did. The steps
 * build on each other: later ones need the records and the filter that earlier ones left.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { customSounds } from '../../../server/areas/sounds'
import { postMessage } from '../../../server/chat/messages'
import { accessibilityFaults } from '../../../testing/accessibility'
import { button, press } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'

/**
 * Fills the file input from memory, so name, type and content can be chosen independently of each
 * other.
 */
const choose = (page: Page, name: string, mimeType: string, buffer: Buffer) =>
  page.locator('.contextual-bar input[type=file]').setInputFiles({ name, mimeType, buffer })

/** Under its field. A toast tells it too. */
const mistake = (page: Page, text: string) => page.locator('.pn-input__error', { hasText: text })

test('an emoji is added, renamed and deleted, and another person sees each at once', async () => {
  const { open, server } = await startJourney()
  const [admin, ann] = await Promise.all([open('admin', '/admin/emoji-custom'), open('ann', '/channel/general')])
  await ann.locator('.message').first().waitFor()
  const rid = server.data.rooms.findOne({ name: 'general' })!._id
  const post = (msg: string) => postMessage(server, { rid, msg, u: server.data.users.findOne({ username: 'ben' })! })
  const picture = Buffer.from([0x89, 0x50, 0x00, 0xff])

  // A row is chosen before adding, to show that its record does not slip into the new form: name
  // and image are both still demanded.
  await admin.getByRole('cell', { name: 'approved' }).click()
  await press(admin, 'Add New Emoji')
  await press(admin, 'Save')
  await mistake(admin, 'The field Name is required.').waitFor()
  await mistake(admin, 'The field Image is required.').waitFor()
  await admin.getByLabel('Name', { exact: true }).fill('party')
  await admin.getByLabel('Aliases').fill('yay, hooray')
  // Two dots in the name, of which only the last may count for the extension.
  await choose(admin, 'my.party.png', 'image/png', picture)
  // Enter in a text field must submit the form just as the button does.
  await admin.getByLabel('Aliases').press('Enter')
  await admin.getByText('File uploaded').waitFor()
  // Written with an alias, yet shown as the emoji `party`, so the aliases have reached the other
  // person too.
  post('done :yay:')
  await ann.locator('.message [data-emoji=party]').waitFor()
  await ann.locator('.message').last().hover()
  await ann.locator('.message').last().getByRole('button', { name: 'Reactions' }).click()
  await ann.getByRole('combobox', { name: 'Search' }).fill('party')
  await ann.locator('.emoji-picker-item[data-emoji=party]').click()
  await ann.locator('.reaction-emoji [data-emoji=party]').waitFor()

  // Capitals for an alias written in small letters: the search ignores case and does not look at
  // names alone.
  await admin.locator('#emoji-filter').fill('HOORAY')
  await admin.getByText('Showing 1 results').waitFor()
  await admin.getByRole('cell', { name: 'party' }).click()
  await admin.locator('.emojiAdminPreview').waitFor()
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])
  // Cancel appears in its place.
  await button(admin, 'Edit').dblclick()
  // Only the name changes and no file is chosen, so the server has to keep the picture under the
  // new name.
  await admin.getByLabel('Name', { exact: true }).fill('fiesta')
  await press(admin, 'Save')
  // The one in the message, and the reaction.
  await expect.poll(() => ann.locator('.message [data-emoji=fiesta][style*="fiesta.png"]').count()).toBe(2)
  expect(server.files.get('/emoji-custom/fiesta.png')?.bytes).toEqual(picture)

  await admin.getByRole('cell', { name: 'fiesta' }).click()
  await press(admin, 'Delete')
  await press(admin, 'Yes, delete it!')
  // The filter is still set, so the list is empty once its single match is gone.
  await admin.getByText('No results found for: HOORAY').waitFor()
  // After the deletion the alias has to stay plain text, and the emoji must vanish from the older
  // message and its reaction as well.
  post('gone :yay:')
  await ann.getByText('gone :yay:').last().waitFor()
  expect(await ann.locator('[data-emoji=fiesta]').count()).toBe(0)
  await admin.getByRole('dialog').waitFor({ state: 'detached' })

  // Whether it was done after all shows in the list.
  await admin.locator('#emoji-filter').fill('approved')
  await admin.getByRole('cell', { name: 'approved' }).click()
  // The server deletes the emoji, as the other person's page shows, but its answer never arrives.
  // Only after the connection is cut does the admin's list show the result.
  server.faults.set({ method: 'deleteEmojiCustom', drop: true })
  await press(admin, 'Delete')
  await press(admin, 'Yes, delete it!')
  await ann.locator('[data-emoji=approved]').waitFor({ state: 'detached' })
  server.faults.set({ disconnect: 0 })
  await admin.getByText('No results found for: approved').waitFor({ timeout: 9000 })
})

test('a sound counts as uploaded only once it is, and then plays and is offered in the preferences', async () => {
  const { open, server } = await startJourney()
  const admin = await open('admin', '/admin/custom-sounds')
  const sound = readFileSync('client/public/sounds/door.mp3')
  const missing: string[] = []
  // Collects the address of each file that was not found, to be compared at the end.
  admin.on('response', (response) => response.status() === 404 && missing.push(response.url()))
  await press(admin, 'Add Custom Sound')
  await admin.getByLabel('Name', { exact: true }).fill('Knock')
  // The content is a proper MP3; the refusal rests on the type given for the file.
  await choose(admin, 'knock.wav', 'audio/wav', sound)
  await press(admin, 'Save')
  await mistake(admin, 'Invalid file type').waitFor()

  // Waits until the server has done the work whose answer is withheld. The fault is cleared before
  // the connection is cut, so that what is sent next is answered.
  const cutOnce = async (isDone: () => unknown) => {
    await expect.poll(isDone).toBeDefined()
    server.faults.set({})
    server.faults.set({ disconnect: 0 })
  }
  // Its name is taken then, so it must show, to be given its file.
  server.faults.set({ method: 'insertOrUpdateSound', drop: true })
  await choose(admin, 'knock.mp3', 'audio/mpeg', sound)
  await press(admin, 'Save')
  // The sound now exists without a file, because the form never got the answer that would have
  // started the upload.
  await cutOnce(() => customSounds(server).findOne({ name: 'Knock' }))

  // The details are stored this time and only the upload fails. Its error must be shown, and no
  // word of a finished upload.
  server.faults.set({ method: 'uploadCustomSound', error: 'error-disk-full' })
  await admin.getByRole('cell', { name: 'Knock' }).click()
  await press(admin, 'Edit')
  await choose(admin, 'knock.mp3', 'audio/mpeg', sound)
  await press(admin, 'Save')
  await admin.getByText('Disk full').waitFor()
  expect(await admin.getByText('File uploaded').count()).toBe(0)

  // The form has closed by the time that the file is sent, so a cut must not lose it.
  server.faults.set({ method: 'uploadCustomSound', drop: true })
  await admin.getByRole('cell', { name: 'Knock' }).click()
  await press(admin, 'Edit')
  await choose(admin, 'knock.mp3', 'audio/mpeg', sound)
  await press(admin, 'Save')
  // `random` is stored by the upload, and no earlier attempt got that far, so a value proves that
  // the file has arrived.
  await cutOnce(() => customSounds(server).findOne({ name: 'Knock' })?.random)
  await admin.getByText('File uploaded').waitFor()
  await admin.getByRole('row', { name: 'Knock' }).getByRole('button', { name: 'Play' }).click()
  const player = admin.locator(`audio[id="${customSounds(server).findOne({ name: 'Knock' })!._id}"]`)
  // One played stretch of time shows that the browser really played the file, beyond the button
  // having been pressed.
  await expect.poll(() => player.evaluate((it: HTMLAudioElement) => it.played.length)).toBe(1)
  // The server names a new sound before it has the file.
  expect(missing.filter((address) => !address.endsWith('?_dc=0'))).toEqual([])

  // Loads the app anew, so the sound must come from the server. An option in a closed list is not
  // visible, hence the wait for `attached`.
  await admin.goto(`${server.url}/account/preferences`)
  await admin.locator('option', { hasText: 'Knock' }).first().waitFor({ state: 'attached' })
})
