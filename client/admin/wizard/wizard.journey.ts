/*
 * Drives the set-up wizard in a real page against a test server, and checks both what the page
 * shows and what the server has stored. The first test walks through the steps in one session,
 * putting bad input, a closed registration, a network fault and reloads in the way, so each part
 * depends on the state left by the one before. The second opens separate pages on one server and
 * checks where each kind of visitor ends up.
 */
import { expect, test } from 'vitest'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'

test('the wizard leads from an empty server to the home page of its administrator', async () => {
  const { open, server, url } = await startJourney({ empty: true })
  const page = await open(undefined, '/')
  const step = page.locator('[data-qa=active-step]')
  const next = () => step.getByRole('button', { name: 'Continue' }).click()
  await page.waitForURL('**/setup-wizard/1')

  await step.getByLabel(/^Name/).fill('Ada Admin')
  await step.getByLabel('Username').fill('ada')
  await step.getByLabel('Organization Email').fill('ada@nowhere')
  // The missing password keeps the button disabled. The badly formed email doesn't: it is reported
  // once Continue has been pressed.
  expect(await step.getByRole('button', { name: 'Continue' }).isDisabled()).toBe(true)
  await step.getByLabel('Password').fill('a long secret')
  await next()
  await step.getByText('The email entered is invalid').waitFor()
  // The refused form must not have created an account on the server.
  expect(server.data.users.find()).toEqual([])
  expect(await accessibilityFaults(page)).toEqual([])

  await step.getByLabel('Organization Email').fill('ADA@example.org')
  server.data.setSetting('Accounts_RegistrationForm', 'Disabled')
  await next()
  await page.getByText(/registration.* disabled/i).waitFor()
  server.data.setSetting('Accounts_RegistrationForm', 'Public')
  server.faults.set({ method: 'registerUser', drop: true })
  await next()
  // The click returns before the server has handled the call, hence the poll. Continue isn't
  // pressed again after this, so the wizard has to reach the organization's step by itself.
  await expect.poll(() => server.data.users.find()).toHaveLength(1)
  server.faults.set({})
  server.faults.set({ disconnect: 0 })

  await step.getByLabel('Organization Name').fill('Analytical Engines')
  await step.getByLabel('Organization type').selectOption('Nonprofit')
  // The administrator exists by now, so there is no way back to the step that creates one.
  expect(await step.getByRole('button', { name: 'Back' }).count()).toBe(0)
  await next()
  await step.getByLabel('Site name').fill('Never saved')
  await step.getByRole('button', { name: 'Back' }).click()
  expect(await step.getByLabel('Organization Name').inputValue()).toBe('Analytical Engines')
  await next()
  // Going Back drops what was typed: the field shows the server's value again, not "Never saved".
  expect(await step.getByLabel('Site name').inputValue()).toBe('Parlonet')

  // The step has to survive the reload through the address alone.
  await page.reload()
  await step.getByLabel('Site name').fill('Engines')
  await page.keyboard.press('Enter')
  await page.getByText(url).waitFor()
  await page.reload()
  await page.getByRole('button', { name: 'Go to your workspace' }).click()
  await page.waitForURL('**/home')
  await page.locator('a[href$="/channel/general"]').waitFor()

  expect(server.data.users.find()).toMatchObject([{ username: 'ada', roles: ['user', 'admin'] }])
  const stored = ['Organization_Name', 'Organization_Type', 'Site_Name', 'Show_Setup_Wizard'] as const
  expect(stored.map((id) => server.data.setting(id))).toEqual([
    'Analytical Engines',
    'Nonprofit',
    'Engines',
    'completed',
  ])
})

test('an unfinished set-up is for administrators only', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('Show_Setup_Wizard', 'in_progress')
  // Each row holds the user, the address opened and the address that must follow. The first
  // visitor is not signed in.
  const visits = [
    [undefined, '/setup-wizard/2', '/home'],
    ['ann', '/setup-wizard/2', '/home'],
    ['admin', '/home', '/setup-wizard/2'],
  ] as const
  await Promise.all(visits.map(async ([user, from, to]) => (await open(user, from)).waitForURL(`**${to}`)))
})
