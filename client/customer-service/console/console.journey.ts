/*
 * Plays a manager's work in the console through a browser, and checks the outcome on the page, in
 * the server's records and in the widget that visitors see. Tests also change records or set
 * faults behind the page's back, to see what it does when data has gone or a request fails. Within
 * a test the order of steps matters, since later ones build on what earlier ones saved. Waiting
 * for a text or polling a count stands between an action and its check, because the page answers
 * asynchronously.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { officeHours } from '../../../server/areas/customerService/console/officeHours'
import { addSampleChats } from '../../../server/areas/customerService/console/sampleChats'
import { tables } from '../../../server/areas/customerService/tables'
import { ServerError } from '../../../server/core/errors'
import { accessibilityFaults } from '../../../testing/accessibility'
import { press } from '../../../testing/controls'
import { startJourney } from '../../../testing/journey'
import { startShopJourney, straightToChat } from '../../../testing/shop'
import type { Days } from './records'

const follow = (page: Page, name: string) => page.getByRole('link', { name, exact: true }).click()
/**
 * Exact, because Playwright otherwise also takes labels that merely contain the name, and an
 * action on more than one match fails.
 */
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true })
const answer = (page: Page, question: string, name: string) =>
  page.getByRole('radiogroup', { name: question, exact: true }).getByLabel(name).check()
const rows = (page: Page) => page.locator('tbody tr')

/**
 * Types key by key rather than filling at once, so that the suggestions come up as they do for a
 * person, then takes the one that names the user.
 */
const pick = async (page: Page, label: string, username: string) => {
  await page.getByRole('combobox', { name: label }).pressSequentially(username)
  await page.getByRole('option', { name: username }).click()
}

test('a department, a trigger and a colour reach the widget that the snippet installs', async () => {
  const { open, server, newBrowser, visit } = await startShopJourney({
    Livechat_force_accept_data_processing_consent: false,
  })
  const page = await open('mia', '/livechat-manager/departments/new')
  await field(page, 'Name').fill(' Repairs ')
  await pick(page, 'Add agent', 'uma')
  await press(page, 'Add')
  await field(page, 'Order uma').fill('3')
  // Not pressing "Add" is as good.
  await pick(page, 'Add agent', 'sam')
  await press(page, 'Save')
  await page.getByText('Please fill an email').waitFor()
  // There is text now, but no address, so a different message is due than for the empty field.
  await field(page, 'Email').fill('repairs')
  await press(page, 'Save')
  await page.getByText('The email entered is invalid').waitFor()
  // An empty email is accepted this time because the department no longer shows on the offline
  // page; the first save, with the field just as empty, was refused.
  await field(page, 'Email').fill('')
  await answer(page, 'Show on offline page', 'No')
  await press(page, 'Save')
  await rows(page).filter({ hasText: 'Repairs' }).click()
  expect(await field(page, 'Order uma').inputValue()).toBe('3')
  // Another manager takes her out while the order is being changed here.
  const { departmentAgents } = tables(server)
  // The open form still holds uma with order 3. Saving it for sam's sake must work all the same
  // and must not bring her back.
  departmentAgents.remove(departmentAgents.findOne({ username: 'uma', order: 3 })!._id)
  await field(page, 'Order sam').fill('2')
  await press(page, 'Save')
  await rows(page).filter({ hasText: 'Repairs' }).click()
  expect(await field(page, 'Order sam').inputValue()).toBe('2')
  expect(await field(page, 'Order uma').count()).toBe(0)

  await follow(page, 'Appearance')
  await field(page, 'Title').fill('Ask us ')
  await field(page, 'Title bar color').fill('#aa2200')
  await press(page, 'Save')
  await page.getByText('Settings updated').waitFor()
  // The title was typed with a space at its end and is stored without it.
  expect(server.data.setting('Livechat_title')).toBe('Ask us')

  const { widget, sees } = await visit()
  await sees('Ask us')
  // Options of a closed select don't count as visible, so the wait is for presence only.
  await widget.locator('option', { hasText: 'Repairs' }).waitFor({ state: 'attached' })
  const background = (header: Element) => getComputedStyle(header).backgroundColor
  // The browser reports colours in decimal: aa is 170, 22 is 34 and 00 is 0.
  expect(await widget.locator('.header').evaluate(background)).toBe('rgb(170, 34, 0)')

  await follow(page, 'Triggers')
  await follow(page, 'New Trigger')
  await answer(page, 'Enabled', 'Yes')
  // Not a valid expression, since * has nothing before it to repeat. The missing sender is
  // reported in the same go, so both messages are awaited.
  await field(page, 'Enter a regular expression').fill('*avatar')
  await press(page, 'Save')
  await page.getByText('The field Sender is required').waitFor()
  await page.getByText('Invalid regular expression').waitFor()
  await field(page, 'Enter a regular expression').fill('avatar')
  // Going to another condition and back must not lose the "avatar" typed before; the stored
  // condition below shows that it was kept.
  await field(page, 'Condition').selectOption('time-on-site')
  await field(page, 'Condition').selectOption('page-url')
  await field(page, 'Sender').selectOption('custom')
  await field(page, 'Name of agent').fill('Robin')
  await field(page, 'Message').fill('Looking for something?')
  await press(page, 'Save')
  await expect.poll(() => rows(page).count()).toBe(2)
  expect(tables(server).triggers.findOne({ enabled: true })?.conditions).toEqual([
    { name: 'page-url', value: 'avatar' },
  ])

  await follow(page, 'Installation')
  const snippet = await page.getByRole('textbox', { name: 'Installation' }).inputValue()
  const site = await newBrowser()
  // Serves a bare page holding nothing but the snippet, at an address on the server's own origin.
  // Its path contains "avatar", which the trigger's page-url condition needs in order to match.
  await site.route('**/avatar/site', (route) =>
    route.fulfill({ contentType: 'text/html', body: `<body>${snippet}</body>` }),
  )
  await site.goto(`${server.url}/avatar/site`)
  await site.frameLocator('#parlonet-iframe').getByText('Looking for something?').first().waitFor()
})

