/*
 * Plays a bulk email from the form to the mailbox and back through its unsubscribe link, with the
 * administrator and the reader in separate pages. Form input and outbox carry over from step to
 * step, so the order matters.
 */
import { expect, test } from 'vitest'
import { outbox } from '../../../server/areas/mailer'
import { startJourney } from '../../../testing/journey'

test('a bulk email needs a sender and a link, which unsubscribes its reader and tells the truth', async () => {
  const { open, server, url } = await startJourney()
  const admin = await open('admin', '/admin/mailer')
  // Clicks twice, yet each mail may go out only once: a second sending would show in the outbox
  // counts below.
  const send = async (answer: string) => {
    // The answer comes between the clicks.
    await admin.getByRole('button', { name: 'Send Email' }).click({ clickCount: 2, delay: 100 })
    await admin.getByText(answer).first().waitFor()
  }
  await send('You informed an invalid FROM address.')
  await admin.getByLabel('From', { exact: true }).fill('admin@parlonet.example')
  await admin.getByLabel('Email body').fill('Hello [fname] [Unsubscribe]')
  await send('You must provide the [unsubscribe] link.')
  await admin.getByLabel('Email body').fill('Hello [fname] [unsubscribe]')
  await admin.getByLabel('Dry run').check()
  await send('The emails are being sent.')
  // Leaves after the dry run and comes back. Sender and body aren't filled in again, so the form
  // must have kept them.
  await admin.getByRole('link', { name: 'Invites' }).click()
  await admin.waitForURL('**/admin/invites')
  await admin.goBack()
  await admin.getByLabel('Dry run').uncheck()
  await admin.getByLabel('Query').fill('{"username": {"$in": ["ann", "ben"]}}')
  await send('The emails are being sent.')
  // One mail from the dry run, and one for each of the two users in the query.
  await expect.poll(() => outbox(server).length).toBe(3)
  // Taking the mails out empties the outbox, so the last check sees only the final sending.
  const [, toAnn, toBen] = outbox(server).splice(0)
  expect(toAnn.text).toMatch(/^Hello Ann /)

  // The link is the last word of the mail because the body ends with the tag.
  const link = toAnn.text.split(' ').at(-1)!
  // The 1 at the end spoils the link, and the page has to offer a retry instead of claiming
  // success.
  const reader = await open(undefined, `${link.slice(url.length)}1`)
  await reader.getByRole('button', { name: 'Retry' }).waitFor()
  await reader.goto(link)
  await reader.getByText('You have successfully unsubscribed').waitFor()
  await send('The emails are being sent.')
  // The query still names both users, but the unsubscribed one gets nothing, and the other the
  // same mail as before.
  await expect.poll(() => outbox(server)).toEqual([toBen])
})
