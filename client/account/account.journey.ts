/*
 * Drives the account pages in a real browser against a test server, from preferences and profile
 * to avatars, tokens and WebDAV accounts. Each test starts its own journey, opens pages as one or
 * more users, and checks both what the page shows and what the server holds. Faults set on the
 * server make chosen calls fail, stall or lose their answer until they are lifted. Most steps wait
 * for a visible result, because page and server work asynchronously.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { webdavAccounts } from '../../server/areas/webdav'
import { digest } from '../../server/core/credentials'
import { publicSettings } from '../../server/core/settings'
import { samplePassword } from '../../server/sample/users'
import { accessibilityFaults } from '../../testing/accessibility'
import { button } from '../../testing/controls'
import { startJourney } from '../../testing/journey'

/**
 * Limited to main, so that a field of the same name elsewhere on the page is not picked.
 */
const field = (page: Page, name: string) => page.locator(`main [name="${name}"]`)
/**
 * Waiting is the check: the promise rejects if no such toast becomes visible in time.
 */
const toast = (page: Page, text: string) => page.locator('.pn-toast', { hasText: text }).waitFor()
/**
 * Only the exact text "false" counts, so a button without the attribute is taken as unable to
 * save.
 */
const canSave = async (page: Page) => (await button(page, 'Save changes').getAttribute('aria-disabled')) === 'false'

/** Key by key, over what is there. */
const type = async (page: Page, name: string, text: string) => {
  // Selects what is there, so the first key replaces it. Single keystrokes let the page's checks
  // run on every step in between.
  await field(page, name).press('ControlOrMeta+a')
  await field(page, name).pressSequentially(text)
}

/**
 * Needs an open dialog with one input. It does not wait for the outcome, which is left to the
 * caller.
 */
const answer = async (page: Page, text: string) => {
  await page.getByRole('dialog').locator('input').fill(text)
  await page.keyboard.press('Enter')
}

/**
 * The smallest useful SVG. Later steps compare the stored bytes with this buffer, so it serves as
 * input and as expected value.
 */
const picture = {
  name: 'me.svg',
  mimeType: 'image/svg+xml',
  buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"/>'),
}

test("a page that another feature brings has the account's menu too, when opened by its address", async () => {
  const ann = await (await startJourney()).open('ann', '/account/security')
  // aria-current marks the entry of the open page, so this proves both that the menu is there and
  // that it knows where it is.
  await ann.locator('.side-menu__item[aria-current]', { hasText: 'Security' }).waitFor()
})

test('a changed language turns the page, also when the first save was refused', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  await ann.locator('.sidebar__header-avatar').click()
  await ann.getByRole('menuitem', { name: 'My Account' }).click()
  await field(ann, 'language').selectOption('de')
  // The menu still reads English, since choosing a language has no effect before it is saved.
  expect(await ann.locator('.side-menu__item').allTextContents()).toEqual([
    'Preferences',
    'Profile',
    'Security',
    'Personal Access Tokens',
  ])
  expect(await accessibilityFaults(ann, 'main')).toEqual([])
  // Blanks, empty lines and a lone comma are mixed in to test the splitting. Only "launch" and
  // "budget" may reach the server, as the last check of this test shows.
  await field(ann, 'highlights').fill(' launch, budget\n\n,')
  // The radio buttons of one field share a name. The first stands for true, which is the value
  // expected on the server below.
  await field(ann, 'hideAvatars').first().check()

  // Refuses the save. The toast is awaited before the stored language is read, so the refusal has
  // been handled by then.
  server.faults.set({ method: 'saveUserPreferences', error: 'error-not-allowed' })
  await button(ann, 'Save').click()
  await toast(ann, 'Not allowed')
  expect(await ann.evaluate(() => localStorage.userLanguage)).toBe('en')

  server.faults.set({})
  // The same save again, without changing the form: a refused save must leave the changes pending.
  await button(ann, 'Save').press('Enter')
  await ann.getByRole('heading', { name: 'Einstellungen' }).waitFor()
  // The empty value stands for no chosen language, which brings the page back to English. Going to
  // German again shows that the switch works more than once.
  await field(ann, 'language').selectOption('')
  await button(ann, 'Speichern').press('Enter')
  await ann.getByRole('heading', { name: 'Preferences' }).waitFor()
  await field(ann, 'language').selectOption('de')
  await button(ann, 'Save').press('Enter')
  await ann.getByRole('heading', { name: 'Einstellungen' }).waitFor()
  // toMatchObject ignores further fields. desktopNotifications was not touched and has to keep its
  // default.
  expect(server.data.users.findOne('id-ann')).toMatchObject({
    language: 'de',
    settings: { preferences: { highlights: ['launch', 'budget'], hideAvatars: true, desktopNotifications: 'default' } },
  })
})

