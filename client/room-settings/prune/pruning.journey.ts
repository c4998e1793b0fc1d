/*
 * Drives the prune panel in a browser and checks which request, if any, reaches the server. The
 * server method is replaced by one that records its argument and returns 0, which is below the
 * batch limit, so a confirmed run makes exactly one call. The tests cover how dates and times are
 * read, how half-typed input is held back and how the room is named.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../../testing/journey'
import { openPanel } from '../../../testing/tabButtons'

test('dates are read with the offset of their own day, and a wrong or half-typed one prunes nothing', async () => {
  const { open, server } = await startJourney()
  const requests: unknown[] = []
  server.replaceMethod('cleanRoomHistory', (request) => {
    requests.push(request)
    return 0
  })
  // The zone is fixed because the expected instants below depend on Berlin's change between winter
  // and summer time.
  const ann = await open('ann', '/group/design', { timezoneId: 'Europe/Berlin' })
  const panel = await openPanel(ann, 'clean-history')
  const [from, to] = ['Newer than', 'Older than'].map((label) => panel.getByLabel(label, { exact: true }))
  const prune = panel.getByRole('button', { name: 'Prune' })

  // Only the month is typed, and an incomplete date field has an empty value. Taken at its word,
  // that would mean no end date and a deletion of everything.
  await to.pressSequentially('07')
  await prune.click()
  expect(await ann.getByRole('dialog').count()).toBe(0)

  // The digits are month, day and year: 10 January here against 9 January below, so the start
  // exceeds the end.
  await from.pressSequentially('01102024')
  await to.pressSequentially('01092024')
  await panel.getByText('"Newer than" may not exceed "Older than"').waitFor()
  expect(await prune.isDisabled()).toBe(true)

  // Leaving the other field makes typing begin at its month again.
  await from.focus()
  await to.pressSequentially('07102024')
  await panel.getByLabel('Older than (Time)').pressSequentially('1030AM')
  await panel.getByText('in #design between 01/10/2024 12:00 AM and 07/10/2024 10:30 AM.').waitFor()
  await prune.click()
  await ann.getByRole('button', { name: 'Yes, prune them!' }).click()
  await panel.getByText('Prune finished').waitFor()
  // Midnight on 10 January is 23:00 UTC of the day before, at one hour's offset. In July the
  // offset is two hours, so 10:30 becomes 08:30.
  expect(requests).toMatchObject([{ oldest: new Date('2024-01-09T23:00Z'), latest: new Date('2024-07-10T08:30Z') }])
})

test('whoever is only typed is chosen or asked about, and a time needs its date', async () => {
  const { open, server } = await startJourney()
  const requests: unknown[] = []
  server.replaceMethod('cleanRoomHistory', (request) => {
    requests.push(request)
    return 0
  })
  const ann = await open('ann', '/group/design')
  const panel = await openPanel(ann, 'clean-history')
  const users = panel.getByRole('combobox')
  const prune = panel.getByRole('button', { name: 'Prune' })

  await panel.getByLabel('Older than (Time)').pressSequentially('0800AM')
  await panel.getByText('Please add a date to the time.').waitFor()
  expect(await prune.isDisabled()).toBe(true)
  await panel.getByLabel('Older than', { exact: true }).pressSequentially('07102024')

  // Nobody matches this text. Both clicks must be held back, or the messages of all users would be
  // deleted instead of one user's.
  await users.pressSequentially('cyx')
  await prune.click()
  await panel.getByText('Nothing found').waitFor()
  await prune.click()
  expect(await ann.getByRole('dialog').count()).toBe(0)

  // What is left is "cy", and leaving the field turns it into the chosen user.
  await users.press('Backspace')
  await ann.keyboard.press('Tab')
  await panel.getByRole('button', { name: 'Remove Cy Cole' }).waitFor()
  // Whoever presses it once too often must not confirm the question with it.
  await users.press('Enter')
  expect(await ann.getByRole('dialog').count()).toBe(0)
  await prune.click()
  await ann.getByRole('dialog').getByText('in #design before 07/10/2024 8:00 AM. (if they are from cy)').waitFor()
  await ann.getByRole('button', { name: 'Yes, prune them!' }).click()
  await panel.getByText('Prune finished').waitFor()
  expect(requests).toMatchObject([{ fromUsers: ['cy'] }])
})

test('a discussion is named by its title, since its name is an id', async () => {
  const { open } = await startJourney()
  const panel = await openPanel(await open('cy', '/group/phone-font'), 'clean-history')
  await panel.getByText('in #Which font for the phone?!').waitFor()
})
