/*
 * Drives the apps administration in real browser pages against a test server. The first journey
 * uses two pages, so that what one does must reach the other by itself; the second edits an app's
 * settings while requests are slowed, failed or cut off; the third feeds malformed records to the
 * pages. Steps build on the state left by earlier ones, so their order matters.
 */
import { expect, test } from 'vitest'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'

test('an administrator enables apps, updates one, and sees what another browser installs and removes', async () => {
  const { open, server, url } = await startJourney()
  server.data.settings.update('Apps_Framework_enabled', { $set: { value: false } })
  // With this call failing, the engine's state stays unknown, and the gate must offer a retry
  // instead of redirecting.
  server.faults.set({ method: 'apps/is-enabled', error: 500 })
  // This fault is not lifted again: the whole journey has to work without the apps' translations.
  server.faults.set({ rest: '/api/apps/languages', error: 500 })
  const admin = await open('admin', '/admin/marketplace')
  // Bound to the first page, so a row awaited after a step in the other page shows that the change
  // travelled there.
  const row = (name: string) => admin.getByRole('row', { name })
  await admin.getByRole('button', { name: 'Retry' }).waitFor()
  // Setting the fault without an error lifts it, so the retry learns that the engine is off.
  server.faults.set({ method: 'apps/is-enabled' })
  await admin.getByRole('button', { name: 'Retry' }).click()
  // The marketplace needs the engine, so its gate now leads to the page that explains apps.
  await admin.waitForURL(`${url}/admin/apps/what-is-it`)
  await admin.getByRole('button', { name: 'Enable' }).click()
  await admin.waitForURL(`${url}/admin/apps`)

  await row('Stand-up').getByRole('button', { name: 'Update' }).click()
  await row('Stand-up').getByText('Enabled').waitFor()
  await row('Lunch Poll').getByRole('button', { name: 'Options' }).click()
  await admin.getByRole('menuitem', { name: 'Disable' }).click()
  await admin.getByRole('button', { name: 'Yes' }).click()
  await row('Lunch Poll').getByText('Disabled').waitFor()
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])

  const other = await open('admin', '/admin/apps/install?url=https://example.com/a.zip')
  // The address given in the query moves into the field and leaves the page's own URL.
  await other.waitForURL(`${url}/admin/apps/install`)
  expect(await other.getByLabel('Install from URL').inputValue()).toBe('https://example.com/a.zip')
  // Emptied so that the installs below rely on the chosen file.
  await other.getByLabel('Install from URL').fill('')
  const upload = async (name: string, content: string) => {
    const file = { name, mimeType: 'application/x-zip-compressed', buffer: Buffer.from(content) }
    await other.locator('.pn-file-field input').setInputFiles(file)
    await other.getByRole('button', { name: 'Install', exact: true }).click()
  }
  // The content starts like a zip, but the name is wrong, so the name alone must cause the
  // refusal. The next upload turns this round: a fitting name with content that the server
  // rejects.
  await upload('notes.txt', 'PK')
  await other.getByText('choose a package as a .zip file').waitFor()
  await upload('broken.zip', 'no')
  await other.getByText('There has been compiler errors').waitFor()
  await upload('Own.zip', 'PK')
  await other.waitForURL(`${url}/admin/apps/private-own?version=1.0.0`)
  // The list in the first page gains the row without a reload.
  await row('Own').waitFor()

  // The pattern has no end anchor, so requests below the app's path fail as well until the route
  // is removed.
  await other.route(/api\/apps\/build-watch/, (route) => route.fulfill({ status: 500 }))
  await other.goto(`${url}/admin/apps/build-watch`)
  await other.getByRole('button', { name: 'Retry' }).waitFor()
  await other.unroute(/api\/apps\/build-watch/)
  await other.getByRole('button', { name: 'Retry' }).click()
  // The app is not installed yet, so the page for an installed app gives way to its marketplace
  // page.
  await other.waitForURL(`${url}/admin/marketplace/build-watch`)
  await admin.getByRole('button', { name: 'View Marketplace' }).click()
  await row('Build Watch').getByRole('button', { name: 'Install' }).click()
  // Installing in the first page moves the second from the marketplace page to the installed app's
  // page.
  await other.waitForURL(`${url}/admin/apps/build-watch`)
  await other.getByLabel('Token of the build server').waitFor()
  await row('Build Watch').getByText('Config Needed').waitFor()
  // A failed request says nothing about what is installed.
  await other.route(/api\/apps\/build-watch$/, (route) => route.fulfill({ status: 500 }), { times: 1 })
  await other.reload()
  await other.getByRole('button', { name: 'Retry' }).click()
  await other.getByText('Config Needed').waitFor()

  // By keyboard: a toast may lie over the button, and stays for as long as the pointer rests on it.
  await row('Build Watch').getByRole('button', { name: 'Options' }).press('Enter')
  // Uninstalling sends the other page back to the list, while the marketplace row stays and offers
  // Install again.
  await admin.getByRole('menuitem', { name: 'Uninstall' }).click()
  await admin.getByRole('button', { name: 'Yes' }).click()
  await other.waitForURL(`${url}/admin/apps`)
  await row('Build Watch').getByRole('button', { name: 'Install' }).waitFor()
})

