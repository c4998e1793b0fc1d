/*
 * Walks through creating a forum, browsing the directory and joining by invitation, in real pages
 * against a test server. Each journey starts its own server, whose settings, records and faults
 * the test changes directly, and then acts in the page by role and label as a user would. Results
 * are read from the page, its address or the server's data. The order of steps matters throughout,
 * since later ones build on names, uses and settings left by earlier ones.
 */
import type { Page } from 'playwright'
import { expect, test, vi } from 'vitest'
import { invites } from '../../server/areas/invites'
import { createRoom } from '../../server/chat/rooms'
import { ServerError } from '../../server/core/errors'
import { accessibilityFaults } from '../../testing/accessibility'
import { signIn } from '../../testing/controls'
import { startJourney } from '../../testing/journey'

/**
 * Returns a locator, which is resolved anew at each use, so it can be kept while the dialog
 * changes.
 */
const openCreateDialog = async (page: Page) => {
  await page.getByRole('button', { name: 'Create new' }).click()
  await page.getByRole('menuitem', { name: 'Forum' }).click()
  return page.getByRole('dialog')
}

test('a group is created under a clean, free name, and its members see it at once', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('API_Tokenpass_URL', 'http://localhost/tokenpass')
  server.data.setSetting('E2E_Enable', true)
  const organization = { id: 7, name: 'Seven Seas', abbreviation: 'S7' }
  // The same organization stands in two roles, yet it is chosen once and has to reach the room as
  // a single object.
  server.data.users.update({ username: 'ann' }, { $set: { cvpData: { roles: [{ organization }, { organization }] } } })
  // The query "from=mail" is there to be kept: the address of the new room must still carry it.
  const [ann, ben] = await Promise.all([open('ann', '/home?from=mail'), open('ben', '/home')])
  const dialog = await openCreateDialog(ann)
  const name = dialog.getByLabel('Name', { exact: true })
  const create = dialog.getByRole('button', { name: 'Create', exact: true })

  await name.fill('general')
  await dialog.getByText('already exists').waitFor()
  expect(await create.isDisabled()).toBe(true)
  await name.fill('')
  expect(await create.isDisabled()).toBe(true)
  // Typed key by key, so the cleaning has to work during input: capitals become small, the space
  // and the exclamation mark go, and "My Team!" ends as "myteam".
  await name.pressSequentially('My Team!')
  expect(await name.inputValue()).toBe('myteam')
  await dialog.getByRole('combobox', { name: 'Invite Users' }).fill('ben')
  await dialog.getByRole('option', { name: '@ben' }).first().click()
  await dialog.getByLabel('Organization').selectOption('S7')

  await dialog.getByLabel('Encrypted').check()
  await dialog.getByLabel('Broadcast').check()
  await dialog.getByLabel('Broadcast').uncheck()
  await dialog.getByLabel('Token Controlled Access').check()
  // Token control without any token is incomplete, so the button is disabled until one is entered
  // or the option is switched off.
  expect(await create.isDisabled()).toBe(true)
  await dialog.getByLabel('Tokens required').fill('gold')
  await dialog.getByLabel('Minimum needed').fill('5')
  // Enter in this field adds the token and must not submit the dialog, which is used further
  // below.
  await ann.keyboard.press('Enter')
  await dialog.getByRole('button', { name: 'Remove gold' }).waitFor()
  expect(await accessibilityFaults(ann, '.create-channel')).toEqual([])
  // Switched off after a token was added: the room must then be stored without any `tokenpass`.
  await dialog.getByLabel('Token Controlled Access').uncheck()

  await create.click()
  await ann.waitForURL('**/group/myteam?from=mail')
  await ben.getByRole('link', { name: 'myteam' }).waitFor()
  const room = server.data.rooms.findOne({ name: 'myteam' })
  // Broadcast was switched on after Encrypted and then off again. What remains is a private,
  // read-only room without encryption.
  expect(room).toMatchObject({ t: 'p', ro: true, broadcast: false, encrypted: false, cvpOrganization: organization })
  expect(room?.tokenpass).toBeUndefined()
})

test('a name that turns out to be taken keeps the dialog open for another', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  const dialog = await openCreateDialog(ann)
  const create = dialog.getByRole('button', { name: 'Create', exact: true })
  // A forum is private unless this is switched off, which is why the address below begins with
  // "channel" and the one in the first test with "group".
  await dialog.getByLabel('Private forum').click()
  // Created behind the dialog's back, so the page cannot know of the name in advance.
  createRoom(server, { t: 'c', name: 'brunch' })
  // Faster than the check of the name.
  await dialog.getByLabel('Name', { exact: true }).fill('brunch')
  // The short limit makes the test fail if the button is already disabled, as the refusal is meant
  // to come from the creation itself.
  await create.click({ timeout: 500 })
  await dialog.getByText('already exists').waitFor()
  await dialog.getByLabel('Name', { exact: true }).fill('dinner')
  await create.click()
  await ann.waitForURL('**/channel/dinner')
})

