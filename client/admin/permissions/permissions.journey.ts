/*
 * Drives the permissions pages in browser windows and compares what they show with what the
 * journey's server has stored. The first test follows a tick from one user's grid to another
 * user's window, then a refusal that brings the tick back. The second follows a role from creation
 * to deletion, then looks at one that is held by room. Each test starts its own journey, and
 * inside a test the steps build on one another, so their order matters.
 */
import { expect, test } from 'vitest'
import { notAllowed } from '../../../server/core/errors'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'

test("a tick shows at once, reaches another user's window, and is taken back when refused", async () => {
  const { open, server } = await startJourney()
  const [admin, ann] = await Promise.all([open('admin', '/admin/permissions'), open('ann', '/admin/info')])
  const rows = admin.locator('tbody tr')
  const box = admin.getByLabel('View statistics: user')
  const refresh = ann.getByRole('button', { name: 'Refresh' })

  await expect.poll(() => rows.count()).toBe(50)
  // The grid starts with 50 rows and adds more once its own scroll area, not the window, reaches
  // the end.
  await admin.locator('.permission-grid__scroll').evaluate((area) => area.scrollTo(0, area.scrollHeight))
  await expect.poll(() => rows.count()).toBeGreaterThan(50)
  await admin.locator('#permissions-filter').fill('View STAT')
  await expect.poll(() => rows.count()).toBe(1)
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])

  // Ann's page must be drawn before the missing Refresh button proves anything: a page that is
  // still empty would give a count of 0 as well.
  await ann.getByText('Build Environment').waitFor()
  expect(await refresh.count()).toBe(0)
  await box.check()
  await refresh.waitFor()

  // Starts as a function that does nothing, because the first poll may come before the replaced
  // method has been called and has put the real rejection here.
  let refuse = () => {}
  server.replaceMethod(
    'authorization:removeRoleFromPermission',
    () =>
      new Promise((_, reject) => {
        refuse = () => reject(notAllowed())
      }),
  )
  // Playwright's uncheck fails if the box is still ticked after the click. The server's answer is
  // held back at this point, so passing shows that the tick goes without waiting for it.
  await box.uncheck()
  // Each poll refuses again, since the call may not have arrived at the first one. Rejecting a
  // promise that is already settled does nothing, so repeats don't matter.
  await expect
    .poll(() => {
      refuse()
      return box.isChecked()
    })
    .toBe(true)

  await admin.locator('#permissions-filter').fill('access-permissions')
  const own = admin.getByLabel('Access permissions: admin')
  // A plain click, because uncheck would insist on a cleared box, while here Escape has to leave
  // it ticked.
  await own.click()
  await admin.getByText('None of your other roles has this permission.').waitFor()
  await admin.keyboard.press('Escape')
  await expect.poll(() => own.isChecked()).toBe(true)

  await admin.getByRole('tab', { name: 'Settings' }).click()
  await admin.locator('#permissions-filter').fill('UTF8_Names')
  // The s flag lets the dot match line breaks, which innerText may put between the path and the
  // ID.
  await expect
    .poll(() => rows.first().innerText())
    .toMatch(/^General > Names > .*\[ID: change-setting-UTF8_Names_Validation\]/s)
})

test('a role is created, given, taken and deleted, and a room role is held room by room', async () => {
  const { open, server, url } = await startJourney()
  const page = await open('admin', '/admin/permissions/new')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const pick = async (label: string, text: string) => {
    await page.getByRole('combobox', { name: label }).fill(text)
    await page.getByRole('listbox').getByRole('option', { name: text }).first().click()
  }

  await page.getByLabel('Role', { exact: true }).fill('leader')
  await press('Save')
  await page.getByText('A role with this name already exists').waitFor()
  await page.getByLabel('Role', { exact: true }).fill('editor')
  // The delay keeps the save under way while the description is typed, so the change of address
  // from new to edit happens with unsaved text in the form.
  server.faults.set({ method: 'authorization:saveRole', delay: 300 })
  await press('Save')
  await page.getByLabel('Description').fill('Typed meanwhile')
  await page.waitForURL('**/admin/permissions/editor/edit')
  expect(await page.getByLabel('Description').inputValue()).toBe('Typed meanwhile')
  await pick('Add user', 'ben')
  await press('Add')
  await page.getByRole('cell', { name: 'ben@parlonet.example' }).waitFor()
  expect(server.data.users.findOne('id-ben')?.roles).toContain('editor')
  await page.getByRole('table').getByTitle('Remove').click()
  await press('Yes')
  await page.getByText('There are no users in this role').waitFor()
  // The list never arrives.
  await page.route(/PermissionsPage/, () => {})
  await press('Delete')
  await press('Yes, delete it!')
  await page.waitForURL('**/admin/permissions')
  expect(await page.getByText('Not Found or Not Allowed').count()).toBe(0)
  expect(server.data.roles.findOne('editor')).toBeUndefined()
  // Going back leads to the address of the deleted role. Here the not-found text is right, and no
  // form may be offered.
  await page.goBack()
  await page.getByText('Not Found or Not Allowed').waitFor()
  expect(await page.getByRole('button', { name: 'Save' }).count()).toBe(0)

  await page.goto(`${url}/admin/permissions/leader/edit`)
  await pick('Choose a room', 'general')
  expect(await page.getByRole('button', { name: 'Delete' }).count()).toBe(0)
  await pick('Add user', 'eve')
  await press('Add')
  await page.getByRole('cell', { name: 'eve@parlonet.example' }).waitFor()
  // Matching against an array also fixes its length: eve holds the role in exactly one room,
  // general.
  expect(server.data.subscriptions.find({ roles: 'leader', 'u._id': 'id-eve' })).toMatchObject([{ rid: 'id-general' }])
  await pick('Choose a room', 'news')
  await page.getByText('There are no users in this role').waitFor()
})
