/*
 * Drives the integration screens in a browser against a test server, and checks both what the page
 * shows and what the server holds. Each test starts its own journey, opens pages as named users
 * and works through labels and roles. Delays and errors come from server.faults and are lifted
 * again with an empty set, so the order of those calls and the clicks between them matters.
 */
import { exec } from 'node:child_process'
import { promisify } from 'node:util'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { calls, webhooks } from '../../server/areas/integrations/tables'
import { postMessage } from '../../server/chat/messages'
import { accessibilityFaults } from '../../testing/accessibility'
import { button } from '../../testing/controls'
import { startJourney } from '../../testing/journey'

/**
 * The option 'True' occurs in several groups, so the group is found first. Without exact,
 * 'Enabled' would match 'Script Enabled' too, since Playwright looks for parts of a name.
 */
const enable = (page: Page, name: string) =>
  page.getByRole('radiogroup', { name, exact: true }).getByLabel('True').check()

/** On a machine without curl the shell still reads the command, and the request that it describes is sent from here. */
const runInShell = async (command: string) => {
  // Defines curl as a function only where the machine has none. It writes each argument and a NUL
  // to descriptor 3, so that spaces, quotes and line breaks inside an argument survive.
  const fallback = `command -v curl > /dev/null || curl() { printf '%s\\0' "$@" >&3; }`
  // Redirections apply from left to right: descriptor 3 first takes over the captured output, then
  // the normal output is dropped. A real curl's answer thus disappears, while the words from the
  // function come through.
  const script = `${fallback}\n${command} 3>&1 > /dev/null`
  const { stdout } = await promisify(exec)(script, { env: { PATH: process.env.PATH } })
  // Nothing captured means that a real curl has sent the request already.
  if (!stdout) return
  // A NUL also follows the last word, so the split ends in an empty piece: two words give three
  // pieces, and slice drops the third.
  const words = stdout.split('\0').slice(0, -1)
  // Takes the word after the option: from '-X', 'POST' it gives 'POST'. For a missing option
  // indexOf gives -1 and the result is the first word, so the command must hold each option asked
  // for here. Of a repeated option only the first counts.
  const option = (name: string) => words[words.indexOf(name) + 1]
  const headers = [option('-H').split(': ') as [string, string]]
  // The address has to be the last word of the command.
  await fetch(words.at(-1)!, { method: option('-X'), headers, body: option('--data') })
}

test('the example command of a new incoming webhook posts into its room', async () => {
  const { open, server, url } = await startJourney()
  const admin = await open('admin', '/admin/integrations')
  await admin.getByRole('link', { name: 'New integration' }).click()
  await admin.getByRole('link', { name: 'Send data into' }).click()
  await enable(admin, 'Enabled')
  await button(admin, 'Save changes').click()
  await admin.locator('.pn-input__error', { hasText: 'The channel name is required' }).waitFor()

  // An apostrophe, double quotes and a command substitution: a shell would act on each of them if
  // the example command did not quote the alias. The message posted below must carry it unchanged.
  const alias = `Ann's "$(echo bot)"`
  await admin.getByLabel('Post to Channel').fill('#general')
  await admin.getByLabel('Alias').fill(alias)
  await enable(admin, 'Script Enabled')
  await admin.locator('.integration-preview').getByText(alias).waitFor()
  await admin.getByRole('textbox', { name: 'Script' }).fill('not a script')
  // The answer is held back so that a name can be typed while the save is under way. What the
  // server then returns must not overwrite it.
  server.faults.set({ method: 'addIncomingIntegration', delay: 300 })
  await button(admin, 'Save changes').click()
  await admin.getByLabel('Name').fill('Typed meanwhile')
  // A script that does not parse is reported, yet the webhook exists from here on: the command
  // below posts through it.
  await admin.getByText('SyntaxError').waitFor()
  expect(await admin.getByLabel('Name').inputValue()).toBe('Typed meanwhile')
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])

  await runInShell(await admin.locator('[name=curl]').inputValue())
  const rid = server.data.rooms.findOne({ name: 'general' })!._id
  expect(server.data.messages.find({ msg: 'Example message' })).toMatchObject([
    { rid, alias, u: { username: 'vylo.bot' } },
  ])

  // If the webhook cannot be fetched, the page offers a retry and keeps saving disabled. The retry
  // alone, without another reload, must then fill in the stored alias.
  server.faults.set({ rest: 'integrations.get', error: 500 })
  await admin.reload()
  await button(admin, 'Retry').waitFor()
  expect(await button(admin, 'Save changes').isDisabled()).toBe(true)
  server.faults.set({})
  await button(admin, 'Retry').click()
  expect(await admin.getByLabel('Alias').inputValue()).toBe(alias)

  // Another administrator has switched it off meanwhile.
  webhooks(server).update({ alias }, { $set: { enabled: false } })
  // Only the name is typed, so the page's earlier 'True' must not return to the server with the
  // save.
  await admin.getByLabel('Name').fill('Build bot')
  await button(admin, 'Save changes').click()
  await admin.getByText('Integration has been updated').waitFor()
  expect(webhooks(server).findOne({ alias })).toMatchObject({ name: 'Build bot', enabled: false })

  // Whoever leaves before a slow server has told the latest state has saved all the same, and the same webhook.
  server.faults.set({ rest: 'integrations.get', delay: 1000 })
  await admin.getByLabel('Name').fill('Builder')
  await button(admin, 'Save changes').click()
  await admin.getByRole('link', { name: 'Back to integrations' }).click()
  // Polled, as the page was left without waiting for the save. The array must match in length too,
  // which rules out a second webhook with this alias.
  await expect.poll(() => webhooks(server).find({ alias })).toMatchObject([{ name: 'Builder' }])
  await admin.getByText('Builder').waitFor()
  server.faults.set({})
  await admin.goBack()

  // This name is never saved, so the question before the deletion must still speak of 'Builder'.
  await admin.getByLabel('Name').fill('Another one')
  await button(admin, 'Delete').click()
  await admin.getByRole('dialog').getByText('Builder').waitFor()
  await button(admin, 'Yes, delete it!').click()
  await admin.waitForURL(`${url}/admin/integrations`)
  expect(webhooks(server).findOne({ alias })).toBeUndefined()
})