test('a visitor who may read without a login is asked to log in', async () => {
  const { open, server } = await startJourney()
  // With anonymous reading allowed the app opens without a user, so the account page itself has to
  // ask for the login.
  server.data.setSetting('Accounts_AllowAnonymousRead', true)
  server.data.setSetting('Accounts_AllowDeleteOwnAccount', true)
  const visitor = await open(undefined, '/account/profile')
  await visitor.getByLabel('Email or username').fill('ann')
  await visitor.getByLabel('Password', { exact: true }).fill(samplePassword)
  await visitor.keyboard.press('Enter')
  // After the login the address opened at first must show the profile. The longer timeout leaves
  // room for logging in and drawing the page.
  await expect.poll(() => field(visitor, 'username').inputValue(), { timeout: 10_000 }).toBe('ann')

  await visitor.getByRole('button', { name: 'Delete my account' }).click()
  await visitor.getByRole('dialog').locator('input').fill(samplePassword)
  await visitor.keyboard.press('Enter')
  // The login form is back, since deleting the account also ends its session.
  await visitor.getByLabel('Email or username').waitFor()
})

test('the profile checks what was changed, and asks for the password before a new email address', async () => {
  const { open, server } = await startJourney()
  // The custom fields are defined as JSON text in a setting. "Team" becomes a field of that name
  // in the form.
  server.data.setSetting('Accounts_CustomFields', '{"Team": {"type": "text"}}')
  server.data.setSetting('Accounts_AllowDeleteOwnAccount', true)
  // A status text of null has to be coped with like a missing one.
  server.data.users.update({ username: 'ann' }, { $set: { statusText: null } })
  // The group is in capitals, yet it must lead to the same page as "profile".
  const ann = await open('ann', '/account/PROFILE')
  await type(ann, 'Team', 'Design')
  await expect.poll(() => canSave(ann)).toBe(true)
  // An address whose domain has no dot is refused, which blocks the whole save although Team is
  // valid.
  await type(ann, 'email', 'ann@nowhere')
  await expect.poll(() => canSave(ann)).toBe(false)
  await type(ann, 'email', 'ann@new.example')
  // The blank and the exclamation mark are dropped while typing, which leaves "ben", the name of
  // another user. Hence both the message and the blocked save.
  await type(ann, 'username', 'b e!n')
  await ann.getByText('This username is taken').waitFor()
  expect([await field(ann, 'username').inputValue(), await canSave(ann)]).toEqual(['ben', false])
  await type(ann, 'username', 'annie')
  await type(ann, 'password', 'a new one')
  await expect.poll(() => canSave(ann)).toBe(true)
  expect(await accessibilityFaults(ann, 'main')).toEqual([])

  await button(ann, 'Save changes').click()
  await ann.getByRole('dialog').waitFor()
  // Escape gives up the question for the password without saving, and the next click must be able
  // to ask again.
  await ann.keyboard.press('Escape')
  await button(ann, 'Save changes').click()
  // A wrong password leaves the dialog open, so the next answer goes into the same one without
  // another click on the save button.
  await answer(ann, 'a guess')
  await toast(ann, 'Invalid password')
  await answer(ann, samplePassword)
  await toast(ann, 'Profile saved')
  // A new address starts as unverified, which is also why the button for resending the email is
  // expected further down.
  expect(server.data.users.findOne('id-ann')).toMatchObject({
    username: 'annie',
    emails: [{ address: 'ann@new.example', verified: false }],
    customFields: { Team: 'Design' },
  })
  // Another user can reach the account by its new name, so the change is known beyond the page
  // that made it.
  const ben = await open('ben', '/direct/annie')
  await ben.locator('.message').first().waitFor()
  expect(server.credentials.isPassword('id-ann', digest('a new one'))).toBe(true)
  await button(ann, 'Resend verification email').waitFor()
  // After the save the password field is empty and nothing is left to save.
  expect([await field(ann, 'password').inputValue(), await canSave(ann)]).toEqual(['', false])

  // The delay of 500 ms keeps the save under way while the next field is typed into. Its
  // completion must not wipe text entered in the meantime.
  server.faults.set({ method: 'saveUserProfile', delay: 500 })
  await type(ann, 'Team', 'Research')
  await button(ann, 'Save changes').click()
  await type(ann, 'password', 'typed meanwhile')
  await button(ann, 'Save changes').waitFor()
  expect(await field(ann, 'password').inputValue()).toBe('typed meanwhile')
  await type(ann, 'password', '')

  await button(ann, 'Delete my account').click()
  // Breaks the call although the password is right, so the dialog has to report the error and stay
  // open for another try.
  server.faults.set({ method: 'deleteUserOwnAccount', error: 'connection-lost' })
  await answer(ann, 'a new one')
  await ann.getByRole('dialog').getByText('The connection broke').waitFor()
  server.faults.set({})
  // The sample password was replaced by "a new one" earlier in this test, so it now counts as
  // wrong.
  await answer(ann, samplePassword)
  await ann.getByText('Your password is wrong').waitFor()
  await answer(ann, 'a new one')
  await ann.locator('input[type=password][name=pass]').waitFor()
  // Checked after the login form has appeared, when the deletion is done.
  expect(server.data.users.findOne('id-ann')).toBeUndefined()
})

