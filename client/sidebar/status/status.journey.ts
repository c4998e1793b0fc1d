/*
 * Follows a status from the form or the account menu to the server and on to another user's page.
 * The cases cover a refusal, a text that is too long, a lost connection and a custom status
 * without a type. Server data and faults are set directly, to reach states that the form itself
 * wouldn't produce.
 */
import { expect, test } from 'vitest'
import { customStatuses } from '../../../server/areas/customStatuses'
import { startJourney } from '../../../testing/journey'

test('a status reaches others at once, and a refused one stays in the form', async () => {
  const { open, server } = await startJourney()
  const [ann, ben] = [await open('ann', '/home'), await open('ben', '/home')]
  // Looks at Ann through Ben's page, where the image in her link is named after her status.
  const seen = (name: string) => ben.getByRole('link', { name: 'Ann Adams' }).getByRole('img', { name })
  await seen('Online').waitFor()

  server.faults.set({ method: 'setUserStatus', error: 'error-not-allowed' })
  await ann.getByRole('button', { name: 'Ann Adams' }).click()
  await ann.getByRole('menuitem', { name: 'Edit Status' }).click()
  const dialog = ann.getByRole('dialog')
  // The button is named after the type that the form holds, so it is found as "Online" before the
  // choice.
  await dialog.getByRole('button', { name: 'Online' }).click()
  await ann.getByRole('menuitem', { name: 'Busy' }).click()
  await dialog.getByLabel('Status Message').fill(' drawing ')
  await dialog.getByRole('button', { name: 'Save' }).click()
  await ann.getByRole('alert').waitFor()
  // The outer spaces are still there: trimming applies to what is sent, not to the field.
  expect(await dialog.getByLabel('Status Message').inputValue()).toBe(' drawing ')

  server.faults.set({})
  // His clock goes on by single frames, so nothing on the way can wait for a timer.
  await ben.clock.pauseAt(Date.now() + 10_000)
  await dialog.getByLabel('Status Message').press('Enter')
  // Each poll moves Ben's stopped clock on by just 20 ms before it looks for the new status.
  await expect.poll(() => ben.clock.runFor(20).then(() => seen('Busy').count())).toBe(1)
  await dialog.waitFor({ state: 'detached' })
  expect(server.data.users.findOne({ username: 'ann' })).toMatchObject({ status: 'busy', statusText: 'drawing' })
})

test('a status text that is too long is not sent', async () => {
  const { open, server } = await startJourney()
  const sent: unknown[] = []
  // Records the arguments and, through `void`, answers with nothing instead of the new length of
  // the list.
  server.replaceMethod('setUserStatus', (...status) => void sent.push(status))
  // Put into the data directly, since the field lets nobody type more than 120 characters.
  server.data.users.update({ username: 'ann' }, { $set: { statusText: 'a'.repeat(121) } })
  const ann = await open('ann', '/home')
  await ann.getByRole('button', { name: 'Ann Adams' }).click()
  await ann.getByRole('menuitem', { name: 'Edit Status' }).click()
  const dialog = ann.getByRole('dialog')
  await dialog.getByRole('button', { name: 'Save' }).click()
  await dialog.getByText('Status message must be shorter than 120 characters').waitFor()
  await dialog.getByLabel('Status Message').press('End')
  // Removing one character brings the text from 121 to the permitted 120. The single recorded call
  // then proves that the first attempt sent nothing.
  await ann.keyboard.press('Backspace')
  await ann.keyboard.press('Enter')
  await dialog.waitFor({ state: 'detached' })
  expect(sent).toEqual([['online', 'a'.repeat(120)]])
})

test('a status that is edited while the connection is away does not become invisible', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  await ann.getByRole('button', { name: 'Ann Adams, Online' }).waitFor()
  server.faults.set({ disconnect: 60_000 })
  await ann.getByRole('button', { name: 'Ann Adams, Offline' }).click()
  await ann.getByRole('menuitem', { name: 'Edit Status' }).click()
  // The account button says Offline because of the connection, but the form must still start from
  // Online. Otherwise saving it would make Ann invisible.
  await ann.getByRole('dialog').getByRole('button', { name: 'Online' }).waitFor()
})

test('a status that has only a name leaves the type as it is', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  server.data.users.update({ username: 'ann' }, { $set: { status: 'busy', statusDefault: 'busy' } })
  // This custom status carries no type, so choosing it may change the text that is shown but must
  // leave "busy" alone.
  customStatuses(server).insert({ name: 'Feeding the cat' })
  await ann.getByRole('button', { name: 'Ann Adams, Busy' }).click()
  await ann.getByRole('menuitem', { name: 'Feeding the cat' }).click()
  await ann.getByRole('button', { name: 'Ann Adams, Feeding the cat' }).waitFor()
  expect(server.data.users.findOne({ username: 'ann' })).toMatchObject({ status: 'busy' })
})
