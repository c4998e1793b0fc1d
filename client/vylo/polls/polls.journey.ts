/*
 * Drives polls through real pages against a test server. In the first journey Ann writes, sends
 * and votes while Ben watches the same room, and the test changes the stored message directly to
 * reach the later states. The second switches encryption on while the form is open. The steps
 * within a journey build on each other, so their order matters.
 */
import { expect, test } from 'vitest'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { getKitchenRoomId } from '../consts'

const kitchen = '/kitchen/adams-brook-kitchen'

test('a poll survives a refusal and a cut, takes one vote a person, and ends on time', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const [ann, ben] = await Promise.all([open('ann', kitchen), open('ben', kitchen)])
  await ann.getByRole('button', { name: 'Actions', exact: true }).click()
  await ann.getByRole('menuitem', { name: 'Poll' }).click()
  const dialog = ann.getByRole('dialog')
  const choice = (place: number) => dialog.getByPlaceholder(`Choice ${place}`)
  const add = dialog.getByRole('button', { name: 'Add a choice' })
  await dialog.getByLabel('Ask a question').fill('Tea or <b>coffee</b>?')
  // The form starts with two choices, so three more reach `MAX_CHOICES`, and the button is
  // expected to go away.
  for (let added = 0; added < 3; added++) await add.click()
  await add.waitFor({ state: 'detached' })
  for (const [place, text] of ['Tea', 'Coffee', 'Milk', 'Juice', 'Water'].entries()) await choice(place + 1).fill(text)
  await choice(5).press('Enter')
  // From the back, so that removing the first one can't shift the place of the next. Juice and
  // Milk go, which leaves Tea, Coffee and Water.
  for (const place of [4, 3]) await dialog.getByRole('button', { name: `Remove Choice ${place}` }).click()
  expect(await accessibilityFaults(ann, 'dialog')).toEqual([])

  server.faults.set({ method: 'sendMessage', error: 'error-not-allowed' })
  await dialog.getByRole('button', { name: 'Send' }).click()
  await ann.getByText('Not allowed').waitFor()
  // This time the message gets through and only its answer is lost. Ben seeing the poll proves
  // that it is stored before the connection is cut.
  server.faults.set({ method: 'sendMessage', drop: true })
  await dialog.getByRole('button', { name: 'Send' }).click()
  await ben.locator('.poll-message').waitFor()
  server.faults.set({})
  server.faults.set({ disconnect: 0 })
  await dialog.waitFor({ state: 'detached' })

  const [anns, bens] = [ann, ben].map((page) => page.locator('.poll-message', { hasText: 'Tea or <b>coffee</b>?' }))
  // A click fails if its locator matches two elements, so this also shows that the lost answer and
  // the cut left a single poll.
  await anns.getByRole('button', { name: 'Tea' }).click()
  await bens.getByText('1 votes - an hour').waitFor()
  expect(await bens.locator('.poll-message__choice').allTextContents()).toEqual(['Tea', 'Coffee', 'Water'])
  const { _id } = server.data.messages.findOne({ rid: getKitchenRoomId(5), t: 'vylo_poll' })!
  // Two votes of four for Tea and two for Coffee make 50% each, so both bars count as the highest.
  // Ann is among the voters, and her view has to show shares without any buttons.
  const votes = { 'poll.choices.0.usernames': ['ann', 'cy'], 'poll.choices.1.usernames': ['dee', 'eve'] }
  server.data.messages.update(_id, { $set: votes })
  await expect
    .poll(() => anns.locator('.poll-message__choice').allTextContents())
    .toEqual(['Tea2 (50%)', 'Coffee2 (50%)', 'Water0 (0%)'])
  expect(await anns.locator('.poll-message__progress-bar--higher').count()).toBe(2)
  expect(await anns.getByRole('button').count()).toBe(0)

  // With the layer, only an alias brings up the sender's username.
  server.data.messages.update(_id, { $set: { alias: 'The kitchen', groupable: false } })
  await expect.poll(() => ben.locator('.shown .message-alias').allTextContents()).toEqual(['@ann'])

  // The page's clock has to be replaced before the new duration arrives, so that the timer set for
  // it can be moved forward below.
  await ben.clock.install()
  server.data.messages.update(_id, { $set: { 'poll.duration.hours': 2 } })
  await bens.getByText('4 votes - 2 hours').waitFor()
  // The end is counted from when the message was sent, so two hours from now are past it. Ben
  // hasn't voted, and loses his buttons only because the poll is over.
  await ben.clock.fastForward('02:00:00')
  await bens.getByText('4 votes - Final results').waitFor()
  expect(await bens.getByRole('button').count()).toBe(0)
})

test('no poll leaves an encrypted room, even from a dialog that was already open', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const rid = getKitchenRoomId(5)
  server.data.setSetting('E2E_Enable', true)
  const ann = await open('ann', kitchen)
  await ann.getByRole('button', { name: 'Actions', exact: true }).click()
  await ann.getByRole('menuitem', { name: 'Poll' }).click()
  await ann.getByLabel('Ask a question').fill('A secret?')
  // The menu's condition was already passed when the form opened, so now the sending itself has to
  // refuse.
  server.data.rooms.update(rid, { $set: { encrypted: true } })
  // Waits until the page knows of the encryption. Otherwise Send might still see a plain room.
  await ann.locator('.js-toggle-encryption').waitFor()
  await ann.getByRole('dialog').getByRole('button', { name: 'Send' }).click()
  await ann.getByText("Polls can't be sent").waitFor()
  expect(server.data.messages.find({ rid, t: 'vylo_poll' })).toEqual([])

  await ann.keyboard.press('Escape')
  await ann.getByRole('button', { name: 'Yes', exact: true }).click()
  await ann.getByRole('button', { name: 'Actions', exact: true }).click()
  // Waiting for another entry proves that the menu is drawn. Without it, a count of 0 could just
  // mean that the menu isn't there yet.
  await ann.getByRole('menuitem', { name: 'Discussion' }).waitFor()
  expect(await ann.getByRole('menuitem', { name: 'Poll' }).count()).toBe(0)
})