test('office hours are shown in local time, saved in UTC, and close the widget', async () => {
  const { open, server, visit } = await startShopJourney(straightToChat)
  // A copy taken before anything is touched, so that the comparison at the end does not depend on
  // records that the page may change meanwhile.
  const stored = structuredClone(officeHours(server))
  // With the hours not loaded the page offers Retry and no Save, so nothing can be stored from a
  // form that was never filled.
  server.faults.set({ rest: 'livechat/office-hours', error: 'error-not-allowed' })
  const page = await open('mia', '/livechat-manager/officeHours', { timezoneId: 'Africa/Lagos' })
  await page.getByRole('button', { name: 'Retry' }).waitFor()
  expect(await page.getByRole('button', { name: 'Save' }).count()).toBe(0)

  server.faults.set({})
  await press(page, 'Retry')
  // Opening at 21:00 and closing at 07:00 would end the day before it starts. Once the focus moves
  // on to Tuesday, Monday is back at 08:00 to 20:00.
  await field(page, 'Monday, Open').pressSequentially('0900PM')
  await field(page, 'Monday, Close').pressSequentially('0700AM')
  await field(page, 'Tuesday, Open').focus()
  expect([await field(page, 'Monday, Open').inputValue(), await field(page, 'Monday, Close').inputValue()]).toEqual([
    '08:00',
    '20:00',
  ])

  // A refused save must show the error and not the message of success as well.
  server.faults.set({ method: 'livechat:saveOfficeHours', error: 'error-not-authorized' })
  await press(page, 'Save')
  await page.getByText('Not authorized').first().waitFor()
  expect(await page.getByText('Office hours updated').count()).toBe(0)

  server.faults.set({})
  await answer(page, 'Office hours enabled', 'True')
  // The boxes are the days; each one that is ticked is unticked with the keyboard.
  for (const day of await page.getByRole('checkbox').all()) if (await day.isChecked()) await day.press('Space')
  await press(page, 'Save')
  await page.getByText('Office hours updated').waitFor()
  // Only the open flags differ. Lagos is an hour ahead of UTC, so the times match again only if
  // they were converted both on loading and on saving.
  expect(officeHours(server)).toEqual(stored.map((day) => ({ ...day, open: false })))
  // Office hours are enabled and no day is open, so a visitor is offered to leave a message
  // instead of a chat.
  await (await visit()).sees('Leave a message')
})

