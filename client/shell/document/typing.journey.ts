/*
 * Types without waiting for the page to catch up, then looks in the server's data for where each
 * message has landed. A message's place is its room and, for a reply, the message that its thread
 * belongs to. The first test is one long session whose steps depend on the panel and the focus
 * that the earlier steps have left. The second checks the focus after going back to another room.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { startJourney } from '../../../testing/journey'
import { said } from '../../../testing/shownRoom'
import { pressTabButton } from '../../../testing/tabButtons'

test('however slow the server is, what is typed after a click reaches what the click opens', async () => {
  const { open, server } = await startJourney()
  const { messages, users } = server.data
  const u = users.findOne('id-ben')!
  const question = postMessage(server, { rid: 'id-general', msg: 'Who has the key?', u })
  postMessage(server, { rid: 'id-general', msg: 'Not me', u, tmid: question._id })
  const ann = await open('ann', '/channel/general')
  // Gives two undefined values until the message has arrived, so the polls below simply go on
  // until then.
  const placeOf = (msg: string) => {
    const { rid, tmid } = messages.findOne({ msg }) ?? {}
    return [rid, tmid]
  }

  // The first opens the thread, the second finds it open, and the third goes on from the room.
  const replies = said(ann, 'Who has the key?').getByRole('button', { name: '1 reply' })
  await replies.dblclick()
  // Nothing waits for the thread to appear, so these keys may come before its field is there.
  await ann.keyboard.type('I have it\n')
  await expect.poll(() => placeOf('I have it')).toEqual(['id-general', question._id])
  // The next reply must not go to the room because that gets a new name.
  server.data.rooms.update('id-general', { $set: { name: 'lost-and-found' } })
  await ann.getByRole('heading', { name: 'lost-and-found' }).waitFor()
  // The new name must leave the focus in the thread's field.
  expect(await ann.locator('[data-tmid] textarea:focus').count()).toBe(1)
  // The reply typed above has raised the count from one to two.
  await said(ann, 'Who has the key?').getByRole('button', { name: '2 replies' }).click()
  await ann.keyboard.type('in my coat\n')
  await expect.poll(() => placeOf('in my coat')).toEqual(['id-general', question._id])

  // Holds back an answer that the search needs, so that the words are typed while it is still
  // opening.
  server.faults.set({ method: 'parlonetSearch.getProvider', delay: 700 })
  // The second time, the code of the search is there.
  for (const words of ['my salary', 'my bonus']) {
    await pressTabButton(ann, 'parlonet-search')
    await ann.keyboard.type(`${words}\n`)
    await expect.poll(() => ann.locator('#message-search').inputValue()).toBe(words)
    // Closes the panel, so that the next press opens the search anew.
    await pressTabButton(ann, 'parlonet-search')
  }
  // Whoever goes back to the room meanwhile goes on there, also between two messages.
  await pressTabButton(ann, 'parlonet-search')
  await ann.locator('.shown .room textarea').click()
  await ann.keyboard.type('One moment\n')
  // The search field arrives between the two messages, and must not take the focus away from the
  // room.
  await ann.locator('#message-search').waitFor()
  await ann.keyboard.type('Here it is\n')
  // The undefined second value means a message of the room itself, not a reply in a thread.
  await expect.poll(() => placeOf('Here it is')).toEqual(['id-general', undefined])

  server.faults.set({ method: 'createDirectMessage', delay: 700 })
  await said(ann, 'Who has the key?').locator('[data-username="ben"]').first().click()
  const conversation = ann.locator('.shown .contextual-bar').getByRole('button', { name: 'Conversation' })
  // Clicked once before "my pen" and again before "sion", while the room is still being created.
  // Both parts must come together as one message in the room of the two users.
  await conversation.click()
  await ann.keyboard.type('my pen')
  await conversation.click()
  await ann.keyboard.type('sion\n')
  await expect.poll(() => placeOf('my pension')).toEqual(['id-annid-ben', undefined])
  // What was typed for the search must not have been sent to a room.
  expect(messages.find({ msg: { $in: ['my salary', 'my bonus'] } })).toHaveLength(0)
})

test('whoever has sent a message and goes back to another room has the focus there', async () => {
  const { open } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await ann.getByRole('link', { name: 'lunch' }).click()
  await ann.waitForURL('**/lunch')
  await ann.locator('.shown .js-input-message').click()
  await ann.keyboard.type('On my way\n')
  await ann.goBack()
  // Nobody clicks the field after going back, so the focus has to return by itself.
  await ann.locator('.shown .js-input-message:focus').waitFor()
})
