/*
 * Plays the apps' dialogs through in a browser, from the click or command that opens one to its
 * end. The tests shape the app's answers by faults on the test server, by messages pushed to the
 * user, or by routes that answer in the server's place. Waits for a request are set up before the
 * key press that causes it, since a request that has already gone out wouldn't be noticed.
 */
import { expect, test } from 'vitest'
import { pollView } from '../../../server/areas/apps/lunchBlocks'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { UIKitInteractionType } from '../protocol'

test('a button opens the app’s dialog, which keeps what is typed through errors, updates and failures', async () => {
  const { open, server } = await startJourney()
  const dee = await open('dee', '/group/canteen')
  await dee.getByRole('button', { name: 'Vote', exact: true }).nth(1).click()
  await dee.getByText('Pizzeria (dee)').waitFor()
  await dee.locator('.app-blocks').getByRole('button', { name: 'Options' }).click()
  await dee.getByRole('option', { name: 'Close poll' }).click()
  await dee.getByText('1 voted, closed').waitFor()

  const dialog = dee.getByRole('dialog', { name: 'New lunch poll' })
  const field = (name: string) => dialog.getByRole('textbox', { name })
  // Names the focused control by its `name`, or by its text if it has none, as with the button
  // that opens the dialog.
  const focused = () =>
    dee.evaluate(() => document.activeElement!.getAttribute('name') ?? document.activeElement!.textContent)
  await dee.getByRole('button', { name: 'New poll' }).click()
  await expect.poll(focused).toBe('question')
  await dialog.getByRole('combobox', { name: 'Diets' }).focus()
  const closing = dee.waitForRequest(/ui\.interaction/)
  await dee.keyboard.press('Escape')
  // Escape counts as a dismissal, unlike the dialog's own cancel button, which sends no
  // `isCleared`.
  expect((await closing).postDataJSON().payload.isCleared).toBe(true)
  await expect.poll(focused).toBe('New poll')

  await dee.keyboard.press('Enter')
  await expect.poll(focused).toBe('question')
  await dee.keyboard.type('Soup?')
  await dee.keyboard.press('Tab')
  // The line break is the Enter key, which submits. The second place is still empty, so the focus
  // is expected in `choice-2`.
  await dee.keyboard.type('Diner\n')
  await dialog.getByText('Please fill this in').waitFor()
  await expect.poll(focused).toBe('choice-2')

  await dialog.getByRole('button', { name: 'Add a place' }).press('Enter')
  expect(await field('Place 3').inputValue()).toBe('Anywhere')
  // The update carries no errors, so the former message has to go while the typed text stays.
  expect(await dialog.getByRole('alert').count()).toBe(0)
  await field('More places').pressSequentially('Park\nRoof')
  await dialog.getByRole('combobox', { name: 'Diets' }).click()
  await dee.getByRole('option', { name: 'Vegan' }).click()

  expect(await accessibilityFaults(dee, '.app-dialog')).toEqual([])

  server.faults.set({ rest: '/api/apps/ui.interaction/:id', error: 'error-not-allowed' })
  await field('Place 2').pressSequentially('Kiosk\n')
  await dee.locator('.pn-toast--error').waitFor()
  // A slow app may have done its work: the dialog stays until it says so.
  server.faults.set({ rest: '/api/apps/ui.interaction/:id', delay: 6000 })
  await dialog.getByRole('button', { name: 'Post poll' }).click()
  await dee.getByText('This may have been done all the same').waitFor({ timeout: 9000 })
  expect(await field('Place 2').inputValue()).toBe('Kiosk')
  // After 6000 ms the late answer still arrives, and it closes the dialog although the wait for it
  // had already been given up.
  await dialog.waitFor({ state: 'detached' })
  const posted = dee.locator('.app-blocks', { hasText: 'Soup?' })
  for (const word of ['Diner', 'Kiosk', 'Anywhere', 'Park', 'Roof', 'Vegan']) {
    await posted.getByText(word, { exact: true }).waitFor()
  }
})