test('the figures show a chat just held, and slow refreshes never overlap', async () => {
  const { open, server, startChat } = await startShopJourney(straightToChat)
  const { agent } = await startChat()
  await agent.say('Good morning')
  const page = await open('mia', '/livechat-manager/analytics')
  // Finds the term with exactly this title and reads the description right after it.
  const figure = (title: string) => page.locator(`dt:text-is("${title}") + dd`).innerText()
  // The agent's greeting is one of the two messages; the other came with the start of the chat.
  expect([await figure('Total conversations'), await figure('Total messages')]).toEqual(['1', '2'])
  await page.getByRole('row', { name: 'sam 1' }).waitFor()

  // From then on the canvas shows the figures.
  await page.locator('canvas[style]').waitFor()
  await page.locator('.figures-card tbody tr').first().waitFor({ state: 'attached' })
  const picture = () => page.locator('canvas').evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL())
  const chats = await picture()
  await field(page, 'Chart').selectOption('Total messages')
  await page.getByRole('row', { name: 'sam 2' }).waitFor()
  // Comparing the canvas as an image is the way to see that it was drawn anew. It is polled
  // because drawing may come after the table has changed.
  await expect.poll(picture).not.toBe(chats)

  // Only the agents' table fails for the previous week. Its old row "sam 2" has to go, as it would
  // otherwise be read as a figure of that week.
  server.faults.set({ method: 'livechat:getAgentOverviewData', error: 500 })
  await page.getByRole('button', { name: 'Previous' }).click()
  await page.getByRole('row', { name: 'sam 2' }).waitFor({ state: 'detached' })
  server.faults.set({})
  await page.getByRole('alert').getByRole('button', { name: 'Close' }).click()
  await page.locator('.lc-date-picker-btn').click()
  await page.getByText('Custom dates').click()
  // Digits are typed as month, day and year, the order of an American date field: 03 01 2020 is 1
  // March.
  await field(page, 'From').pressSequentially('03012020')
  await field(page, 'To').pressSequentially('03052020')
  await page.keyboard.press('Enter')
  await page.getByText('Mar 1 2020 to Mar 5 2020').waitFor()
  // The chat was held today, outside the chosen days, so the count falls to 0.
  await expect.poll(() => figure('Total conversations')).toBe('0')

  // From here the page's timers run only as far as the test lets them, which makes the refreshes
  // countable.
  await page.clock.install()
  const held: (() => void)[] = []
  // Each request is held until its function is called, so the test decides when an answer arrives.
  // void discards the number that push returns.
  await page.route('**/conversation-totalizers*', (route) => void held.push(() => route.continue()))
  await follow(page, 'Real-time Monitoring')
  await expect.poll(() => held.length).toBe(1)
  // Sixteen seconds pass while the first request is unanswered. Refreshes come after 5 seconds
  // further down, so overlapping ones would have shown up in the count by now.
  await page.clock.runFor(16_000)
  held[0]()
  expect(await figure('Open conversations')).toBe('1')
  expect(held).toHaveLength(1)
  const perAgent = page.getByRole('region', { name: 'Chats per agent' })
  await perAgent.getByText('Show as table').click()
  await perAgent.getByRole('row', { name: 'sam 1 0' }).waitFor()
  await agent.call('livechat:transfer', { roomId: agent.rid, userId: 'id-uma' })
  // The first answer is in, so the next refresh may start, and it has to bring uma's chat and
  // sam's zero.
  await page.clock.runFor(5000)
  await expect.poll(() => held.length).toBe(2)
  held[1]()
  await perAgent.getByRole('row', { name: 'uma 1 0' }).waitFor()
  await perAgent.getByRole('row', { name: 'sam 0 0' }).waitFor()
  await page.clock.runFor(5000)
  await expect.poll(() => held.length).toBe(3)
  // The third request is never let through. The page has to give up on it, say so, and then ask a
  // fourth time instead of waiting for good.
  await page.clock.runFor(40_000)
  await page.getByText('The server did not answer in time').waitFor()
  await expect.poll(() => held.length).toBe(4)
  expect(await accessibilityFaults(page, '.pn-page-frame')).toEqual([])
})

