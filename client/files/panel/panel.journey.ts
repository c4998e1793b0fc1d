/*
 * Plays two journeys through the files panel with real pages against a test server. Each changes
 * the server's data or faults directly, acts as a user in the browser, and then polls or waits
 * until the panel has caught up. The steps build on each other, so the row counts depend on all
 * uploads and deletions before them.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { startJourney } from '../../../testing/journey'
import { openPanel, pressTabButton } from '../../../testing/tabButtons'

test('the files panel pages, searches, follows uploads and deletions, and survives a jump and a failure', async () => {
  const { open, server, url } = await startJourney()
  // Posts a message that carries the file, since the panel learns of live uploads through
  // messages.
  const upload = (name: string, username: string, ts = new Date()) => {
    const u = server.data.users.findOne({ username })!
    const file = { _id: `file-${name}`, name, type: 'application/pdf' }
    return postMessage(server, { rid: 'id-design', msg: '', u, ts, file })
  }
  // The dates run from 1 January to 29 April 2020, as day 120 rolls over into April. The first
  // upload is thus the oldest and comes last in the panel. 120 files are more than two pages of
  // 50.
  const [oldest] = Array.from({ length: 120 }, (_, i) => upload(`plan ${i}.pdf`, 'ann', new Date(2020, 0, 1 + i)))
  const link = `[the first plan](${new URL(`group/design?msg=${oldest._id}`, url)})`
  postMessage(server, { rid: 'id-design', msg: link, u: oldest.u })
  const cy = await open('cy', '/group/design')
  const rows = cy.locator('.room-file')

  // Set before the panel opens, because opening it sends the first request.
  server.faults.set({ rest: 'files.list', error: 'error-not-allowed' })
  await pressTabButton(cy, 'uploaded-files-list')
  await cy.getByRole('button', { name: 'Retry' }).waitFor()
  server.faults.set({})
  await cy.getByRole('button', { name: 'Retry' }).click()
  await expect
    .poll(async () => {
      // Bringing the last row into view asks for the next page, so each poll moves the list on
      // until all rows are there.
      await rows.last().scrollIntoViewIfNeeded()
      return rows.count()
    })
    .toBe(120)

  const fresh = upload('a (new).pdf', 'ben')
  upload('mine.pdf', 'cy')
  await expect.poll(() => rows.count()).toBe(122)
  // The jump makes the room forget its loaded messages. The panel keeps its own, so the count must
  // stay at 122.
  await cy.getByRole('link', { name: 'the first plan' }).click()
  await cy.locator(`.messages-box [data-id="${oldest._id}"]`).waitFor()
  expect(await rows.count()).toBe(122)

  // This file is ben's, so cy may only download it. Her own file below offers Delete too.
  await cy.getByRole('button', { name: 'More: a (new).pdf' }).click()
  expect(await cy.getByRole('menuitem').allTextContents()).toEqual(['Download'])
  await cy.keyboard.press('Escape')
  await cy.getByRole('button', { name: 'More: mine.pdf' }).click()
  await cy.getByRole('menuitem', { name: 'Delete' }).click()
  await cy.getByRole('button', { name: 'Yes, delete it' }).click()
  await expect.poll(() => rows.count()).toBe(121)
  expect(server.data.messages.findOne({ 'file.name': 'mine.pdf' })).toBeUndefined()

  // Capitals and an open bracket show that the search ignores case and escapes the text:
  // unescaped, "(NEW" is no valid pattern.
  await cy.getByRole('searchbox').fill('(NEW')
  await expect.poll(() => rows.locator('.pn-row__body > :first-child').allTextContents()).toEqual(['a (new).pdf'])
  // With the search still on, this was the one match, so the row must vanish by the deletion of
  // its message.
  server.data.messages.remove(fresh._id)
  await cy.getByText('No files available').waitFor()
})

test('a picture opens in the lightbox, and pruning only the files empties the panel but keeps their messages', async () => {
  const { open, server } = await startJourney()
  const [ann, admin] = await Promise.all([open('ann', '/channel/general'), open('admin', '/channel/general')])
  const messages = () => server.data.messages.find({ rid: 'id-general' }).length
  const before = messages()
  const files = await openPanel(ann, 'uploaded-files-list')
  await files.getByRole('link', { name: 'cleaning-plan.png' }).click()
  await ann.getByRole('dialog').getByRole('img', { name: 'cleaning-plan.png' }).waitFor()

  // The admin prunes while ann's panel stays open, so her list has to empty without a reload.
  const pruning = await openPanel(admin, 'clean-history')
  await pruning.getByLabel('Only remove the attached files').check()
  await pruning.getByRole('button', { name: 'Prune' }).click()
  await admin.getByRole('button', { name: 'Yes, prune them!' }).click()
  await pruning.getByText('files pruned').waitFor()
  await files.getByText('No files available').waitFor()
  expect(messages()).toBe(before)
})