test("a chosen picture waits for the save, whatever others do to theirs, and the picker's takes effect at once", async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/account/profile')
  const preview = () => ann.locator('.pn-avatar-chooser > .avatar img').getAttribute('src')
  await ann.locator('main input[type=file]').setInputFiles(picture)
  // A data URL means that the preview comes from the chosen file itself, with nothing uploaded
  // yet.
  await expect.poll(preview).toMatch(/^data:/)
  // News of someone else's avatar must not throw away Ann's unsaved choice.
  server.notifyLogged('updateAvatar', { username: 'ben' })
  // Events arrive in order.
  server.data.users.update('id-ann', { $set: { statusText: 'after the event' } })
  // Once this later change is visible, the avatar event before it has been handled too, so the
  // next check cannot pass too early.
  await expect.poll(() => field(ann, 'statusText').inputValue()).toBe('after the event')
  expect([await preview(), server.files.has('/avatar/ann')]).toEqual([expect.stringMatching(/^data:/), false])
  await button(ann, 'Save changes').click()
  await expect.poll(preview).toContain('/avatar/ann')
  expect(server.files.get('/avatar/ann')?.bytes).toEqual(picture.buffer)
  // %40 is an encoded @, the form of the address for the initials. This too is only a preview, so
  // the stored file is still there afterwards.
  await button(ann, 'Initials avatar').click()
  await expect.poll(preview).toContain('/avatar/%40ann')
  expect(server.files.has('/avatar/ann')).toBe(true)

  // From here on the picker is used, where each button changes the server without a separate save.
  await ann.getByRole('link', { name: 'Select an avatar' }).click()
  await button(ann, 'Use your initials').click()
  await expect.poll(() => server.files.has('/avatar/ann')).toBe(false)
  await ann.locator('#avatarurl').fill('no address')
  await button(ann, 'Use a URL as avatar').click()
  await toast(ann, 'The address is invalid')
  await ann.locator('main input[type=file]').setInputFiles(picture)
  await button(ann, 'Use the uploaded avatar').click()
  await expect.poll(() => server.files.get('/avatar/ann')?.type).toBe('image/svg+xml')
  // The setting offers a login service that is not configured otherwise, so pressing its button
  // has to end in a message.
  server.data.addSettings(publicSettings('OAuth', { Accounts_OAuth_Twitter: true }))
  await button(ann, 'Log in with twitter').click()
  await toast(ann, 'This login service is not set up')

  // Switching profile changes off removes the menu entry at once. Going back to the profile page
  // then has to end at home.
  server.data.setSetting('Accounts_AllowUserProfileChange', false)
  await ann.getByRole('link', { name: 'Profile' }).waitFor({ state: 'detached' })
  await ann.goBack()
  await ann.waitForURL('**/home')
})

test('a new picture is still there after a reload', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  // force-cache takes a cached answer even if it is stale, so this reads what the browser would
  // show for the image's address. It gives null while no such image is drawn.
  const shown = () =>
    ann.evaluate(async () => {
      const image = document.querySelector<HTMLImageElement>('img[src*="/avatar/ben"]')
      return image && (await fetch(image.src, { cache: 'force-cache' })).text()
    })
  // Before any upload the picture is a generated one with the initial B.
  await expect.poll(shown).toContain('>B</text>')
  const asked: string[] = []
  ann.on('request', (request) => asked.push(new URL(request.url()).pathname))
  // Mia's picture is not on the page, so this event must not cause a request for it.
  server.notifyLogged('updateAvatar', { username: 'mia' })
  // The file is stored before the event is sent, because the page may fetch the picture as soon as
  // it hears of it.
  server.files.set('/avatar/ben', { name: 'ben.svg', type: picture.mimeType, bytes: picture.buffer })
  server.notifyLogged('updateAvatar', { username: 'ben' })
  await expect.poll(shown).toBe(String(picture.buffer))
  // Checked only after Ben's later event has taken effect, when a request caused by Mia's would
  // already be recorded.
  expect(asked).not.toContain('/avatar/mia')
  // The reload starts with fresh page state, so the new picture must not depend on anything held
  // in memory.
  await ann.reload()
  await expect.poll(shown).toBe(String(picture.buffer))
})