test("the analytics open on the week of the user's language", async () => {
  const { open, server } = await startJourney()
  server.data.users.update({ username: 'mia' }, { $set: { language: 'de' } })
  const firstDays: number[] = []
  // Records the weekday on which each requested range begins; the empty answer is enough for the
  // page to go on.
  server.replaceMethod('livechat:getAnalyticsOverviewData', (asked) => {
    firstDays.push(new Date((asked as { daterange: Days }).daterange.from).getUTCDay())
    return []
  })
  await open('mia', '/livechat-manager/analytics', { timezoneId: 'UTC' })
  // German weeks begin on Monday, day 1. The last request counts, as an earlier one may have gone
  // out before the dates of that language were there. The browser runs in UTC, so that the local
  // and the UTC weekday agree.
  await expect.poll(() => firstDays.at(-1)).toBe(1)
})

test('current chats are paged, filtered and removed', async () => {
  const { open, server } = await startJourney()
  addSampleChats(server)
  const page = await open('mia', '/livechat-manager/current')
  await press(page, 'Load more')
  // Two pages of 50.
  await expect.poll(() => rows(page).count()).toBe(100)
  const before = server.data.rooms.find({ t: 'l' }).length
  await rows(page).getByRole('button').first().click()
  await press(page, 'Yes')
  // After a removal the list is back to its first page, so 100 rows become 50 and not 99.
  await expect.poll(() => rows(page).count()).toBe(50)
  expect(server.data.rooms.find({ t: 'l' })).toHaveLength(before - 1)

  await field(page, 'Guest').fill('lena')
  await pick(page, 'Served By', 'uma')
  await press(page, 'Filter')
  const expected = server.data.rooms.find({ fname: /Lena/, 'servedBy.username': 'uma' }).length
  await expect.poll(() => rows(page).count()).toBe(expected)
  // Typing and deleting a letter undoes the earlier choice of uma, so that the next filter goes by
  // the guest alone.
  await page.getByRole('combobox', { name: 'Served By' }).pressSequentially('x')
  await page.keyboard.press('Backspace')
  await press(page, 'Filter')
  const all = server.data.rooms.find({ fname: /Lena/ }).length
  await expect.poll(() => rows(page).count()).toBe(all)

  await press(page, 'More')
  await page.getByText('Delete all closed chats').click()
  await page.getByText('also those that the filter hides').waitFor()
  await press(page, 'Yes')
  await page.getByText('No results found').waitFor()
  // Deleting ignores the filter, which still says "lena": every closed chat is gone and the three
  // open ones remain.
  expect(server.data.rooms.find({ t: 'l' }).map(({ open }) => open)).toEqual([true, true, true])
})