test('an app’s page saves what was just typed, links only to safe addresses, and leads to the logs', async () => {
  const { open, server, url } = await startJourney()
  // A translation under the app's own prefix has to win over the general word for the status.
  server.data.setSetting('Custom_Translations', '{"en": {"apps-lunch-poll-Enabled": "Serving"}}')
  const admin = await open('admin', '/admin/apps')
  // Fetches the real record and swaps just the homepage, so the rest of the page is drawn from the
  // server's data.
  await admin.route(`${url}/api/apps/lunch-poll`, async (route) => {
    const { app } = await (await route.fetch()).json()
    await route.fulfill({ json: { app: { ...app, author: { ...app.author, homepage: 'javascript:alert(1)' } } } })
  })
  await admin.getByText('Lunch Poll').click()
  await admin.locator('.app-status', { hasText: 'Serving' }).waitFor()
  // The address is shown as text but gets no href, so a click cannot run the script in it.
  expect(await admin.getByText('javascript:alert(1)').getAttribute('href')).toBeNull()
  expect(await admin.getByText('help@canteen.example').getAttribute('href')).toBe('mailto:help@canteen.example')

  const office = admin.getByLabel('Address of the office')
  const save = admin.getByRole('button', { name: 'Save changes' })
  await office.fill('Elsewhere')
  await admin.getByRole('button', { name: 'Cancel' }).click()
  expect(await office.inputValue()).toBe('Harbour Street 5')
  // Differs from the stored value by spaces alone, which are trimmed before comparison, so there
  // is nothing to save.
  await office.fill(' Harbour Street 5 ')
  expect(await save.getAttribute('aria-disabled')).toBe('true')

  await admin.getByLabel('Minutes until').fill('45')
  const anonymous = admin.getByLabel('Hide who voted')
  expect(await anonymous.isChecked()).toBe(false)
  await anonymous.click()
  expect(await anonymous.isChecked()).toBe(true)
  await office.fill(' Mill Lane ')
  // Listening starts before the click, since the request could otherwise be sent before anyone
  // waits for it.
  const saving = admin.waitForRequest((request) => request.method() === 'POST')
  // The settings are loaded anew, since they have changed, before their change is answered.
  await admin.route(/lunch-poll\/settings/, async (route) => {
    const response = await route.fetch()
    // The answer to the save takes 500 ms and a reload 200 ms, so the reload can finish first.
    await admin.waitForTimeout(route.request().method() === 'POST' ? 500 : 200)
    await route.fulfill({ response })
  })
  await save.click()
  // Typed while the save is under way: the request must still carry 45, and this 50 must outlive
  // the answer.
  await admin.getByLabel('Minutes until').fill('50')
  // The office arrives trimmed and the minutes as a number, not as the text that was typed.
  expect((await saving).postDataJSON().settings).toMatchObject([
    { id: 'Office', value: 'Mill Lane', oldValue: 'Harbour Street 5' },
    { id: 'Minutes', value: 45 },
    { id: 'Anonymous', value: true },
  ])
  await expect.poll(() => office.inputValue()).toBe('Mill Lane')

  // After the connection returns the settings are loaded again, and the unsaved 50 must survive
  // that.
  server.faults.set({ disconnect: 200 })
  await admin.waitForResponse(/lunch-poll\/settings/)
  expect(await admin.getByLabel('Minutes until').inputValue()).toBe('50')
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])

  await admin.locator('.app-head').getByRole('button', { name: 'Options' }).click()
  // Fails once, so the retry reaches the server.
  await admin.route(/lunch-poll\/logs/, (route) => route.fulfill({ status: 500 }), { times: 1 })
  await admin.getByRole('menuitem', { name: 'View Logs' }).click()
  await admin.getByText('Sadly, an error has occured while loading this page.').waitFor()
  await admin.getByRole('button', { name: 'Retry' }).click()
  await admin.getByText('"setStatus" (1ms)').click()
  await admin.locator('.app-log .hljs-string', { hasText: 'auto_enabled' }).waitFor()
})