test('an access token is shown once and works until it is replaced, and WebDAV accounts follow the server', async () => {
  const { open, server, url } = await startJourney()
  server.data.setSetting('Webdav_Integration_Enabled', true)
  // Faults for different REST paths stand side by side. The one for WebDAV stays in force until
  // the Integrations page is reached.
  server.faults.set({ rest: 'users.getPersonalAccessTokens', error: 'error-not-allowed' })
  server.faults.set({ rest: 'webdav.getMyAccounts', error: 'error-not-allowed' })
  const ann = await open('ann', '/account/tokens')
  await button(ann, 'Retry').waitFor()
  // Naming the path without an error lifts this fault alone.
  server.faults.set({ rest: 'users.getPersonalAccessTokens' })
  await button(ann, 'Retry').click()
  await ann.getByText('There are no personal access tokens').waitFor()
  // Uses the token as an outside client would: 200 means that it works, 401 that it is refused.
  const statusWith = async (token: string) =>
    (await fetch(`${url}/api/v1/me`, { headers: { 'X-User-Id': 'id-ann', 'X-Auth-Token': token } })).status
  // Reads the token from the dialog, closes it, and waits for the row ending in its last six
  // characters. After that the full token must be nowhere in the page.
  const takeToken = async () => {
    const token = await ann.getByRole('dialog').locator('strong').first().innerText()
    await button(ann, 'Ok').click()
    await ann.getByRole('cell', { name: `...${token.slice(-6)}` }).waitFor()
    expect(await ann.content()).not.toContain(token)
    return token
  }
  await field(ann, 'tokenName').fill(' deploy ')
  await button(ann, 'Add').click()
  const first = await takeToken()
  // The token works, and the field is empty again for the next one.
  expect([await statusWith(first), await field(ann, 'tokenName').inputValue()]).toEqual([200, ''])
  await button(ann, 'Regenerate token').click()
  // The button in the dialog has the same name as the one in the row, so the search is limited to
  // the dialog.
  await ann.getByRole('dialog').getByRole('button', { name: 'Regenerate token' }).click()
  const second = await takeToken()
  // Regenerating replaces the token: the first is refused from now on.
  expect([await statusWith(first), await statusWith(second)]).toEqual([401, 200])
  // The removal is carried out but its answer is lost. The refused token proves the removal on the
  // server, and the list has to learn of it after reconnecting.
  server.faults.set({ method: 'personalAccessTokens:removeToken', drop: true })
  await button(ann, 'Remove deploy').click()
  await button(ann, 'Yes').click()
  await expect.poll(() => statusWith(second)).toBe(401)
  // Whether it was done after all shows in the list.
  server.faults.set({ disconnect: 0 })
  await ann.getByText('There are no personal access tokens').waitFor()

  await ann.getByRole('link', { name: 'Integrations' }).click()
  await button(ann, 'Retry').waitFor()
  // It also retries by itself, so the button is pressed while the server still refuses.
  await Promise.all([ann.waitForRequest(/webdav.getMyAccounts/), button(ann, 'Retry').click()])
  server.faults.set({})
  await ann.getByRole('listbox').waitFor()
  const listed = () => ann.getByRole('option').allTextContents()
  await expect.poll(listed).toEqual(['Team drive', 'ann@archive.parlonet.example'])
  await ann.getByRole('listbox').selectOption({ label: 'Team drive' })
  // A refused removal must leave both accounts in the list.
  server.faults.set({ method: 'removeWebdavAccount', error: 'error-not-allowed' })
  await button(ann, 'Remove').press('Enter')
  await button(ann, 'Yes').click()
  await toast(ann, 'Not allowed')
  expect(await listed()).toHaveLength(2)
  server.faults.set({})
  // By keyboard, since the toasts may cover it.
  await button(ann, 'Remove').press('Enter')
  await button(ann, 'Yes').click()
  await expect.poll(listed).toEqual(['ann@archive.parlonet.example'])
  await ann.getByRole('link', { name: 'Preferences' }).click()
  // The change is made while another page is open, so the list has to catch up when the user
  // returns.
  webdavAccounts(server).update({}, { $set: { name: 'Archive' } })
  await ann.getByRole('link', { name: 'Integrations' }).click()
  await expect.poll(listed).toEqual(['Archive'])
})