test('the history of a new outgoing webhook follows its calls, replays one and is cleared', async () => {
  const { open, server, url } = await startJourney()
  // Each request to the receiver stays open until its function in here is called, so the test
  // decides when a call ends. They stand in order of arrival: the first belongs to the message,
  // the second to the replay.
  const answers: (() => void)[] = []
  server.route(
    'POST',
    '/receiver',
    () => new Promise((resolve) => answers.push(() => resolve({ body: '{"text":"pong"}' }))),
  )
  const admin = await open('admin', '/admin/integrations/outgoing')
  await admin.getByLabel('Event Trigger').selectOption('Message Sent')
  await enable(admin, 'Enabled')
  await admin.getByLabel('Channel', { exact: true }).fill('#general')
  await admin.getByLabel('Trigger Words').fill('ping')
  await admin.getByLabel('URLs').fill(`${url}/receiver`)
  await button(admin, 'Save changes').click()
  await button(admin, 'History').click()
  const nothingYet = admin.getByText('has yet to have any history')
  await nothingYet.waitFor()

  // Reads the states from top to bottom, so the expected arrays check the order as well.
  const states = () => admin.locator('.history-entry').evaluateAll((all) => all.map((one) => one.dataset.state))
  const u = server.data.users.findOne('id-ann')!
  const rid = server.data.rooms.findOne({ name: 'general' })!._id
  // 'no ping' contains the trigger word but does not begin with it, and must start no call: one
  // entry appears, not two.
  for (const msg of ['no ping', 'ping']) postMessage(server, { rid, u, msg })
  await expect.poll(states).toEqual(['running'])
  await button(admin, 'Expand').click()
  await button(admin, 'Replay').click()
  await expect.poll(states).toEqual(['running', 'running'])

  // The older call ends, and moves to the top, still open.
  answers[0]()
  await expect.poll(states).toEqual(['finished', 'running'])
  // The highlighted text exists only in opened details. Finding it in the first entry shows that
  // the open flag has moved along with its record.
  await admin.locator('.history-entry').first().locator('.hljs-string', { hasText: 'pong' }).first().waitFor()
  expect(server.data.messages.find({ rid, msg: 'pong' })).toHaveLength(1)
  expect(await accessibilityFaults(admin, '.pn-page-frame')).toEqual([])

  // A cut closes no entry.
  const again = admin.waitForResponse(/integrations\.history/)
  server.faults.set({ disconnect: 0 })
  await again
  await expect.poll(states).toEqual(['finished', 'running'])
  expect(await button(admin, 'Collapse').count()).toBe(1)

  const { _id } = webhooks(server).findOne({ triggerWords: 'ping' })!
  // No entry has this id, and still the list empties: createHistory takes any removal as the
  // removal of the whole history.
  server.emit('integrationHistory', _id, { type: 'removed', id: 'any' })
  await nothingYet.waitFor()

  // No real host has a name that ends in .invalid. The next call must end as failed, at the step
  // 'refused'.
  webhooks(server).update(_id, { $set: { urls: ['http://elsewhere.invalid/'] } })
  postMessage(server, { rid, u, msg: 'ping' })
  await expect.poll(states).toEqual(['failed'])
  expect(calls(server).find({ step: 'refused' })).toHaveLength(1)
  await button(admin, 'Clear History').click()
  await button(admin, 'Yes').click()
  await nothingYet.waitFor()
  // The empty list on the page is not enough; the server must have dropped the calls too.
  expect(calls(server).find({ integrationId: _id })).toEqual([])
})