test('a malformed record of the marketplace or of an app costs only itself, and a setting goes back whole', async () => {
  const { open, url } = await startJourney()
  const admin = await open('admin', '/admin/integrations')
  // Turning this into text throws, as toString is no function, and nodeType gives it the look of a
  // DOM node. A field that lets it through would break the page.
  const bad = { toString: 1, nodeType: 1 }
  // The id is the one sound text field, so the name falls back to 'odd'; of the categories just
  // 'Sound' remains.
  const app = { id: 'odd', name: bad, version: bad, summary: bad, author: { name: bad }, categories: [bad, 'Sound'] }
  const values = [
    { key: 1, i18nLabel: 'One' },
    { key: 2, i18nLabel: 'Two' },
  ]
  // Long enough to show whether a value is cut short on its way to the field.
  const long = { id: 'd', type: 'string', i18nLabel: 'Long', value: 'a'.repeat(2000) }
  const hours = { id: 'c', type: 'select', i18nLabel: 'Hours', value: 2, values }
  // Good and bad records sit side by side: a null, an offer with a bad id, and an endpoint whose
  // methods are no list must vanish without taking their neighbours along.
  const replies = {
    '': { apps: [app] },
    '?marketplace=true': [null, { latest: { id: bad } }, { latest: app }],
    '/odd': { app: { ...app, bundledIn: 'none' } },
    '/odd/apis': { apis: [{ methods: 'get' }, { methods: ['get', bad], path: bad, computedPath: '/sound' }] },
    '/odd/settings': {
      settings: { a: null, b: { id: 'b', type: 'string', i18nLabel: 'Kept', value: bad }, c: hours, d: long },
    },
  }
  for (const [path, json] of Object.entries(replies)) {
    // Compares the whole address, so the list with and without its query can have different
    // replies.
    await admin.route(
      ({ href }) => href === `${url}/api/apps${path}`,
      (route) => route.fulfill({ json }),
    )
  }
  await admin.goto(`${url}/admin/marketplace`)
  await admin.getByRole('row', { name: 'odd' }).getByText('Sound').click()
  await admin.getByText(`curl -X GET ${url}/sound`).waitFor()
  await admin.getByLabel('Kept').waitFor()
  expect(await admin.getByLabel('Long').inputValue()).toBe(long.value)

  // The stored number 2 selects the option whose key became '2'.
  expect(await admin.getByLabel('Hours').inputValue()).toBe('2')
  await admin.getByLabel('Hours').selectOption('One')
  const saving = admin.waitForRequest((request) => request.method() === 'POST')
  await admin.getByRole('button', { name: 'Save changes' }).click()
  // The whole setting is sent, with its numeric keys and old value intact; the new value is a
  // string because it comes from the select. The placeholder is the single space filled in on
  // loading. The other settings are unchanged and stay out.
  const sent = { ...hours, value: '1', oldValue: 2, hasChanged: true, i18nPlaceholder: ' ' }
  expect((await saving).postDataJSON().settings).toEqual([sent])
})