test('an app may answer a command for five seconds, and a second opening replaces the first', async () => {
  const { open, server } = await startJourney()
  const dee = await open('dee', '/channel/general')
  const box = dee.locator('textarea.js-input-message')
  await box.fill('/lunc')
  await dee.getByText('Asks the room where to have lunch').waitFor()

  // From here the page's timers follow the test, so that seconds can pass at once.
  await dee.clock.install()
  const triggers: string[] = []
  server.replaceMethod('slashCommand', (call) => void triggers.push((call as { triggerId: string }).triggerId))
  const send = async () => {
    const count = triggers.length
    await box.fill('/lunch now')
    await box.press('Enter')
    await expect.poll(() => triggers.length).toBe(count + 1)
  }
  const answer = (triggerId: string | undefined, id: string, title: string) => {
    const view = { ...pollView(id), title: { type: 'plain_text', text: title } }
    server.notifyUser('id-dee', 'uiInteraction', { type: UIKitInteractionType.MODAL_OPEN, triggerId, view })
  }

  // With the clock paused, the first trigger ages 2000 + 4000 = 6000 ms, and the other two 4000
  // ms. With a limit of five seconds the first is dead and the others live.
  await dee.clock.pauseAt(Date.now() + 60_000)
  await send()
  await dee.clock.fastForward(2000)
  await send()
  await send()
  await dee.clock.fastForward(4000)
  await box.pressSequentially('Half a')
  answer(triggers[0], 'late', 'After six')
  answer(triggers[1], 'view', 'After four')
  // Each look lets 20 ms pass, as the paused page would otherwise not get on with its timers.
  const shown = (name: string) => dee.clock.runFor(20).then(() => dee.getByRole('dialog', { name }).count())
  await expect.poll(() => shown('After four')).toBe(1)
  // This trigger was used up by the dialog before, so it must open nothing.
  answer(triggers[1], 'reused', 'Same trigger')
  answer(triggers[2], 'view', 'Again')
  await expect.poll(() => shown('Again')).toBe(1)
  expect(await dee.locator('.pn-modal-wrapper').count()).toBe(1)
  // The dialog opened in the middle of a sentence, and the rest must still go to the message box.
  await dee.keyboard.type(' sentence')
  expect(await box.inputValue()).toBe('Half a sentence')
})

test('the keys of a dialog work after an update, and what was typed there goes only after a question', async () => {
  const { open } = await startJourney()
  const dee = await open('dee', '/group/canteen')
  const text = (text: string) => ({ type: 'plain_text', text })
  const notes = { type: 'input', element: { type: 'plain_text_input', actionId: 'notes', multiline: true } }
  const next = { type: 'actions', elements: [{ type: 'button', actionId: 'next', text: text('Next') }] }
  // Handed out in order: the first request opens the dialog, the second updates it, and later ones
  // get a bare trigger id.
  const answers = [
    { type: UIKitInteractionType.MODAL_OPEN, view: { id: 'v', blocks: [next] } },
    { type: UIKitInteractionType.MODAL_UPDATE, view: { id: 'v', blocks: [notes] } },
  ]
  await dee.route(/ui\.interaction/, (route) =>
    route.fulfill({ json: { ...answers.shift(), triggerId: route.request().postDataJSON().triggerId } }),
  )
  await dee.getByRole('button', { name: 'New poll' }).click()
  await dee.getByRole('button', { name: 'Next' }).click()
  // The focused button is gone with the update, so the focus has to move to the new field.
  await dee.locator('[name=notes]:focus').waitFor()
  await dee.keyboard.type('a\nb')
  await dee.mouse.click(5, 5)
  await dee.getByRole('dialog', { name: 'Are you sure?' }).getByRole('button', { name: 'Cancel' }).click()
  const sent = dee.waitForRequest(/ui\.interaction/)
  await dee.keyboard.press('Escape')
  await dee.getByRole('button', { name: 'Yes' }).click()
  expect((await sent).postDataJSON().payload).toMatchObject({
    isCleared: true,
    view: { state: { default: { notes: 'a\nb' } } },
  })
})

test('a date is typed over part by part, half of one is not sent, and an empty answer closes the dialog', async () => {
  const { open } = await startJourney()
  const dee = await open('dee', '/group/canteen')
  const element = { type: 'datepicker', actionId: 'day', initialValue: '2024-05-10' }
  const view = { id: 'v', blocks: [{ type: 'input', element }] }
  const sent: unknown[] = []
  await dee.route(/ui\.interaction/, (route) => {
    const { triggerId, payload } = route.request().postDataJSON()
    // A block action has no view in its payload, a submission has: the first opens the dialog, the
    // second is recorded.
    if (!payload.view) return route.fulfill({ json: { type: UIKitInteractionType.MODAL_OPEN, view, triggerId } })
    sent.push(payload.view.state)
    return route.fulfill({ contentType: 'application/json', body: '' })
  })
  await dee.getByRole('button', { name: 'New poll' }).click()
  await dee.locator('[name=day]').focus()
  // A single 0 leaves the month unfinished, so this Enter must send nothing. The 7 completes it to
  // 07, and the one recorded state holds 2024-07-10.
  await dee.keyboard.type('0\n')
  await dee.keyboard.type('7\n')
  await expect.poll(() => sent).toEqual([{ default: { day: '2024-07-10' } }])
  await dee.locator('[name=day]').waitFor({ state: 'detached' })
})