test('a long history shows each entry once, however many came in live', async () => {
  const { open, server } = await startJourney()
  const [model] = calls(server).find()
  const add = (count: number, from: number) => {
    for (let index = from; index < from + count; index++) {
      // Each copy is about a second newer than the one before, so the thirty added later belong
      // above the first 58.
      calls(server).insert({ ...model, _id: `call-${index}`, _updatedAt: new Date(Date.now() + index * 1000) })
    }
  }
  add(58, 0)
  const admin = await open('admin', '/admin/integrations/outgoing/id-echo/history')
  const entries = admin.locator('.history-entry')
  await expect.poll(() => entries.count()).toBe(25)
  add(30, 58)
  // The 25 loaded entries and the 30 live ones make 55. The next page must start at offset 55,
  // since an offset of 25 would fetch entries that are already held.
  await expect.poll(() => entries.count()).toBe(55)
  // Each poll scrolls to the end, where the list loads up to 25 more: 55, 80, then 90. Of these 58
  // + 30 = 88 were added here, and two were there before.
  const scrolledCount = async () => {
    await entries.last().scrollIntoViewIfNeeded()
    return entries.count()
  }
  await expect.poll(scrolledCount).toBe(90)
})

test('permissions decide what opens, and the outside widget cannot reach the page', async () => {
  const { open, server, url } = await startJourney()
  // Gives ordinary users their own incoming webhooks and nothing for outgoing ones, so the
  // outgoing editor below must send Ann back to the list.
  server.data.permissions.update('manage-own-incoming-integrations', { $set: { roles: ['user'] } })
  // Makes the webhook Ann's own. The markup in its channel has to appear as text in the link.
  webhooks(server).update('id-builds', {
    $set: { _createdBy: { _id: 'id-ann', username: 'ann' }, channel: '<i>#x</i>' },
  })
  const ann = await open('ann', '/admin/integrations/outgoing/id-echo')
  await ann.getByText('No integration found').waitFor()
  await ann.waitForURL(`${url}/admin/integrations`)

  // Set up before the click that causes the request. The pattern also demands createdBy, which
  // confines the lookup to Ann's own webhooks.
  const lookup = ann.waitForRequest(/integrations\.get\?integrationId=id-builds&createdBy=id-ann$/)
  await ann.getByRole('link', { name: 'Post to <i>#x</i> as vylo.bot' }).click()
  await lookup
  await ann.getByRole('link', { name: 'Back to integrations' }).click()
  await ann.getByRole('link', { name: 'New integration' }).click()
  await ann.getByRole('link', { name: 'Send data into' }).waitFor()
  // The incoming link was awaited first, so a count of zero cannot come from a page that is not
  // drawn yet.
  expect(await ann.getByRole('link', { name: 'Outgoing WebHook' }).count()).toBe(0)

  // Answers in place of the widget's script and tries to read the storage of the surrounding page.
  // Across origins the browser throws, and the catch branch writes 'Locked out'.
  const body = `const place = document.getElementById('zapier-goes-here')
    try { place.textContent = 'Read ' + parent.localStorage.length } catch { place.textContent = 'Locked out' }`
  await ann.context().route('https://zapier.com/**', (route) => route.abort())
  await ann.goBack()
  await ann.getByRole('link', { name: 'Zapier', exact: true }).click()
  await ann.getByText('Zapier could not be reached.').waitFor()
  // Playwright asks the route registered last first, so this answer takes precedence over the
  // abort above.
  await ann.context().route('https://zapier.com/**', (route) => route.fulfill({ contentType: 'text/javascript', body }))
  await ann.getByRole('button', { name: 'Retry' }).click()
  await ann.frameLocator('[title=Zapier]').getByText('Locked out').waitFor()

  // A web server's policy may allow only our own scripts.
  await ann.evaluate(() => {
    // A policy added through a meta element governs later loads in this document. A reload would
    // lose it, so the test moves on by history and links, and expects the same message as for a
    // failed download.
    const policy = { httpEquiv: 'Content-Security-Policy', content: "script-src 'self' 'unsafe-inline'" }
    document.head.append(Object.assign(document.createElement('meta'), policy))
  })
  await ann.goBack()
  await ann.getByRole('link', { name: 'Zapier', exact: true }).click()
  await ann.getByText('Zapier could not be reached.').waitFor()
})
