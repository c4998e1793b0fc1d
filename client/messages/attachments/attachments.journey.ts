/*
 * Checks attachments in a real browser against a running server: quotes that lead back to their
 * message, buttons that send or propose a text, and media that failed to load. Each test starts
 * its own journey, opens pages for the users it needs, and compares what they see with what the
 * server holds.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../../../server/chat/messages'
import { attachments } from '../../../server/sample/rooms'
import { startJourney } from '../../../testing/journey'
import { box, highlighted, said } from '../../../testing/shownRoom'

test('a quote links to the quoted message, however old, and does so repeatedly', async () => {
  const { open } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await said(ann, 'last call for objections').waitFor()

  // The msg parameter opens the room at that message, which Ann's page, at the recent end, need
  // not have loaded.
  const ben = await open('ben', '/channel/general?msg=id-general-10')
  const old = ben.locator('#id-general-10')
  await old.hover()
  await old.getByRole('button', { name: 'More' }).click()
  await ben.getByRole('menuitem', { name: 'Quote' }).click()
  await ben.keyboard.type('Still true')
  await ben.keyboard.press('Enter')

  const answer = said(ann, 'Still true')
  const quote = answer.locator('.attachment')
  await quote.getByText('They will be happy.').waitFor()
  // The quote's URL is in the text, but must be neither visible nor a tab stop.
  expect(await answer.locator('.body').innerText()).toBe('Still true')
  // innerText leaves out what is hidden, so a hidden link, which might still take the focus, has
  // to be counted separately.
  expect(await answer.locator('.body a').count()).toBe(0)
  // The second round goes to the same message again, which would fail if a jump worked only when
  // its target changed.
  for (let round = 0; round < 2; round++) {
    await quote.getByRole('link').click()
    await highlighted(ann, '#id-general-10')
    await ann.getByRole('button', { name: 'Jump to recent messages' }).click()
    await answer.waitFor()
  }
})

test('a card’s buttons send a message as the user, or put it in the box', async () => {
  const { open, server } = await startJourney()
  // The command below has 14 + 5000 + 6 = 5020 characters. The limit is above that, so its length
  // is no reason for the server to refuse it.
  server.data.setSetting('Message_MaxAllowedSize', 6000)
  const ann = await open('ann', '/channel/lunch')
  await box(ann).fill('I was about to say')
  const { _id, username } = server.data.users.findOne({ username: 'dee' })!
  const button = { type: 'button', msg_in_chat_window: true }
  // One button for each way of a press: sent at once, sent after a question, and put into the box.
  const actions = [
    { ...button, text: 'Soup', msg: '+:tada:' },
    // Only what the question shows is sent.
    { ...button, text: 'Plan', msg: `/shrug why not${' '.repeat(5000)}unseen` },
    { ...button, text: 'Else', msg: 'I would rather have', msg_processing_type: 'respondWithMessage' },
  ]
  const message = { rid: 'id-lunch', msg: 'Well?', u: { _id, username }, ts: new Date(), attachments: [{ actions }] }
  server.data.messages.insert(message)

  // Keeps the first sending under way while the second click of the double click arrives.
  server.faults.set({ method: 'sendMessage', delay: 300 })
  await ann.getByRole('button', { name: 'Soup' }).dblclick()
  await expect.poll(() => server.data.messages.find({ rid: 'id-lunch', msg: '+:tada:' }).length).toBe(1)
  await expect.poll(() => said(ann, '+🎉').count()).toBe(1)
  // Sending from a button must leave the user's draft alone.
  expect(await box(ann).inputValue()).toBe('I was about to say')

  await ann.getByRole('button', { name: 'Plan' }).click()
  const question = ann.getByRole('dialog').filter({ hasText: '/shrug why not' })
  await question.getByRole('button', { name: 'Cancel' }).click()
  await ann.getByRole('button', { name: 'Plan' }).click()
  // Checked while the second question is open, so neither the cancelled press nor the unanswered
  // one has sent anything.
  expect(await said(ann, 'why not').count()).toBe(0)
  await question.getByRole('button', { name: 'Yes' }).click()
  // The face follows directly after "not", so the spaces and the unseen word were not sent.
  await said(ann, 'why not ¯').waitFor()

  await ann.getByRole('button', { name: 'Else' }).click()
  await expect.poll(() => box(ann).inputValue()).toBe('I would rather have')
  // The key goes to whatever has the focus, so the box must have received it along with the text.
  // One undo has to bring back the whole draft.
  await ann.keyboard.press('Control+Z')
  expect(await box(ann).inputValue()).toBe('I was about to say')
})

test('what could not be loaded while the line was down is there once it is back', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/home')
  // Covers avatars as well as uploaded files.
  const media = /\/(avatar|file-upload)\//
  await ann.route(media, (route) => route.abort())
  const attached = [attachments['cleaning-plan'], attachments.bell]
  const u = server.data.users.findOne('id-ben')!
  // Posted while Ann is still on the home page, so the first attempt to load its media already
  // meets the blocked route.
  const { _id } = postMessage(server, { rid: 'id-lunch', msg: 'Look, and listen', u, attachments: attached })
  await ann.locator('.rooms-list').getByRole('link', { name: 'lunch' }).click()
  const message = ann.locator(`[id="${_id}"]`)
  // An image has failed if it is complete but has no width; one that is still loading doesn't
  // count. An audio element is missing while its readyState is 0, which means that it knows
  // nothing of its file yet.
  const missing = () =>
    message
      .locator('img, audio')
      .evaluateAll((all: (HTMLImageElement | HTMLAudioElement)[]) =>
        all.map((one) => ('naturalWidth' in one ? one.complete && !one.naturalWidth : !one.readyState)),
      )
  await expect.poll(missing).toEqual([true, true, true])
  // The route is opened before the connection is cut. The other way round, the requests made on
  // reconnecting could be blocked again.
  await ann.unroute(media)
  server.faults.set({ disconnect: 0 })
  // The page is not reloaded, so the client itself has to fetch the media again.
  await expect.poll(missing).toEqual([false, false, false])
})
