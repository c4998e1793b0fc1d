/*
 * Walks through the administration in real pages against a test server: its menu and search, who
 * gets in, which settings they see, and the question about the site's address. Permissions,
 * settings and slow answers are changed on the server while a page is open, so the tests also
 * cover how the client follows live changes. Where something must be absent, a test first waits
 * for a sign that the page has been drawn, since a count of 0 on an unfinished page would prove
 * nothing.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../testing/journey'

test('the menu leads into the administration, finds groups by their settings, and leads back to the room', async () => {
  const { open, url } = await startJourney()
  const admin = await open('admin', '/channel/general')
  await admin.locator('.message').first().waitFor()
  await admin.locator('.sidebar').getByRole('button', { name: 'Options', exact: true }).first().click()
  await admin.getByRole('menuitem', { name: 'Administration' }).click()
  await admin.waitForURL(`${url}/admin/info`)

  // The list right after the search box holds the groups; the one before it holds the pages and
  // would spoil the comparison.
  const groups = () => admin.locator('.admin-search + ul a').allTextContents()
  await expect.poll(groups).toContain('Accounts')
  // The full number, taken before any search, for the comparison at the end.
  const { length } = await groups()
  const search = admin.locator('[name=settings-search]')
  // Capitals show that case doesn't matter, and the open bracket that the text isn't used as a
  // regular expression, where it would be a syntax error.
  await search.pressSequentially('PERIOD (SEC')
  expect(await groups()).toEqual(['Message'])
  await search.fill('')
  await search.pressSequentially('smtp')
  expect(await groups()).toEqual(['Email'])
  await search.fill('nothing is called so')
  // A search without a match shows all the groups rather than an empty list.
  expect(await groups()).toHaveLength(length)

  await admin.locator('.side-menu').getByRole('button', { name: 'Close' }).click()
  // Closing the menu returns to the room the visit began in, not to a fixed page.
  await admin.waitForURL(`${url}/channel/general`)

  await admin.goto(`${url}/admin/no/such/page`)
  await admin.getByText('Oops, page not found').waitFor()
})

test('whoever may open one page of the administration is led there', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  const options = ann.locator('.sidebar').getByRole('button', { name: 'Options', exact: true })
  await ann.locator('.message').first().waitFor()
  expect(await options.count()).toBe(0)
  // Granted while the page is open: the click below waits for the button, which has to appear
  // without a reload.
  server.data.permissions.update('run-import', { $set: { roles: ['user'] } })
  await options.click()
  await ann.getByRole('menuitem', { name: 'Administration' }).click()
  await ann.getByRole('link', { name: 'Import' }).waitFor()
})

test('the editor follows the permissions, also while it is loading', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/admin/General')
  // Replaces the whole list of roles, so a call without roles takes the permission away from
  // everyone.
  const grant = (permission: string, ...roles: string[]) =>
    server.data.permissions.update(permission, { $set: { roles } })
  const refusal = ann.getByText('You are not authorized to view this page.')
  await refusal.waitFor()
  expect(await ann.locator('[name=settings-search]').count()).toBe(0)

  grant('view-privileged-setting', 'user')
  await ann.getByLabel('Site name').waitFor()
  // With the answer slowed down, the permission and the setting change around a load that takes
  // time. The editor must still end up with the newest value.
  server.faults.set({ method: 'private-settings/get', delay: 300 })
  grant('view-privileged-setting')
  await refusal.waitFor()
  server.data.setSetting('Site_Name', 'Changed meanwhile')
  grant('view-privileged-setting', 'user')
  await expect.poll(() => ann.getByLabel('Site name').inputValue()).toBe('Changed meanwhile')

  const shown = () => ann.locator('.setting').count()
  // The two narrower permissions come first and the wide one is withdrawn last. What remains is
  // the single selected setting, and a second grant makes it two.
  grant('manage-selected-settings', 'user')
  grant('change-setting-Site_Name', 'user')
  grant('view-privileged-setting')
  await expect.poll(shown).toBe(1)
  grant('change-setting-Language', 'user')
  await expect.poll(shown).toBe(2)
})

test('a manager gets only the settings that were selected for them, and is told that other groups are not there', async () => {
  const { open, url } = await startJourney()
  const mia = await open('mia', '/admin/Livechat')
  await mia.getByText('Enable office hours').waitFor()
  expect(await mia.locator('.setting').count()).toBe(2)
  await mia.goto(`${url}/admin/Email`)
  await mia.getByText('Not Found or Not Allowed').waitFor()
})

test('only an administrator is offered to correct the address of the site', async () => {
  const { open, server, url } = await startJourney()
  // The address contains tags on purpose: finding them as text shows that they are displayed, not
  // rendered.
  server.data.setSetting('Site_Url', 'http://localhost:1/<i>old</i>')
  // Slows the answer about the user, so the pages have to cope with not knowing at first who is
  // there.
  server.faults.set({ rest: 'me', delay: 300 })
  const [ann, admin] = [await open('ann', '/home'), await open('admin', '/home')]
  await admin.getByText('http://localhost:1/<i>old</i>').waitFor()
  await ann.locator('.sidebar').waitFor()
  await admin.getByRole('button', { name: 'Yes' }).click()
  await expect.poll(() => server.data.setting('Site_Url')).toBe(url)
  // Checked last, after the administrator's question has come and been answered, so that a wrong
  // one would have had time to appear.
  expect(await ann.getByRole('dialog').count()).toBe(0)

  server.data.setSetting('Site_Url', '')
  await admin.reload()
  await admin.getByRole('button', { name: 'Create new' }).click()
  await admin.getByRole('menuitem', { name: 'Forum' }).click()
  const name = admin.getByRole('dialog').getByLabel('Name', { exact: true })
  await name.fill('plans')
  // Brings up the question while another dialog is being filled in.
  server.data.setSetting('Site_Url', 'http://localhost:2')
  await admin.getByText('http://localhost:2').waitFor()
  // Typed without clicking a field, so the letters go wherever the focus is.
  await admin.keyboard.type('formay')
  await admin.keyboard.press('Escape')
  // "plans" and "formay" are joined in the name field: the question didn't take the focus, and
  // Escape didn't close the form beneath it.
  expect(await name.inputValue()).toBe('plansformay')
})
