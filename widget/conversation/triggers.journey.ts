/*
 * Runs a visitor's browser through a shop page to check when automatic greetings appear and who
 * signs them. Each test inserts its triggers before the visitor enters, then reads what the widget
 * shows.
 */
import { expect, test } from 'vitest'
import { startShopJourney } from '../../testing/shop'

test('a greeting waits for a form that is half filled in', async () => {
  const { newBrowser, enter, triggers } = await startShopJourney({
    Livechat_force_accept_data_processing_consent: false,
  })
  triggers.insert({
    name: 'Late',
    description: '',
    enabled: true,
    runOnce: false,
    conditions: [{ name: 'time-on-site', value: '2' }],
    actions: [{ name: 'send-message', params: { sender: 'custom', msg: 'Welcome', name: 'robot' } }],
  })
  const visitor = await enter(await newBrowser())
  await visitor.chatButton.click()
  const field = visitor.widget.locator('[name=name]')
  await field.fill('Ver')
  // The greeting is due after 2 seconds, so 3 seconds let it come due while the name is half
  // typed.
  await visitor.page.waitForTimeout(3000)
  expect(await field.inputValue()).toBe('Ver')
  await field.fill('')
  await visitor.sees('Welcome')
})

test('triggers greet once each, in the name of their own sender, and a run-once one not after a reload', async () => {
  const { newBrowser, enter, triggers } = await startShopJourney({
    Livechat_force_accept_data_processing_consent: false,
  })
  const add = (msg: string, sender: string, conditions: string[][], runOnce = false) =>
    triggers.insert({
      name: msg,
      description: '',
      enabled: true,
      runOnce,
      conditions: conditions.map(([name, value]) => ({ name, value })),
      actions: [{ name: 'send-message', params: { sender, msg, name: 'robot' } }],
    })
  // Conditions are alternatives, so both must fail: '(' is no valid pattern, which counts as no
  // match.
  add('Never', 'custom', [
    ['page-url', '('],
    ['page-url', 'pricing'],
  ])
  add(
    'Welcome',
    'custom',
    [
      ['time-on-site', '0'],
      ['page-url', 'shop'],
    ],
    true,
  )
  // The first match disarms the trigger, so a second cannot greet again.
  add('Need tea?', 'queue', [
    ['page-url', 'shop'],
    ['page-url', 'stand-in'],
  ])

  const visitor = await enter(await newBrowser())
  await expect.poll(visitor.texts).toEqual(['Welcome', 'Need tea?'])
  const senders = () =>
    visitor.widget.locator('.message img').evaluateAll((all: HTMLImageElement[]) => all.map(({ alt }) => alt))
  // A queue greeting ignores the name 'robot' and takes the agent whom the server names.
  expect(await senders()).toEqual(['robot', 'sam'])

  await enter(visitor.page)
  // 'Welcome' was stored as fired and is not armed again.
  await expect.poll(visitor.texts).toEqual(['Need tea?'])
  await visitor.say('Yes')
  await expect.poll(visitor.texts).toEqual(['Need tea?', 'Yes'])
  // The reply opens a room, requested with the id of the greeting's agent.
  await visitor.widget.getByRole('heading', { name: 'Sam Sato' }).waitFor()
})