test('agents, managers and custom fields are added and removed, by managers only', async () => {
  const { open, server } = await startJourney()
  const page = await open('mia', '/livechat-manager/agents')
  await pick(page, 'Search by username', 'ben')
  await press(page, 'Add')
  await rows(page).getByText('Ben Brook').click()
  await page.locator('.contextual-bar').getByText('@ben', { exact: true }).waitFor()
  await press(page, 'Remove ben')
  await page.getByRole('dialog').getByText('ben').waitFor()
  await press(page, 'Yes')
  await expect.poll(() => rows(page).count()).toBe(2)
  // The bar showed the agent who was just removed, so it has to close along with the row.
  expect(await page.locator('.contextual-bar').count()).toBe(0)

  await follow(page, 'Managers')
  // The page before it has the same field.
  await page.getByRole('heading', { name: 'Livechat managers' }).waitFor()
  await pick(page, 'Search by username', 'ben')
  await press(page, 'Add')
  await rows(page).getByText('Ben Brook').waitFor()
  await press(page, 'Remove ben')
  await press(page, 'Yes')
  await rows(page).getByText('Ben Brook').waitFor({ state: 'detached' })

  await follow(page, 'Custom Fields')
  await follow(page, 'New Custom Field')
  await field(page, 'Field').fill('order id')
  await field(page, 'Label').fill('Order')
  await press(page, 'Save')
  await page.getByText('Invalid custom field name').waitFor()
  await field(page, 'Field').fill('order-id')
  await press(page, 'Save')
  await rows(page).getByText('order-id').waitFor()
  // Removed behind the list's back, so the row is still there to click. The form can't load the
  // field and must offer Retry without Save.
  tables(server).customFields.remove('order-id')
  await rows(page).getByText('order-id').click()
  await page.getByRole('button', { name: 'Retry' }).waitFor()
  expect(await page.getByRole('button', { name: 'Save' }).count()).toBe(0)

  // sam is no manager: the page is refused to him and the side menu has no items.
  const outsider = await open('sam', '/livechat-manager/agents')
  await outsider.getByText(/not found or not allowed/i).waitFor()
  expect(await outsider.locator('.side-menu__item').count()).toBe(0)
})

test('only a saved webhook is tested, and Facebook stays off after an error', async () => {
  const { open, server, url } = await startJourney()
  // The test server answers its own webhook, so the test request has somewhere to go.
  server.rest('POST', 'hook', () => ({}))
  server.data.setSetting('Livechat_Facebook_API_Key', 'key')
  const page = await open('mia', '/livechat-manager/webhooks')
  await field(page, 'Webhook URL').fill(`${url}/api/v1/hook`)
  // The address is typed but not saved yet, and a test is possible only for a saved one.
  expect(await page.getByRole('button', { name: 'Send Test' }).isDisabled()).toBe(true)
  await press(page, 'Save')
  await press(page, 'Send Test')
  await page.getByText('It works!').waitFor()
  await page.keyboard.press('Escape')

  await follow(page, 'Facebook Messenger')
  await page.getByRole('button', { name: 'Enable', disabled: false }).waitFor()
  // The first attempt fails, and the button must still say Enable afterwards for the second one to
  // press.
  server.faults.set({ method: 'livechat:facebook', error: 'invalid-facebook-token' })
  await press(page, 'Enable')
  await page.getByText('Error loading pages').waitFor()
  await page.keyboard.press('Escape')

  server.faults.set({})
  // Waiting starts before the press, or a popup that opens quickly would be missed.
  const [popup] = await Promise.all([page.waitForEvent('popup'), press(page, 'Enable')])
  await popup.getByText('You are signed in').waitFor()
  await popup.close()
  await page.getByText('Parlonet Outlet').waitFor()
  await press(page, 'Disable')
  await press(page, 'Yes')
  await page.getByText('Parlonet Outlet').waitFor({ state: 'detached' })

  // As it opens, the page has to enable it anew.
  server.replaceMethod('livechat:facebook', (request) => {
    // Only the question for the state fails; every other action succeeds. The page must follow up
    // by enabling, and the Disable button after the reload shows that it did.
    if (Object(request).action === 'initialState') throw new ServerError('integration-disabled')
    return { success: true }
  })
  await page.reload()
  await press(page, 'Disable')
  await press(page, 'Yes')
  await page.getByRole('button', { name: 'Enable', disabled: false }).waitFor()
})