test('the directory pages without repeats, drops a late answer, and tells a failure', async () => {
  const { open, server } = await startJourney()
  for (let number = 0; number < 500; number++) createRoom(server, { t: 'c', name: `bulk-${number}` })
  const ann = await open('ann', '/home')
  const rows = ann.locator('tbody tr')
  // Holds the answer for the channels back until the tab has changed. If it were still accepted,
  // channels would show up among the users.
  server.faults.set({ method: 'browseChannels', delay: 300 })
  await ann.getByRole('button', { name: 'Directory' }).click()
  await ann.getByRole('tab', { name: 'Users' }).click()
  await ann.getByRole('cell', { name: 'Ada Admin' }).waitFor()
  expect(await rows.filter({ hasText: /general|bulk/ }).count()).toBe(0)
  expect(await ann.getByRole('columnheader', { name: 'Email' }).count()).toBe(0)

  server.faults.set({ method: 'browseChannels', delay: 10 })
  // No user matches, but the words stay in the search box and apply to the channels once that tab
  // opens.
  await ann.getByRole('searchbox').fill('bulk')
  await ann.getByText(/No results found for:? bulk/).waitFor()
  await ann.getByRole('tab', { name: 'Channels' }).click()
  // Each poll scrolls to the end, which calls for more rows, and then counts those that are there.
  const scroll = async () => {
    await ann.locator('.pn-list__scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
    return rows.count()
  }
  await expect.poll(scroll, { interval: 10, timeout: 20_000 }).toBe(500)
  // The count alone could hide a row shown twice in place of a missing one; 500 different names
  // rule that out.
  expect(new Set(await rows.locator('.directory__name').allTextContents()).size).toBe(500)

  await ann.getByRole('searchbox').fill('general')
  await expect.poll(() => rows.count(), { timeout: 5000 }).toBe(1)
  expect(await accessibilityFaults(ann, '.pn-page-frame')).toEqual([])
  await rows.click()
  await ann.waitForURL('**/channel/general')

  // Replaced only now, so that going back to the directory meets an error where it worked before.
  server.replaceMethod('browseChannels', () => {
    throw new ServerError(500, 'Internal server error')
  })
  await ann.goBack()
  await ann.getByRole('button', { name: 'Retry' }).waitFor()
})

test('an invitation leads through registration into its room, and a bad link says so', async () => {
  const { open, server, url } = await startJourney()
  server.data.setSetting('Accounts_RegistrationForm', 'Secret URL')
  server.data.setSetting('Accounts_AllowAnonymousRead', true)
  const { _id: rid } = createRoom(server, { t: 'p', name: 'inner-circle' })
  // With a single use allowed, the registration below spends the invitation, and the second visit
  // has to be refused.
  invites(server).insert({ _id: 'come', rid, userId: 'id-ann', days: 0, maxUses: 1, uses: 0, createdAt: new Date() })

  const zoe = await open(undefined, '/register/wrong')
  await zoe.getByText('The URL provided is invalid.').waitFor()
  await zoe.goto(`${url}/register/join-us`)
  await zoe.getByLabel('Confirm your password').waitFor()

  // Whoever only looks at an invitation can go on reading.
  await zoe.goto(`${url}/channel/lunch`)
  await zoe.locator('.message').first().waitFor()
  // Changes the address without loading the page anew, so going back returns to a client that is
  // still reading anonymously.
  await zoe.evaluate(() => {
    history.pushState(null, '', '/invite/come')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  await zoe.getByLabel('Confirm your password').waitFor()
  await zoe.goBack()
  await zoe.locator('.message').first().waitFor()

  const used = vi.fn()
  // Counts the requests that redeem an invitation: the whole way through registration may send
  // just one.
  zoe.on('request', (request) => request.url().endsWith('useInviteToken') && used())
  await zoe.goto(`${url}/invite/come`)
  await zoe.getByLabel('Confirm your password').fill('secret')
  await zoe.getByLabel('Password', { exact: true }).fill('secret')
  await zoe.getByLabel('Name').fill('Zoe')
  await zoe.getByLabel('Email').fill('zoe@parlonet.example')
  await zoe.keyboard.press('Enter')
  await expect.poll(() => zoe.getByLabel('Username').inputValue(), { timeout: 10_000 }).toBe('zoe')
  // What is shown is sent, whatever else the server would suggest by now.
  server.faults.set({ method: 'getUsernameSuggestion', error: 500 })
  await zoe.getByRole('button', { name: 'Use this username' }).click()
  await zoe.waitForURL('**/group/inner-circle')
  await zoe.locator('.message').first().waitFor()
  expect(used).toHaveBeenCalledOnce()

  await zoe.goto(`${url}/invite/come`)
  await zoe.getByText('Invalid or expired invite token').waitFor()

  // Where nobody may register, members sign in.
  server.data.setSetting('Accounts_RegistrationForm', 'Disabled')
  // One use is already spent, so a limit of 2 leaves exactly one for the next member.
  invites(server).update('come', { $set: { maxUses: 2 } })
  const cy = await open(undefined, '/invite/come')
  // The failed attempt comes first to show that the invitation outlasts it: the right password
  // still leads into the room.
  await signIn(cy, 'cy', 'wrong')
  await cy.getByRole('alert').waitFor()
  expect(await cy.getByRole('button', { name: 'Register a new account' }).count()).toBe(0)
  await signIn(cy, 'cy')
  await cy.waitForURL('**/group/inner-circle')
})
