/*
 * Plays an agent's work with the help desk panel against a test server: making tickets, losing the
 * connection and entering it again. It is one long journey whose steps build on each other, as
 * tickets made early are looked for later. Delays set on the server open the gaps in which the
 * agent types, selects or closes the panel before an answer arrives.
 */
import { expect, test } from 'vitest'
import { helpdeskConnections, helpdeskTickets } from '../../../server/areas/vylo/helpdesk'
import { accessibilityFaults } from '../../../testing/accessibility'
import { startJourney } from '../../../testing/journey'
import { pressTabButton } from '../../../testing/tabButtons'

const helpdesk = '/helpdesk/fontaine-bakery-helpdesk'

test('an agent makes a ticket of three messages, and an expired connection leads to its form', async () => {
  const { open, server } = await startJourney({ vylo: true })
  const ann = await open('ann', helpdesk)
  await pressTabButton(ann, 'zendesk')
  const panel = ann.locator('.contextual-bar')
  // No field is clicked first: the opened panel has to take the keys into its subject by itself.
  await ann.keyboard.type('Upload')
  await expect.poll(() => panel.getByLabel('Subject').inputValue()).toBe('Upload')
  const send = panel.getByRole('button', { name: 'Send' })
  const sendAndRead = async (text: string) => {
    await send.click()
    await panel.getByText(text).waitFor()
  }
  expect(await panel.getByRole('link', { name: 'View all' }).getAttribute('href')).toBe(
    'https://helpdesk.example/agent/tickets/1043/requester/requested_tickets',
  )
  await panel.getByLabel('Subject').fill('  ')
  await sendAndRead('The subject is required')
  await ann.locator('.shown .message', { hasText: 'I cannot upload' }).click()
  // Shift extends the selection from the message clicked before to this one, which makes three
  // with the one between.
  await ann.locator('.shown .message', { hasText: 'too large' }).click({ modifiers: ['Shift'] })
  await panel.getByText('3 Selected messages').waitFor()
  expect(await accessibilityFaults(ann, '.contextual-bar')).toEqual([])
  // The choice has left the keys to the form.
  await ann.keyboard.type('Upload fails ')
  await panel.getByLabel('Internal note').fill('Urgent')
  // One second leaves time to write a new subject and select a fourth message before the answer.
  server.faults.set({ method: 'createZendeskTicket', delay: 1000 })
  await send.click()
  // The next ticket may be begun meanwhile.
  await panel.getByLabel('Subject').fill('Too slow')
  await ann.locator('.shown .message', { hasText: 'looking into it' }).click()
  await panel.getByText('The ticket was successfully created').waitFor()
  // Three, not four: the last click came after the selection had been taken for sending.
  expect(helpdeskTickets(server).findOne({ subject: 'Upload fails' })?.messages).toHaveLength(3)
  // The subject written during the call survives, the note that was sent is emptied, and only the
  // later message stays selected.
  expect(await panel.getByLabel('Subject').inputValue()).toBe('Too slow')
  expect(await panel.getByLabel('Internal note').inputValue()).toBe('')
  await panel.getByText('1 Selected message').waitFor()
  await panel.getByRole('link', { name: 'Upload fails' }).waitFor()
  await panel.getByRole('button', { name: 'Cancel' }).click()
  await panel.getByText('Click on the messages').waitFor()

  // A ticket isn't offered again to whoever has closed the panel before the answer.
  server.faults.set({ method: 'createZendeskTicket', delay: 300 })
  await panel.getByLabel('Subject').fill('In a hurry')
  await send.click()
  await pressTabButton(ann, 'zendesk')
  // Longer than the delay of 300 ms, so the answer arrives while the panel is closed.
  await ann.waitForTimeout(500)
  expect(helpdeskTickets(server).findOne({ subject: 'In a hurry' })).toBeDefined()
  await pressTabButton(ann, 'zendesk')
  expect(await panel.getByLabel('Subject').inputValue()).toBe('')

  await panel.getByRole('link', { name: 'In a hurry' }).waitFor()
  await panel.getByLabel('Subject').fill('Again')
  // Changed behind the open panel, which therefore learns of it only from the next attempt to
  // send.
  helpdeskConnections(server).update({}, { $set: { valid: false } })
  await sendAndRead('no longer valid')
  await panel.getByLabel('API Token').fill('token')
  // The faults appear one at a time, in the order of the form's checks: missing fields, then the
  // email, then the URL.
  await sendAndRead('All fields are required')
  await panel.getByLabel('Email Address').fill('ann')
  await panel.getByLabel('App URL').fill('desk.example')
  await sendAndRead('Invalid Email')
  // The spaces around the address must not count as a fault, as the form trims its fields.
  await panel.getByLabel('Email Address').fill(' ann@example.com ')
  await sendAndRead('Invalid URL')
  await panel.getByLabel('App URL').fill('http://desk.example')
  // This text belongs to none of the form's own checks: the address passed them and the server
  // refused it.
  await sendAndRead('Configuration error')
  await panel.getByLabel('App URL').fill('https://desk.example')
  await sendAndRead('Upload fails')

  // Reopening the panel fetches the altered address. The tickets must still be listed, but with no
  // link to follow.
  helpdeskConnections(server).update({}, { $set: { url: 'javascript:alert(1)//' } })
  await pressTabButton(ann, 'zendesk')
  await panel.getByText('Upload fails').waitFor({ state: 'detached' })
  await pressTabButton(ann, 'zendesk')
  await panel.getByText('Upload fails').waitFor()
  expect(await panel.locator('a[href]').count()).toBe(0)

  // A change to the room alone has to take the button away, without a reload.
  server.data.rooms.update({ t: 'h' }, { $set: { cvpPartner: { id: 9 } } })
  await ann.locator('[data-id=zendesk]').waitFor({ state: 'detached' })
})
